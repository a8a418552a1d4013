#include "Settings/FirstRunExperienceController.h"

#include "Desktop/GlobalHotKeys.h"
#include "DravlinApp/OpenPage.h"
#include "Support/Programs.h"

using namespace Qt::StringLiterals;

TEST(FirstRunExperienceDesktopTests, promisesNoKeyThatIsTaken)
{
    std::optional<GlobalHotKeys> other(std::in_place);
    other->add(u"⌥ Space"_s, [] {});
    GlobalHotKeys hotKeys;
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥ Space"_s, [] {}); }), HotKeyError::heldByAnotherProgram);

    FirstRunExperienceController welcome(FirstRunExperienceStore(u"test.welcome"_s), {}, {});
    welcome.show();
    const auto promises = [&welcome] {
        return std::ranges::any_of(welcome.findChildren<QLabel*>(), [](const QLabel* label) {
            return label->text() == "Press Alt+Space from anywhere to open the Launcher."_L1;
        });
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
