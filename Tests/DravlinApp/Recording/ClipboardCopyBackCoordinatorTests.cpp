#include "Recording/ClipboardCopyBackCoordinator.h"

#include "Support/FullDisk.h"
#include "Support/Testing.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

// Its use can't be counted then, and whoever needs the text has it all the same.
TEST(ClipboardCopyBackCoordinatorTests, givesAnItemBackWhileTheDiskIsFull)
{
    const QTemporaryDir folder;
    const auto storage = std::make_shared<ClipboardStorage>(ClipboardStoragePaths(folder.path()));
    ClipboardCaptureEvent event;
    event.observedAt = currentDate();
    event.contents = {ClipboardTextContent{u"Grüße"_s, {}}};
    const QString id = storage->persist(event).insertedItemIDs.value(0);

    const auto pasteboard = Pasteboard::named(u"full disk"_s);
    const ClipboardCopyBackCoordinator coordinator(storage, SystemClipboardCopyBackService(pasteboard));
    withFullDisk(0, [&] { EXPECT_NO_THROW(coordinator.copyBack(id, {})); });
    EXPECT_EQ(pasteboard->contents()->data(0, u"public.utf8-plain-text"_s, 100), "Grüße");
    EXPECT_EQ(storage->item(id)->useCount, 0);
}
