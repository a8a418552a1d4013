#include "Base/Ed25519.h"

#include "Support/Testing.h"

TEST(Ed25519Tests, signsAsTheStandardShows)
{
    // RFC 8032, section 7.1, test 2
    const auto hex = [](const char* digits) { return QByteArray::fromHex(digits); };
    const QByteArray privateKey = hex("4ccd089b28ff96da9db6c346ec114e0f5b8a319f35aba624da8cf6ed4fb8a6fb");
    const QByteArray publicKey = hex("3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c");
    const QByteArray signature = hex("92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
                                     "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00");
    EXPECT_EQ(Ed25519::signature("\x72", privateKey), signature);
    EXPECT_TRUE(Ed25519::isSignedBy(publicKey, "\x72", signature));
    EXPECT_FALSE(Ed25519::isSignedBy(publicKey, "\x73", signature));
    EXPECT_FALSE(Ed25519::isSignedBy(Ed25519::newKeyPair().publicKey, "\x72", signature));
    EXPECT_FALSE(Ed25519::isSignedBy(publicKey.chopped(1), "\x72", signature));
    EXPECT_FALSE(Ed25519::isSignedBy(publicKey, "\x72", signature.chopped(1)));

    const Ed25519::KeyPair own = Ed25519::newKeyPair();
    EXPECT_TRUE(Ed25519::isSignedBy(own.publicKey, {}, Ed25519::signature({}, own.privateKey)));
}
