#include "System/MountedDisks.h"

#include "Support/Testing.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <future>

using namespace Qt::StringLiterals;

TEST(MountedDisksTests, nameWhatPeoplePlugIn)
{
    const MountedDisks::Kinds kinds = {{u"/"_s, u"ext4"_s}, {u"/home"_s, u"ext4"_s}, {u"/media/ada/STICK"_s, u"vfat"_s},
        {u"/mnt"_s, u"ext4"_s}, {u"/mnt/kernel"_s, u"sysfs"_s}, {u"/run/user/1000"_s, u"tmpfs"_s}};
    MountedDisks disks(kinds, [](const QString&) {});
    EXPECT_EQ(disks.volumes(), QStringList({u"/media/ada/STICK"_s, u"/mnt"_s}));
}

TEST(MountedDisksTests, knowWhereADiskIsOutOfReach)
{
    const QTemporaryDir folder;
    const QDir root(QDir(folder.path()).canonicalPath());
    const auto path = [&](const QString& name) { return root.filePath(name); };
    for (const QString& name : {u"home"_s, u"nas/inner"_s, u"usb"_s, u"kernel/disk"_s})
        ASSERT_TRUE(root.mkpath(name));
    QFile::link(path(u"home"_s), path(u"me"_s));
    QFile::link(u"../nas/inner"_s, path(u"home/desk"_s));
    QFile::link(path(u"usb"_s), path(u"home/stick"_s));
    QFile::link(u"circle"_s, path(u"home/circle"_s));

    std::promise<void> returned;
    const auto ask = [nas = path(u"nas"_s), back = returned.get_future().share()](const QString& asked) {
        if (asked.startsWith(nas))
            back.wait();
    };
    const MountedDisks::Kinds kinds = {{path(u"nas"_s), u"nfs4"_s}, {path(u"nas/inner"_s), u"nfs4"_s},
        {path(u"usb"_s), u"vfat"_s}, {path(u"kernel"_s), u"sysfs"_s}, {path(u"kernel/disk"_s), u"ext4"_s}};
    MountedDisks disks(kinds, ask);
    EXPECT_EQ(disks.placeOf(path(u"me/./stick/../usb/photo"_s)), path(u"usb/photo"_s));
    EXPECT_EQ(disks.placeOf(path(u"me/desk/../../home/missing"_s)), std::nullopt);
    EXPECT_TRUE(disks.answersAt(path(u"home/circle/file"_s)));
    EXPECT_EQ(disks.closedFoldersWithin(root.path()), QStringList({path(u"kernel"_s), path(u"nas"_s)}));
    EXPECT_EQ(disks.closedFoldersWithin(path(u"me/desk"_s)), QStringList(path(u"me/desk"_s)));
    EXPECT_EQ(disks.closedFoldersWithin(path(u"me/stick"_s)), QStringList());

    const QDir below(path(u"link to all"_s));
    QFile::link(root.path(), below.path());
    EXPECT_EQ(
        disks.closedFoldersWithin(below.path()), QStringList({below.filePath(u"kernel"_s), below.filePath(u"nas"_s)}));

    returned.set_value();
    while (!MountedDisks(kinds, ask).answersAt(path(u"home/desk"_s)))
        std::this_thread::yield();
}
