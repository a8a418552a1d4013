#pragma once

#include <QTimer>
#include <QWidget>

// Turns while somebody waits.
class Spinner : public QWidget {
public:
    // Named for what goes on.
    explicit Spinner(const QString& name = QStringLiteral("Searching"));

    static constexpr std::chrono::milliseconds frame{40};
    // As it looks at this moment.
    static void paint(QPainter& painter, const QRectF& square, const QColor& color);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QTimer m_frames;
};
