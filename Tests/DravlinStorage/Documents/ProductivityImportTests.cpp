#include "DravlinStorage/Documents/DocumentTesting.h"

using enum ProductivityImportStrategy;

class ProductivityImportTests : public DocumentTesting {
protected:
    void exportFromElsewhere(const ProductivityDocument& document)
    {
        ProductivityStore other(ProductivityStorePaths(path(u"other"_s)));
        other.replaceDocument(document);
        other.exportArchive(archive);
    }

    const QString archive = path(u"archive.json"_s);
};

TEST_F(ProductivityImportTests, doesWhatItsPreviewSays)
{
    const ProductivityDocument current = {1,
        {quicklink(u"ours"_s, u"item 10"_s), quicklink(u"same"_s, u"Item 2"_s), quicklink(u"both"_s, u"Z"_s)},
        {snippet(u"both"_s, u"Z"_s), snippet(u"also"_s, u"Y"_s)}, {}};
    exportFromElsewhere(
        {1, {quicklink(u"theirs"_s, u"Item 9"_s), quicklink(u"both"_s, u"A"_s), quicklink(u"same"_s, u"Item 2"_s)},
            {snippet(u"also"_s, u"B"_s), snippet(u"both"_s, u"A"_s)}, {}});

    struct Case {
        ProductivityImportStrategy strategy;
        ProductivityImportReport report;
        QString quicklinks, snippets;
    };
    const Case cases[] = {
        {replace, {1, 1, 0, 0, 2, 0}, u"theirs both same"_s, u"also both"_s},
        {mergeKeepExisting, {1, 0, 1, 0, 0, 2}, u"same theirs ours both"_s, u"also both"_s},
        {mergeOverwrite, {1, 1, 0, 0, 2, 0}, u"both same theirs ours"_s, u"both also"_s},
    };
    for (const auto& [strategy, report, quicklinks, snippets] : cases) {
        SCOPED_TRACE(rawValue(strategy).toStdString());
        productivity->replaceDocument(current);
        EXPECT_EQ(productivity->previewImport(archive, strategy), report);
        EXPECT_EQ(productivity->snapshot().quicklinks, current.quicklinks);
        EXPECT_EQ(productivity->importArchive(archive, strategy), report);
        const ProductivityDocument stored = ProductivityStore(productivityPaths).snapshot();
        EXPECT_EQ(idsOf(stored.quicklinks), quicklinks);
        EXPECT_EQ(idsOf(stored.snippets), snippets);
    }
}

TEST_F(ProductivityImportTests, changesNothingWhereItFails)
{
    productivity->replaceDocument({1, {}, {snippet(u"ours"_s)}, {}});
    const ProductivityDocument before = productivity->snapshot();
    const QByteArray stored = contentsOf(productivityPaths.document);
    exportFromElsewhere({1, {}, many(5000, snippet({})), {}});
    const QByteArray sound = contentsOf(archive);

    const std::pair<QByteArray, QString> cases[] = {
        {sound, u"capacityExceeded"_s},
        {QByteArray(sound).replace(sound.indexOf("Hello"), 1, "J"), u"invalidArchiveChecksum"_s},
        {QByteArray(sound).replace(R"("archiveFormatVersion":1)", R"("archiveFormatVersion":2)"),
            u"unsupportedFormatVersion(2)"_s},
        {stored, u"corruptDocument"_s},
        {QByteArray(41'943'041, ' '), u"archiveTooLarge"_s},
    };
    for (const auto& [contents, failure] : cases) {
        Files::write(archive, contents);
        EXPECT_EQ(failureOf([this] { productivity->importArchive(archive, mergeOverwrite); }), failure);
        EXPECT_EQ(productivity->snapshot(), before);
        EXPECT_EQ(contentsOf(productivityPaths.document), stored);
    }
}
