#include "Settings/FirstRunExperienceController.h"

#include "DravlinApp/OpenPage.h"
#include "Support/FreeDescriptors.h"

using namespace Qt::StringLiterals;

TEST(FirstRunExperienceTests, comesOnceHoweverItIsLeft)
{
    const FirstRunExperienceStore store(u"test.welcome"_s);
    QString opened;
    const std::pair<std::function<void(const OpenPage&)>, QString> ways[] = {
        {[](const OpenPage& page) { page.button(u"Open Launcher"_s).click(); }, u"launcher"_s},
        {[](const OpenPage& page) { page.button(u"Review Privacy & Permissions…"_s).click(); }, u"permissions"_s},
        {[](const OpenPage& page) { QTest::keyClick(&page.page(), Qt::Key_Return); }, {}},
        {[](const OpenPage& page) { page.page().close(); }, {}},
    };
    for (const auto& [leave, next] : ways) {
        store.reset();
        opened.clear();
        FirstRunExperienceController window(
            store, [&] { opened = u"launcher"_s; }, [&] { opened = u"permissions"_s; });
        window.show();
        EXPECT_TRUE(store.shouldPresent());
        leave(OpenPage(window));
        EXPECT_FALSE(window.isVisible() || store.shouldPresent());
        EXPECT_EQ(opened, next);
    }
}

TEST(FirstRunExperienceTests, comesAgainWhenNoVersionIsNoted)
{
    const QString suite = u"test.welcome"_s, key = u"version"_s;
    for (const Json::Value& noted : {Json::Value{}, Json::write(0), Json::write(-3), Json::Value{u"one"_s}}) {
        PreferenceSuite(suite).change([&](Json::Object& values) { values[key] = noted; });
        EXPECT_TRUE(FirstRunExperienceStore(suite, key).shouldPresent()) << Json::text(noted).toStdString();
    }
    EXPECT_FALSE(withoutFreeDescriptors([&] { return FirstRunExperienceStore(suite, key).shouldPresent(); }))
        << "it may be noted there";
}
