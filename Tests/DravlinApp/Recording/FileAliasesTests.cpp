#include "DravlinApp/Viewer.h"
#include "Pasteboard/CopiedFormats.h"

#include <QMap>

#include <sys/xattr.h>

using namespace Qt::StringLiterals;

namespace {

// Stands for GNOME's service: "recent:///1" is the file "/letter%201".
struct RecentFile {
    GObject parent;
};
struct RecentFileClass {
    GObjectClass parent;
};

GFileInfo* describe(GFile* file, const char*, GFileQueryInfoFlags, GCancellable*, GError**)
{
    GFileInfo* const info = g_file_info_new();
    const QByteArray number = static_cast<const char*>(g_object_get_data(G_OBJECT(file), "number"));
    g_file_info_set_attribute_string(
        info, G_FILE_ATTRIBUTE_STANDARD_TARGET_URI, ("file:///letter%20" + number).constData());
    return info;
}

void fill(GFileIface* interface) { interface->query_info = describe; }

G_DEFINE_TYPE_WITH_CODE(RecentFile, recentFile, G_TYPE_OBJECT, G_IMPLEMENT_INTERFACE(G_TYPE_FILE, fill))
void recentFile_class_init(RecentFileClass*) { }
void recentFile_init(RecentFile*) { }

GFile* open(GVfs*, const char* address, void*)
{
    GFile* const file = G_FILE(g_object_new(recentFile_get_type(), nullptr));
    g_object_set_data_full(G_OBJECT(file), "number", g_path_get_basename(address), g_free);
    return file;
}

class FileManager final : public CopyingProgram {
public:
    explicit FileManager(QMap<QByteArray, QByteArray> formats)
        : CopyingProgram(patienceForContents), m_formats(std::move(formats))
    {
    }
    QList<QByteArray> targets() override { return m_formats.keys(); }
    std::optional<QByteArray> read(const QByteArray& target, qint64) override { return m_formats.value(target); }

private:
    const QMap<QByteArray, QByteArray> m_formats;
};

// As they are recorded when these are copied.
QList<QByteArray> filesOf(const QList<QByteArray>& addresses)
{
    auto files = std::make_unique<FileManager>(QMap<QByteArray, QByteArray>{
        {"text/uri-list", addresses.join("\r\n")},
        {"UTF8_STRING", addresses.join('\n')},
    });
    const QList<QByteArray> targets = files->targets();
    const auto contents = CopiedFormats::contents(std::move(files), targets);
    QList<QByteArray> found;
    for (qsizetype item = 0; item < contents->itemTypes().size(); ++item)
        found.append(contents->data(item, u"public.file-url"_s, 1000).value_or("none"));
    const bool hasText = contents->itemTypes().first().contains(u"public.utf8-plain-text"_s);
    EXPECT_TRUE(!hasText || contents->data(0, u"public.utf8-plain-text"_s, 1000) == found.join('\n'));
    return found;
}

}

TEST(FileAliasesTests, standForRecentFiles)
{
    ASSERT_TRUE(
        g_vfs_register_uri_scheme(g_vfs_get_default(), "recent", open, nullptr, nullptr, open, nullptr, nullptr));
    EXPECT_EQ(filesOf({"recent:///1", "recent:///2", "file:///photo"}),
        QList<QByteArray>({"file:///letter%201", "file:///letter%202", "file:///photo"}));
}

TEST(FileAliasesTests, standForFilesThatASandboxSees)
{
    const QByteArray seen = QByteArray(g_get_user_runtime_dir()) + "/doc/1a2b3c/letter";
    QDir().mkpath(QFileInfo(QFile::decodeName(seen)).path());
    writeFile(QFile::decodeName(seen), {});
    if (::setxattr(seen.constData(), "user.document-portal.host-path", "/a letter", 9, 0) != 0)
        GTEST_SKIP() << "This disk keeps no attributes";
    EXPECT_EQ(filesOf({"file://" + seen, "file://" + seen + "s"}),
        QList<QByteArray>({"file:///a%20letter", "file://" + seen + "s"}));
}
