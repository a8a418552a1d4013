#include "Productivity/ProductivityDocument.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

const QByteArray storedDocument =
    R"({"formatVersion":2,"quicklinks":[{"aliases":["w"],"createdAt":"2025-01-31T09:30:00Z","favorite":true,)"
    R"("id":"q1","tags":[],"target":"https://example.org/?q={{query}}","targetKind":"url","title":" Größe ",)"
    R"("updatedAt":"2025-02-01T00:00:00Z"}],"snippets":[{"aliases":[],"allowedBundleIdentifiers":["org.example.Mail"],)"
    R"("content":"Hi\n{{arg}}","createdAt":"2025-01-31T09:30:00Z","favorite":false,"hotkey":"⌥S","id":"s1",)"
    R"("keyword":"hi","name":"Greeting","tags":["a"],"updatedAt":"2025-02-01T00:00:00Z","version":0}],)"
    R"("updatedAt":"2025-02-01T00:00:00Z"})";

}

TEST(ProductivityDocumentTests, isWrittenAsItWasRead)
{
    const auto document = Json::decode<ProductivityDocument>(storedDocument);
    EXPECT_EQ(document.formatVersion, 2) << "the store decides which versions it takes";
    EXPECT_EQ(document.snippets.first().version, 0) << "likewise";
    EXPECT_FALSE(document.quicklinks.first().hotkey);
    EXPECT_EQ(Json::encode(document), storedDocument);

    const QByteArray withMore =
        QByteArray(storedDocument).replace(R"("id":"q1")", R"("id":"q1","hotkey":null,"comment":1)");
    EXPECT_EQ(Json::decode<ProductivityDocument>(withMore), document);
}

TEST(ProductivityDocumentTests, failsAsAWholeWhenARecordIsSpoiled)
{
    const std::pair<QByteArray, QByteArray> spoiled[] = {{R"("url")", R"("URL")"}, {R"("url")", R"("web")"},
        {R"(,"version":0)", ""}, {R"("version":0)", R"("version":1.5)"}, {R"(["w"])", "null"}, {R"(["a"])", "[1]"},
        {R"("favorite":true)", R"("favorite":1)"}, {R"("formatVersion":2,)", ""}};
    for (const auto& [good, bad] : spoiled) {
        const QByteArray document = QByteArray(storedDocument).replace(good, bad);
        EXPECT_THROW(Json::decode<ProductivityDocument>(document), Error<JsonError>) << document.toStdString();
    }
}
