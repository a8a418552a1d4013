#include "Desktop/KeyboardPortal.h"
#include "Desktop/SyntheticKeys.h"
#include "Support/Layouts.h"
#include "Support/RunningCompositor.h"

using namespace Qt::StringLiterals;

// Here there is no portal.
TEST(VirtualKeyboardDesktopTests, pressesTheUsersKeysWithoutAQuestion)
{
    RunningCompositor compositor(u"zwp_virtual_keyboard_manager_v1"_s);
    std::stop_source goneOn;
    goneOn.request_stop();
    KeyboardPortal::isAllowed(goneOn.get_token()); // as from a paste that nobody waits for: it has to return
    ASSERT_TRUE(KeyboardPortal::isAllowed({}, [] { ADD_FAILURE() << "nobody has a question"; }));
    QByteArray keys;
    {
        const Layouts layouts(u"us,us(dvorak)"_s);
        layouts.switchToNext();
        KeyboardPortal::press(SyntheticKeys::prepareNativePaste(SyntheticKeys::Receiver::application));
        keys += "29 down, modifiers 0, layout 0 of the user's keys\n"
                "52 down, modifiers 4, layout 1 of the user's keys\n"
                "52 up, modifiers 4, layout 1 of the user's keys\n"
                "29 up, modifiers 4, layout 1 of the user's keys\n";
    }
    const Layouts neo(u"de(neo)"_s);
    constexpr int shift = 42, insert = 110;
    KeyboardPortal::press({shift, insert});
    keys += "42 down, modifiers 0, layout 1 of the user's keys\n"
            "110 down, modifiers 1, layout 0 of the user's keys\n"
            "110 up, modifiers 1, layout 0 of the user's keys\n"
            "42 up, modifiers 1, layout 0 of the user's keys\n";
    EXPECT_TRUE(comesTrue([&] { return compositor.keys() == keys; })) << compositor.keys().toStdString();
}
