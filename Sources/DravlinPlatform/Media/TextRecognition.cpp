#include "Media/TextRecognition.h"

#include "Processes/ChildProgram.h"
#include "System/UnusedMemory.h"

#include <QBuffer>
#include <QImageReader>
#include <QLocale>
#include <QPainter>
#include <QScopeGuard>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

// Text on something transparent is meant for the opposite of its own brightness.
Qt::GlobalColor backgroundFor(const QImage& picture)
{
    qint64 brightness = 0;
    qint64 opacity = 0;
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            const QRgb pixel = picture.pixel(x, y);
            brightness += qGray(pixel) * qAlpha(pixel);
            opacity += qAlpha(pixel);
        }
    }
    return brightness > 128 * opacity ? Qt::black : Qt::white;
}

// The engine was trained on print, whose letters have about three times as many pixels as those of a screen. It gets
// pixels alone: whatever it doesn't know as a picture, it takes for a list of files to read.
QByteArray enlargedPGM(const QImage& picture)
{
    constexpr double mostPixels = 19'000'000;
    const double scale = std::min(3.0, std::sqrt(mostPixels / (double(picture.width()) * picture.height())));
    const QSize size = (QSizeF(picture.size()) * scale).toSize().expandedTo({1, 1});

    QByteArray file = "P5 " + QByteArray::number(size.width()) + ' ' + QByteArray::number(size.height()) + " 255\n";
    const qsizetype start = file.size();
    file.resize(start + qsizetype(size.width()) * size.height());
    // Painting straight into the file, since each copy would take as much memory as the rest of Dravlin.
    QImage pixels(reinterpret_cast<uchar*>(file.data()) + start, size.width(), size.height(), size.width(),
        QImage::Format_Grayscale8);
    pixels.fill(picture.hasAlphaChannel() ? backgroundFor(picture) : Qt::white);
    QPainter painter(&pixels);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(pixels.rect(), picture);
    return file;
}

// As the engine calls the data for a language.
QString dataName(const QLocale& locale)
{
    switch (locale.language()) {
    case QLocale::Chinese:
        return locale.script() == QLocale::TraditionalHanScript ? u"chi_tra"_s : u"chi_sim"_s;
    case QLocale::NorwegianBokmal:
    case QLocale::NorwegianNynorsk:
        return u"nor"_s;
    default:
        return QLocale::languageToCode(locale.language(), QLocale::ISO639Part2T);
    }
}

// The engine does without those that aren't installed.
QString languages()
{
    QStringList names{u"eng"_s};
    for (const QString& language : QLocale::system().uiLanguages()) {
        if (const QLocale locale(language); locale != QLocale::c())
            names.append(dataName(locale));
    }
    names.removeDuplicates();
    return names.join(u'+');
}

// Rows of tab-separated values. Each line of the text comes before its words.
QList<RecognizedLine> linesOf(const QByteArray& table)
{
    enum Column { level, left = 6, top, width, height, text = 11 };
    QList<RecognizedLine> lines;
    QSizeF whole;
    for (const QByteArray& row : table.split('\n')) {
        const QList<QByteArray> columns = row.split('\t');
        const QRectF box(columns.value(left).toInt(), columns.value(top).toInt(), columns.value(width).toInt(),
            columns.value(height).toInt());
        if (columns[level] == "1")
            whole = box.size();
        else if (columns[level] == "4")
            lines.append({{},
                {box.x() / whole.width(), box.y() / whole.height(), box.width() / whole.width(),
                    box.height() / whole.height()}});
        else if (const QString word = QString::fromUtf8(columns.value(text)).trimmed();
                 columns[level] == "5" && !word.isEmpty())
            lines.last().text += lines.last().text.isEmpty() ? word : u' ' + word;
    }
    lines.removeIf([](const RecognizedLine& line) { return line.text.isEmpty(); });
    return lines;
}

}

QList<RecognizedLine> TextRecognition::linesIn(QImage picture, std::stop_token stop)
{
    if (picture.isNull())
        throw Error(TextRecognitionError::unreadablePicture);
    const auto afterwards = qScopeGuard(giveBackUnusedMemory);
    // Some pictures of no text at all would keep the engine busy for ever. What counts is the processor's time: a
    // thread of low priority may have to wait for it while the machine has other work.
    ChildProgram engine{.program = u"prlimit"_s,
        .arguments = {u"--cpu=120"_s, u"tesseract"_s, u"stdin"_s, u"stdout"_s, u"-l"_s, languages(), u"--psm"_s, u"3"_s,
            u"--dpi"_s, u"288"_s, u"tsv"_s},
        .input = enlargedPGM(picture),
        .timeLimit = std::nullopt,
        .maximumOutputBytes = 8 * 1024 * 1024};
    picture = {}; // whose memory nobody needs while the engine works
    engine.environment.insert(u"OMP_THREAD_LIMIT"_s, u"1"_s);
    const ChildProgramResult result = engine.run(stop);
    if (result.exitCode != 0)
        throw Error(TextRecognitionError::engineFailed, {QString::fromUtf8(result.errorOutput)});
    return linesOf(result.output);
}

QList<RecognizedLine> TextRecognition::linesIn(const QByteArray& pictureFile, std::stop_token stop)
{
    QBuffer file;
    file.setData(pictureFile);
    QImageReader reader(&file);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    return linesIn(reader.read(), stop);
}
