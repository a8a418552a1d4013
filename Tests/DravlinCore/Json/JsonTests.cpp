#include "Json/JsonItemByItem.h"

#include "Support/Testing.h"

#include <limits>

using namespace Qt::StringLiterals;

namespace {

enum class Density { compact, comfortable };

struct Place {
    double x = 0;

    static constexpr auto jsonFields() { return std::tuple(Json::Field("x", &Place::x)); }
    bool operator==(const Place&) const = default;
};

struct Note {
    QString title;
    std::optional<QString> hotkey = u"F1"_s;
    QList<Place> places;
    QMap<QString, bool> flags;
    qint64 version = 0;
    Density density = Density::comfortable;
    Date updatedAt;

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("title", &Note::title), Json::Field("hotkey", &Note::hotkey),
            Json::Field("places", &Note::places), Json::Field("flags", &Note::flags),
            Json::Field("version", &Note::version),
            Json::Field("density", &Note::density, Json::IfMissing::keepDefault),
            Json::Field("updatedAt", &Note::updatedAt));
    }
    bool operator==(const Note&) const = default;
};

const QByteArray noteDocument =
    R"({"density":"compact","flags":{"a":true},"places":[{"x":0.8},{"x":1}],)"
    R"("title":"Größe / \"x\"","updatedAt":"2025-01-31T09:30:00Z","version":9007199254740993})";

}

TEST(JsonTests, writesARecordTheSameEachTime)
{
    const auto note = Json::decode<Note>(noteDocument);
    EXPECT_EQ(note.version, 9007199254740993);
    EXPECT_EQ(note.places, QList<Place>({{0.8}, {1}}));
    EXPECT_FALSE(note.hotkey) << "what was stored as absent comes back absent";
    EXPECT_EQ(Json::encode(note), noteDocument);
}

TEST(JsonTests, decodesTheSameItemByItem)
{
    // Only the outermost "places" is the record's.
    const QByteArray document =
        R"({"other":[{"places":[{"x":5}]}],"more":{"places":[{"x":6}]},)" + noteDocument.sliced(1);
    EXPECT_EQ(Json::decodeItemByItem<Note>(document), Json::decode<Note>(noteDocument));

    const std::pair<QByteArray, JsonError> faults[] = {
        {R"({"places":[{"x":true}]})", JsonError::wrongType},
        {R"({"places":[{"x":1}],)" + noteDocument.sliced(1), JsonError::duplicateKey},
        {noteDocument.chopped(1), JsonError::malformed},
    };
    for (const auto& [text, fault] : faults)
        EXPECT_EQ(errorOf<JsonError>([&] { Json::decodeItemByItem<Note>(text); }), fault) << text.toStdString();
}

TEST(JsonTests, failsWhereADocumentIsNotWhatItShouldBe)
{
    struct Case {
        QByteArray key, value; // in place of what the document has there; no value: the key is missing
        QString error;
    };
    const Case cases[] = {
        {"title", "", uR"(missingKey("title"))"_s},
        {"title", "null", uR"(wrongType("title"))"_s},
        {"title", "7", uR"(wrongType("title"))"_s},
        {"version", "\"7\"", uR"(wrongType("version"))"_s},
        {"version", "7.5", uR"(wrongType("version"))"_s},
        {"version", "9223372036854775808", uR"(wrongType("version"))"_s},
        {"places", "[{\"x\":true}]", uR"(wrongType("x"))"_s},
        {"places", "{}", uR"(wrongType("places"))"_s},
        {"flags", "{\"a\":1}", uR"(wrongType("flags"))"_s},
        {"density", "\"Compact\"", uR"(unknownValue("Compact"))"_s},
        {"updatedAt", "\"2025-01-31T09:30:00.5Z\"", uR"(wrongType("updatedAt"))"_s},
    };
    for (const auto& [key, value, error] : cases) {
        auto object = Json::parse(noteDocument).as<Json::Object>();
        if (value.isEmpty())
            object.remove(QString::fromUtf8(key));
        else
            object[QString::fromUtf8(key)] = Json::parse(value);
        try {
            Json::read<Note>({object});
            ADD_FAILURE() << key.toStdString() << " passed as " << value.toStdString();
        } catch (const AnyError& thrown) {
            EXPECT_EQ(thrown.name(), error);
        }
    }

    auto object = Json::parse(noteDocument).as<Json::Object>();
    object[u"hotkey"_s] = {nullptr};
    object[u"unknown"_s] = {true};
    object.remove(u"density"_s);
    const auto note = Json::read<Note>({object});
    EXPECT_FALSE(note.hotkey);
    EXPECT_EQ(note.density, Density::comfortable);
}

