#include "Assistants/ScreenContextCaptureService.h"

#include "Support/Testing.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace ScreenContextCaptureService;

TEST(ScreenContextCaptureServiceTests, choosesTheLargestWindowOfTheApplication)
{
    const auto window = [](quint32 id, const QString& application, const QSize& size) {
        return Candidate{{id, 1, application, application}, size};
    };
    Candidate ours = window(1, u"Dravlin"_s, {2000, 2000});
    ours.window.processID = QCoreApplication::applicationPid();
    const QList<Candidate> onScreen{ours, window(2, u"Notes"_s, {500, 63}), window(3, u"Maps"_s, {300, 200}),
        window(4, u"Maps"_s, {200, 300}), window(5, u"Maps"_s, {64, 64}), window(6, u"Music"_s, {900, 700})};
    const struct {
        std::optional<QString> application;
        quint32 chosen;
    } cases[] = {{u"Maps"_s, 3}, {u"maps"_s, 0}, {u"Notes"_s, 0}, {u"Dravlin"_s, 0}, {{}, 6}, {u""_s, 6}};
    for (const auto& [application, chosen] : cases) {
        EXPECT_EQ(chooseWindow(onScreen, application).value_or(ApplicationWindow{}).id, chosen)
            << application.value_or(u"any"_s).toStdString();
    }
}

TEST(ScreenContextCaptureServiceTests, makesOnlyLargePicturesSmaller)
{
    const std::pair<QSize, QSize> cases[] = {{{1000, 600}, {1000, 600}}, {{2200, 100}, {2200, 100}},
        {{4400, 1000}, {2200, 500}}, {{3000, 3000}, {2200, 2200}}, {{1, 9000}, {1, 2200}}};
    for (const auto& [size, bounded] : cases)
        EXPECT_EQ(boundedDimensions(size), bounded) << size.width();
}

TEST(ScreenContextCaptureServiceTests, readsRowsFromTheTopAndEachFromTheLeft)
{
    const QList<RecognizedLine> lines{
        {u"right"_s, {0.6, 0.100, 0.2, 0.03}},
        {u"left"_s, {0.1, 0.115, 0.2, 0.03}},
        {u"below"_s, {0.0, 0.145, 0.2, 0.03}},
        {u"top"_s, {0.9, 0.010, 0.1, 0.03}},
        // small print in a tall window
        {u"first"_s, {0.11, 0.900, 0.2, 0.010}},
        {u"second"_s, {0.10, 0.912, 0.2, 0.010}},
    };
    EXPECT_EQ(textOf(lines), u"top\nleft\nright\nbelow\nfirst\nsecond"_s);
}

TEST(ScreenContextCaptureServiceTests, keepsWholeLinesUpToTheLimit)
{
    const QString half = u"é"_s.repeated(16'383); // twice as many bytes
    const RecognizedLine first{half, {0, 0.1, 1, 0.1}};
    const RecognizedLine last{u"z"_s, {0, 0.9, 1, 0.1}};
    const RecognizedLine fits{half + u"ab"_s, {0, 0.5, 1, 0.1}};
    EXPECT_EQ(textOf({first, fits}).toUtf8().size(), 65'535);
    const RecognizedLine fitsBarely{half + u"abc"_s, {0, 0.5, 1, 0.1}};
    EXPECT_EQ(textOf({first, fitsBarely, last}).toUtf8().size(), 65'536);
    const RecognizedLine isTooLong{half + u"abcd"_s, {0, 0.5, 1, 0.1}};
    EXPECT_EQ(textOf({first, isTooLong, last}), half) << "a later line isn't tried";
}
