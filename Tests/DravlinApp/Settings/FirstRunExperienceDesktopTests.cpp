#include "Settings/FirstRunExperienceController.h"

#include "Desktop/GlobalHotKeys.h"
#include "DravlinApp/OpenPage.h"
#include "Support/LauncherKeyOfAnother.h"
#include "Support/Programs.h"

using namespace Qt::StringLiterals;

TEST(FirstRunExperienceDesktopTests, promisesNoKeyThatIsTaken)
{
    std::optional<LauncherKeyOfAnother> other(std::in_place);
    GlobalHotKeys hotKeys;
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥ Space"_s, [] {}); }), HotKeyError::heldByAnotherProgram);

    FirstRunExperienceController welcome(FirstRunExperienceStore(u"test.welcome"_s), {}, {});
    welcome.show();
    const auto promises = [&welcome] {
        const QString promise = u"Press Alt+Space from anywhere to open the Launcher."_s;
        const bool isSpoken = welcome.focusWidget()->accessibleDescription() == promise;
        const auto labels = welcome.findChildren<QLabel*>();
        EXPECT_EQ(isSpoken, std::ranges::any_of(labels, [&](const QLabel* label) { return label->text() == promise; }));
        return isSpoken;
    };
    EXPECT_FALSE(promises());
    other.reset();
    EXPECT_TRUE(comesTrue([&] {
        hotKeys.tryRefusedAgain();
        return GlobalHotKeys::limits().isEmpty();
    }));
    QEvent comesBack(QEvent::WindowActivate);
    QCoreApplication::sendEvent(&welcome, &comesBack);
    EXPECT_TRUE(promises());
}
