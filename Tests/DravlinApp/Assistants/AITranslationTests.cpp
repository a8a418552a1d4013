#include "Assistants/AITranslationController.h"

#include "DravlinApp/Assistants/AssistantTesting.h"

using namespace Qt::StringLiterals;

namespace {

class AITranslationTests : public AssistantTesting {
protected:
    static OpenPage window() { return OpenPage(u"Translate"_s); }
    static QLineEdit& language() { return window().control<QLineEdit>(u"Target language"_s); }
    static TextWell& source() { return window().control<TextWell>(u"Text to translate"_s); }
    static QString result() { return window().control<TextWell>(u"Translation"_s).text(); }
    static bool canCopy() { return window().button(u"Copy Result"_s).isEnabled(); }
    static void translate() { window().button(u"Translate"_s).click(); }
};

}

TEST_F(AITranslationTests, sendsTheTypedTextOnlyWhenAskedTo)
{
    addLocal(server);
    run(u"ai.translate"_s, u" Good morning\n"_s);
    EXPECT_TRUE(launcher.says(u"Translate opened — no request sent yet"_s));
    EXPECT_EQ(source().text(), u"Good morning"_s);
    EXPECT_EQ(language().text(), u"Arabic"_s);
    EXPECT_FALSE(canCopy());
    language().setText(u"French"_s);
    translate();
    ASSERT_TRUE(window().says(u"Translation ready"_s));
    EXPECT_EQ(result(), u"Answer 1"_s);
    EXPECT_TRUE(canCopy());
    EXPECT_TRUE(server.requests().at(0).body.contains("into French."));

    launcher.model().setStatusMessage({});
    run(u"ai.translate"_s, u"Thanks"_s);
    EXPECT_EQ(source().text() + result() + language().text(), u"ThanksFrench"_s);
    EXPECT_FALSE(canCopy());
    source().undo();
    EXPECT_EQ(source().text(), u"Good morning"_s);
}

TEST_F(AITranslationTests, keepsTheLanguageForTheNextStart)
{
    addLocal(server);
    for (const QString& shown : {u"Arabic"_s, u"French"_s}) {
        AITranslationController afterAStart(launcher.services().aiExecutionCoordinator);
        afterAStart.show(u"Good morning"_s);
        EXPECT_EQ(language().text(), shown);
        language().setText(u" French "_s);
        translate();
        ASSERT_TRUE(window().says(u"Translation ready"_s));
    }
}

TEST_F(AITranslationTests, comesToTheFrontAsItWasLeft)
{
    addLocal(server);
    run(u"ai.translate"_s, u"Good morning"_s);
    isHoldingBack = true;
    translate();
    ASSERT_TRUE(isAsked(1));
    run(u"ai.translate.hot-key"_s);
    isHoldingBack = false;
    ASSERT_TRUE(window().says(u"Translation ready"_s));
    for (const QString& command : {u"ai.translate.hot-key"_s, u"ai.translate"_s}) {
        run(command);
        window().page().close();
    }
    run(u"ai.translate.hot-key"_s);
    EXPECT_EQ(source().text() + u'/' + result(), u"Good morning/Answer 1"_s);
    EXPECT_TRUE(window().says(u"Translation ready"_s));
    QTest::keyClicks(&source(), u"Thanks"_s);
    EXPECT_EQ(source().text(), u"Thanks"_s);
}

TEST_F(AITranslationTests, offersEnglishToThoseWhoReadArabic)
{
    const QLocale usual;
    QLocale::setDefault(QLocale(QLocale::Arabic));
    run(u"ai.translate"_s);
    QLocale::setDefault(usual);
    EXPECT_EQ(language().text(), u"English"_s);
}

TEST_F(AITranslationTests, keepsTheSourceWhateverFails)
{
    const auto fails = [&](const QString& text, const QString& sentence) {
        run(u"ai.translate"_s, text);
        translate();
        EXPECT_TRUE(window().says(sentence));
        EXPECT_EQ(source().text(), text);
        EXPECT_FALSE(source().isReadOnly() || canCopy());
    };
    fails({}, u"Enter source text and a target language."_s);
    fails(u"Hello"_s, u"No ready AI provider. Configure one in AI Providers."_s);
    fails(u"Hello.\n"_s.repeated(7100).trimmed(), u"Translation input is empty, invalid, or too large."_s);
    addLocal(server);
    status = 429;
    fails(u"Hello"_s, u"Translation failed safely.\nThe server takes no more requests for now."_s);
}

TEST_F(AITranslationTests, callsATranslationOffWhenItCloses)
{
    addLocal(server);
    isHoldingBack = true;
    run(u"ai.translate"_s, u"Old"_s);
    translate();
    ASSERT_TRUE(isAsked(1));
    window().page().close();
    ASSERT_TRUE(QTest::qWaitFor([&] { return hangUps == 1; }, 30'000));

    run(u"ai.translate"_s, u"New"_s);
    translate();
    ASSERT_TRUE(isAsked(2));
    EXPECT_TRUE(window().says(u"Translating…"_s));
    EXPECT_TRUE(source().isReadOnly());
    isHoldingBack = false;
    ASSERT_TRUE(window().says(u"Translation ready"_s));
    EXPECT_EQ(result(), u"Answer 2"_s);
}
