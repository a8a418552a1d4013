#include "Windows/SavedWindowLayout.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(WindowLayoutSpecTests, findsABuiltInLayoutByItsCommand)
{
    const QList<WindowLayoutSpec>& layouts = BuiltinWindowLayouts::all();
    EXPECT_EQ(layouts.size(), 11);
    for (const WindowLayoutSpec& layout : layouts) {
        EXPECT_TRUE(layout.normalizedRect.isValid()) << layout.id.toStdString();
        EXPECT_EQ(BuiltinWindowLayouts::layout(layout.id), layout);
    }
    EXPECT_EQ(BuiltinWindowLayouts::layout(u"window.right-third"_s)->title, u"Right Third"_s);
    EXPECT_EQ(BuiltinWindowLayouts::layout(u"Window.Left-Half"_s), std::nullopt);
    EXPECT_EQ(BuiltinWindowLayouts::layout(QString()), std::nullopt);
}

TEST(WindowLayoutSpecTests, readsAndWritesTheChoiceOfDisplay)
{
    const std::pair<QByteArray, WindowDisplayPreference> written[] = {
        {R"({"current":{}})", DisplayRole::current},
        {R"({"previous":{}})", DisplayRole::previous},
        {R"({"named":{"_0":"Projector"}})", NamedDisplay{u"Projector"_s}},
        {R"({"identified":{"fallbackName":"","id":""}})", IdentifiedDisplay{}},
    };
    for (const auto& [document, preference] : written) {
        EXPECT_EQ(Json::encode(preference), document);
        EXPECT_EQ(Json::decode<WindowDisplayPreference>(document), preference) << document.toStdString();
    }
    EXPECT_EQ(Json::decode<WindowDisplayPreference>(R"({"main":{"a":1},"more":true})"),
        WindowDisplayPreference(DisplayRole::main));

    const std::pair<QByteArray, QString> refused[] = {
        {"{}", uR"(wrongType("Invalid number of keys found, expected one."))"_s},
        {R"({"main":{},"next":{}})", uR"(wrongType("Invalid number of keys found, expected one."))"_s},
        {R"({"main":true})", u"wrongType"_s},
        {R"({"named":{}})", uR"(missingKey("_0"))"_s},
        {R"({"identified":{"id":"7"}})", uR"(missingKey("fallbackName"))"_s},
    };
    for (const auto& [document, error] : refused) {
        try {
            Json::decode<WindowDisplayPreference>(document);
            ADD_FAILURE() << document.toStdString() << " passed";
        } catch (const AnyError& thrown) {
            EXPECT_EQ(thrown.name(), error) << document.toStdString();
        }
    }
}

TEST(WindowLayoutSpecTests, keepsSavedLayouts)
{
    const QByteArray stored =
        R"({"formatVersion":2,"layouts":[{"aliases":["w/o panel"],"createdAt":"2025-01-31T09:30:00Z",)"
        R"("displayPreference":{"identified":{"fallbackName":"Projector","id":"7"}},"favorite":true,"id":"n1",)"
        R"("name":"Talk","normalizedRect":{"height":1,"width":0.3333333333333333,"x":0.1,"y":0},"tags":[],)"
        R"("updatedAt":"2025-02-01T00:00:00Z"}],"updatedAt":"2025-02-01T00:00:00Z"})";
    const auto document = Json::decode<WindowLayoutDocument>(stored);
    EXPECT_EQ(Json::encode(document), stored);
    EXPECT_EQ(errorOf<JsonError>(
                  [&] { Json::decode<WindowLayoutDocument>(QByteArray(stored).replace(R"("favorite":true,)", "")); }),
        JsonError::missingKey);

    const SavedWindowLayout& layout = document.layouts.first();
    const WindowLayoutSpec expected = {u"window.saved.n1"_s, u"Talk"_s, {0.1, 0, 1.0 / 3, 1},
        IdentifiedDisplay{u"7"_s, u"Projector"_s}, {u"w/o panel"_s}, {}};
    EXPECT_EQ(layout.spec(), expected);
}