TEST(JsonTests, refusesMalformedText)
{
    const QByteArray refused[] = {"", " ", "{", "[1,]", "{\"a\":1,}", "01", "+1", ".5", "1.", "NaN", "nope", "'a'",
        "[1] 2", "\"\t\"", "\"\\x\"", "\"\\ud800\"", "\"\\udc00\"", "{\"\\udc00\":1}", "\"\xC3\"", "\"\xED\xA0\x80\"",
        "{}\xEF\xBB\xBF", QByteArray("[1]\0", 4), QByteArray("[1]\0x", 5), "/* */ 1", "1E400", "\"\xC0\xAF\"",
        "\"\xF4\x90\x80\x80\"", "\"\x80\"", "{\"\xFF\":1}", "\"open", "[\xC3\xA9]"};
    for (const QByteArray& document : refused)
        EXPECT_EQ(errorOf<JsonError>([&] { Json::parse(document); }), JsonError::malformed) << document.toStdString();

    EXPECT_EQ(errorOf<JsonError>([] { Json::parse(R"({"a":1,"a":2})"); }), JsonError::duplicateKey);
    EXPECT_EQ(errorOf<JsonError>([] { Json::parse(QByteArray(200'000, '[')); }), JsonError::tooDeep);
    EXPECT_EQ(errorOf<JsonError>([] { Json::parse(QByteArray("{\"a\":").repeated(200'000)); }), JsonError::tooDeep);
    const QByteArray deepest = QByteArray(Json::maximumDepth, '[') + QByteArray(Json::maximumDepth, ']');
    EXPECT_EQ(Json::text(Json::parse(deepest)), deepest);
}

TEST(JsonTests, keepsEveryNumberAndText)
{
    const QString marked = u"\uFEFFbyte order mark"_s;
    EXPECT_EQ(Json::decode<QString>(Json::encode(marked)), marked);
    EXPECT_EQ(Json::decode<QString>("\xEF\xBB\xBF" + Json::encode(marked)), marked) << "a marked file";

    // as read, and as written again
    const std::pair<QByteArray, QByteArray> cases[] = {
        {"123456789012345678901234567890", "123456789012345678901234567890"},
        {"[0.1000000000000000055511151231257827, -0, 1E300]", "[0.1000000000000000055511151231257827,-0,1E300]"},
        {R"({ "b" : "\u00e9\ud83d\ude00\/", "a":"\u0001\b\u001f\u0000\\" })",
            "{\"a\":\"\\u0001\\b\\u001f\\u0000\\\\\",\"b\":\"é😀/\"}"},
    };
    for (const auto& [document, written] : cases)
        EXPECT_EQ(Json::text(Json::parse(document)), written);

    const std::pair<double, QByteArray> numbers[] = {{0.8, "0.8"}, {1, "1"}, {100'000, "100000"},
        {0.1 + 0.2, "0.30000000000000004"}, {1e21, "1e+21"}, {5e-324, "5e-324"}};
    for (const auto& [number, written] : numbers)
        EXPECT_EQ(Json::encode(number), written);
    EXPECT_EQ(
        errorOf<JsonError>([] { Json::encode(std::numeric_limits<double>::infinity()); }), JsonError::numberNotFinite);
}

TEST(JsonTests, laysOutForReadersOnRequest)
{
    const auto value = Json::parse(R"({"steps":[{"path":"/a"}],"none":[],"empty":{}})");
    EXPECT_EQ(Json::text(value, Json::Layout::indented, Json::Slashes::escaped), R"({
  "empty": {},
  "none": [],
  "steps": [
    {
      "path": "\/a"
    }
  ]
})");
}
