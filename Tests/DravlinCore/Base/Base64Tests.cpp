#include "Base/Base64.h"

#include "Support/Testing.h"

TEST(Base64Tests, readsOneSpellingOnly)
{
    EXPECT_EQ(decodeBase64("SGVsbG8="), "Hello");
    EXPECT_EQ(decodeBase64("+/+/"), QByteArray("\xFB\xFF\xBF"));
    EXPECT_EQ(decodeBase64(""), "");
    for (const char* refused :
        {"SGVsbG8", "SGVs bG8=", "SGVsbG8=\n", "SGVsbG9=", "-_-_", "=", "SGVsbG8==", "SGVsbG8=SGVs"})
        EXPECT_FALSE(decodeBase64(refused)) << refused;
}
