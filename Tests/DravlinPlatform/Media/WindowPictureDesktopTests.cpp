#include "Media/WindowPicture.h"

#include "Support/Programs.h"
#include "Support/Testing.h"
#include "X11/Connection.h"

#include <QPainter>
#include <QRasterWindow>

#include <future>
#include <thread>

using namespace Qt::StringLiterals;

namespace {

class ColouredWindow : public QRasterWindow {
public:
    ColouredWindow(const QRect& place, Qt::GlobalColor colour, QWindow* parent = nullptr)
        : QRasterWindow(parent), m_colour(colour)
    {
        setGeometry(place);
        show();
    }

private:
    void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(QRect({}, size()), m_colour); }

    const QColor m_colour;
};

// White as many programs draw it, without a word about its opacity.
class PlainWhiteWindow : public QWindow {
public:
    explicit PlainWhiteWindow(int bitsOfOpacity)
    {
        QSurfaceFormat format;
        format.setAlphaBufferSize(bitsOfOpacity);
        setFormat(format);
        setGeometry(100, 100, 300, 200);
        show();
    }

private:
    void exposeEvent(QExposeEvent*) override
    {
        const X11::Connection connection;
        const auto window = xcb_window_t(winId());
        const xcb_gcontext_t pen = xcb_generate_id(connection);
        constexpr quint32 white = 0x00FFFFFF;
        const xcb_rectangle_t all{0, 0, quint16(width()), quint16(height())};
        xcb_create_gc(connection, pen, window, XCB_GC_FOREGROUND, &white);
        // The server forgets what it hasn't done when the connection ends.
        EXPECT_FALSE(xcb_request_check(connection, xcb_poly_fill_rectangle_checked(connection, window, pen, 1, &all)));
    }
};

// As long as the test sits in the call, neither of its windows can draw: a program that hangs.
std::optional<WindowPictureError> failureOfHanging(const QWindow& window)
{
    return errorOf<WindowPictureError>([&] { pictureOfWindow(quint32(window.winId())); });
}

QImage pictureOf(const QWindow& window)
{
    auto picture = std::async(std::launch::async, pictureOfWindow, quint32(window.winId()));
    comesTrue([&] { return picture.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    return picture.get();
}

}

TEST(WindowPictureDesktopTests, showsNothingOfWhatCoversTheWindow)
{
    ColouredWindow target({100, 100, 300, 200}, Qt::green);
    const ColouredWindow inside({50, 50, 100, 100}, Qt::blue, &target);
    const auto isOnScreen = [](const QWindow& window) { return comesTrue([&] { return window.isExposed(); }); };
    ASSERT_TRUE(isOnScreen(target) && isOnScreen(inside));
    QImage expected(300, 200, QImage::Format_RGB32);
    expected.fill(Qt::green);
    QPainter(&expected).fillRect(50, 50, 100, 100, Qt::blue);
    EXPECT_TRUE(pictureOf(target) == expected);

    const ColouredWindow secret({0, 0, 800, 600}, Qt::red);
    ASSERT_TRUE(isOnScreen(secret));
    EXPECT_TRUE(pictureOf(target) == expected);
    EXPECT_EQ(failureOfHanging(target), WindowPictureError::captureFailed);
    EXPECT_TRUE(pictureOf(target) == expected) << "it draws again";

    target.showMinimized();
    ASSERT_TRUE(comesTrue([&] { return !target.isExposed(); }));
    EXPECT_EQ(failureOfHanging(target), WindowPictureError::captureFailed);
}

TEST(WindowPictureDesktopTests, isSoundWhateverTheOpacityOfItsPixels)
{
    for (const int bitsOfOpacity : {0, 8}) {
        const PlainWhiteWindow window(bitsOfOpacity);
        ASSERT_TRUE(comesTrue([&] { return window.isExposed(); }));
        const QImage picture = pictureOf(window);
        EXPECT_EQ(picture.hasAlphaChannel(), bitsOfOpacity > 0);
        EXPECT_EQ(*reinterpret_cast<const QRgb*>(picture.constBits()), 0xFFFFFFFF) << bitsOfOpacity;
    }
}

TEST(WindowPictureDesktopTests, showsNothingOfItWhileTheServerIsBusyEither)
{
    const ColouredWindow target({100, 100, 300, 200}, Qt::green);
    const ColouredWindow secret({0, 0, 800, 600}, Qt::red);
    ASSERT_TRUE(comesTrue([&] { return target.isExposed() && secret.isExposed(); }));
    // Answers others only now and then, and later than a window usually takes to draw.
    const std::jthread hog([](std::stop_token stop) {
        for (const X11::Connection connection; !stop.stop_requested();) {
            xcb_grab_server(connection);
            xcb_flush(connection);
            std::this_thread::sleep_for(std::chrono::milliseconds(150));
            xcb_ungrab_server(connection);
            xcb_flush(connection);
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    });
    EXPECT_EQ(failureOfHanging(target), WindowPictureError::captureFailed);
}
