#include "Catalogs/SavedDocument.h"

#include "Support/FreeDescriptors.h"
#include "Support/Testing.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

struct Names {
    QStringList names;

    bool isUsable() const { return true; }
    static constexpr auto jsonFields() { return std::tuple(Json::Field("names", &Names::names)); }
};

void add(SavedDocument<Names>& document, const QString& name)
{
    Names changed = document.value();
    changed.names.append(name);
    document.replace(changed);
}

}

TEST(SavedDocumentTests, replacesOnlyWhatItKnows)
{
    const QTemporaryDir folder;
    SavedDocument<Names> first(folder.filePath(u"names.json"_s), 1000), second(folder.filePath(u"names.json"_s), 1000);
    add(first, u"a"_s);
    add(second, u"b"_s);
    add(first, u"c"_s);
    EXPECT_EQ(second.value().names, (QStringList{u"a"_s, u"b"_s, u"c"_s}));

    SavedDocument<Names> restarted(folder.filePath(u"names.json"_s), 1000);
    withoutFreeDescriptors([&] { EXPECT_TRUE(restarted.value().names.isEmpty()); });
    EXPECT_EQ(errorOf<FileError>([&] { restarted.replace({}); }), FileError::unreadable);
    add(restarted, u"d"_s);
    EXPECT_EQ(first.value().names.size(), 4);
}
