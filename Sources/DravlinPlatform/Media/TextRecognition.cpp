#include "Media/TextRecognition.h"

#include "Background/DetachedCall.h"
#include "Media/PictureReader.h"
#include "Media/SpellingMarks.h"
#include "Processes/ChildProgram.h"
#include "System/UnusedMemory.h"

#include <QLocale>
#include <QPainter>
#include <QScopeGuard>

#include <algorithm>
#include <array>
#include <cmath>
#include <future>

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

// The grey that most of the pixels along the edge of an area have.
int paperAround(const QRect& area, const QImage& page)
{
    std::array<int, 256> counts{};
    const auto count = [&](int x, int y) { ++counts[page.constScanLine(y)[x]]; };
    for (int x = area.left(); x <= area.right(); ++x) {
        count(x, area.top());
        count(x, area.bottom());
    }
    for (int y = area.top(); y <= area.bottom(); ++y) {
        count(area.left(), y);
        count(area.right(), y);
    }
    return int(std::ranges::max_element(counts) - counts.begin());
}

// Whether a screen is what it shows. There, most pixels have the very grey of one nearby, and in photos hardly any.
bool isDrawn(const QImage& page)
{
    constexpr int step = 8, distance = 24; // some pixels of the screen
    qint64 compared = 0;
    qint64 equal = 0;
    for (int y = distance; y < page.height(); y += step) {
        for (int x = distance; x < page.width(); x += step) {
            ++compared;
            equal += page.constScanLine(y)[x] == page.constScanLine(y - distance)[x - distance];
        }
    }
    return 3 * equal > compared;
}

// Turns light text on something dark into the opposite, and leaves the rest: a dark desktop can hold a light window.
void lightenDarkAreas(QImage& page)
{
    constexpr int cell = 64; // larger than a letter, smaller than a window
    const QSize cells = (page.size() / cell).expandedTo({1, 1});
    const QImage around = page.scaled(cells, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                              .scaled(page.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                              .convertToFormat(QImage::Format_Grayscale8);
    for (int y = 0; y < page.height(); ++y) {
        uchar* const pixels = page.scanLine(y);
        const uchar* const brightness = around.constScanLine(y);
        for (int x = 0; x < page.width(); ++x)
            pixels[x] = brightness[x] < 128 ? 255 - pixels[x] : pixels[x];
    }
}

// What the engine gets to read.
struct Page {
    QByteArray file;
    QRectF picture; // the picture's place on it
    bool isLabel; // cut out of a screen, say, whose few letters the engine is never sure of
};

// The engine was trained on print: on letters with about three times as many pixels as those of a screen, and on light
// paper with a margin around what is written. It gets pixels alone: whatever it doesn't know as a picture, it takes for
// a list of files to read.
Page pageWith(const QImage& picture)
{
    constexpr double mostPixels = 19'000'000;
    constexpr int margin = 30;
    constexpr QSize largestLabel(200, 60);
    const double scale = std::min(3.0, std::sqrt(mostPixels / (double(picture.width()) * picture.height())));
    const QRect place({margin, margin}, (QSizeF(picture.size()) * scale).toSize().expandedTo({1, 1}));
    const QSize size = place.size().grownBy({margin, margin, margin, margin});

    QByteArray file = "P5 " + QByteArray::number(size.width()) + ' ' + QByteArray::number(size.height()) + " 255\n";
    const qsizetype start = file.size();
    file.resize(start + qsizetype(size.width()) * size.height());
    // Painting straight into the file, since each copy would take as much memory as the rest of Dravlin.
    QImage pixels(reinterpret_cast<uchar*>(file.data()) + start, size.width(), size.height(), size.width(),
        QImage::Format_Grayscale8);
    pixels.fill(picture.hasAlphaChannel() ? backgroundFor(picture) : Qt::white);
    QPainter painter(&pixels);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, picture);
    const int paper = paperAround(place, pixels);
    painter.setClipRegion(QRegion(pixels.rect()) - place);
    painter.fillRect(pixels.rect(), QColor(paper, paper, paper));
    painter.end();
    if (isDrawn(pixels)) // a shadow on a photographed page would pass for a dark window
        lightenDarkAreas(pixels);
    else if (paper < 128)
        pixels.invertPixels();
    return {file, place, picture.size().boundedTo(largestLabel) == picture.size()};
}

// Decoding and enlarging a large picture can't be interrupted, and take seconds where the machine has other work.
Page preparedPage(const std::function<QImage()>& decoded, const std::stop_token& stop)
{
    const auto prepare = [decoded] {
        QImage picture = decoded();
        if (picture.isNull())
            throw Error(TextRecognitionError::unreadablePicture);
        removeSpellingMarks(picture);
        return pageWith(picture);
    };
    auto page = outcomeUnlessStopped(prepare, stop);
    if (!page)
        throw Error(ChildProgramError::cancelled, {u"tesseract"_s});
    return page->get();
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

QStringList installedLanguages(const std::stop_token& stop)
{
    const ChildProgram engine{
        .program = u"tesseract"_s, .arguments = {u"--list-langs"_s}, .timeLimit = std::nullopt, .abandoned = stop};
    QStringList names = QString::fromUtf8(engine.run().output).split(u'\n', Qt::SkipEmptyParts).mid(1);
    // The engine also lists what tells how a page is turned, formulas, and whole scripts.
    names.removeIf([](const QString& name) { return name == "osd"_L1 || name == "equ"_L1 || name.contains(u'/'); });
    return names;
}

// English and what the desktop speaks come first. Many people read another one, too, and have installed it.
QString languagesToRead(const std::stop_token& stop)
{
    constexpr qsizetype most = 4; // each takes its time
    constexpr qsizetype mostChosen = 12; // one package installs them all, and whoever has that has chosen none
    const QStringList installed = installedLanguages(stop);
    QStringList names{u"eng"_s};
    for (const QString& language : QLocale::system().uiLanguages()) {
        if (const QLocale locale(language); locale != QLocale::c())
            names.append(dataName(locale));
    }
    names.removeIf([&](const QString& name) { return !installed.contains(name); });
    if (installed.size() <= mostChosen)
        names += installed;
    names.removeDuplicates();
    return names.first(std::min(names.size(), most)).join(u'+');
}

// The engine parts any two characters of such a script.
bool isWrittenWithoutBlanks(QChar character)
{
    switch (character.script()) {
    case QChar::Script_Han:
    case QChar::Script_Hiragana:
    case QChar::Script_Katakana:
    case QChar::Script_Thai:
    case QChar::Script_Lao:
    case QChar::Script_Khmer:
    case QChar::Script_Myanmar:
        return true;
    case QChar::Script_Common:
        return character >= u'\u3000'; // punctuation of the first three
    default:
        return false;
    }
}

void append(const QString& word, QString& line)
{
    if (!line.isEmpty() && !(isWrittenWithoutBlanks(line.back()) && isWrittenWithoutBlanks(word.front())))
        line += u' ';
    line += word;
}

// A line as the engine found it. Letters of any script count, and digits.
struct FoundLine {
    RecognizedLine line;
    int letterCount = 0;
    int sureLetterCount = 0;
    int wordCount = 0; // also brackets that stand alone
    int sureWordCount = 0;
};

// Rows of tab-separated values. Each line of the text comes before its words.
QList<FoundLine> linesOf(const QByteArray& table, const QRectF& picture)
{
    enum Column { level, left = 6, top, width, height, certainty, text };
    constexpr double sure = 75; // of 100
    constexpr qsizetype addressLength = 18; // the engine is seldom sure of one, but finds none in leaves
    QList<FoundLine> lines;
    for (const QByteArray& row : table.split('\n')) {
        const QList<QByteArray> columns = row.split('\t');
        const QRectF box(columns.value(left).toInt(), columns.value(top).toInt(), columns.value(width).toInt(),
            columns.value(height).toInt());
        if (columns[level] == "4") {
            const QRectF part((box.x() - picture.x()) / picture.width(), (box.y() - picture.y()) / picture.height(),
                box.width() / picture.width(), box.height() / picture.height());
            lines.append({{{}, part}});
        } else if (const QString word = QString::fromUtf8(columns.value(text)).trimmed();
                   columns[level] == "5" && !word.isEmpty()) {
            FoundLine& found = lines.last();
            append(word, found.line.text);
            const auto letterCount = std::ranges::count_if(word, [](QChar each) { return each.isLetterOrNumber(); });
            const bool isSure = columns[certainty].toDouble() >= sure;
            found.letterCount += int(letterCount);
            found.sureLetterCount += isSure ? int(letterCount) : 0;
            ++found.wordCount;
            found.sureWordCount += isSure || word.size() >= addressLength;
        }
    }
    lines.removeIf([](const FoundLine& found) { return found.line.text.isEmpty(); });
    return lines;
}

// The engine finds letters in leaves and in sand, too, but is hardly ever sure of them. Of a text it is sure of most,
// also where its words are short. More than nothing is a text.
int textIn(const QList<FoundLine>& lines)
{
    int surplus = 0;
    for (const FoundLine& found : lines)
        surplus += 5 * found.sureLetterCount - found.letterCount;
    return surplus;
}

// An icon, or a photo behind windows.
bool isStray(const FoundLine& found) { return 3 * found.sureWordCount < found.wordCount; }

QList<RecognizedLine> withoutCertainty(const QList<FoundLine>& lines)
{
    QList<RecognizedLine> plain;
    for (const FoundLine& found : lines)
        plain.append(found.line);
    return plain;
}

// What is darker than its surroundings counts as ink.
enum class Surroundings { wholePage, nearby };

QList<FoundLine> read(
    const Page& page, Surroundings surroundings, const QString& languages, const std::stop_token& stop)
{
    // Some pictures of no text at all would keep the engine busy for ever. What counts is the processor's time: a
    // thread of low priority may have to wait for it while the machine has other work.
    ChildProgram engine{.program = u"prlimit"_s,
        .arguments = {u"--cpu=120"_s, u"tesseract"_s, u"stdin"_s, u"stdout"_s, u"-l"_s, languages, u"--psm"_s, u"3"_s,
            u"--dpi"_s, u"288"_s},
        .input = page.file,
        .timeLimit = std::nullopt,
        .maximumOutputBytes = 8 * 1024 * 1024,
        .abandoned = stop};
    if (surroundings == Surroundings::nearby)
        engine.arguments += {u"-c"_s, u"thresholding_method=2"_s, u"-c"_s, u"thresholding_kfactor=0.15"_s};
    engine.arguments += u"tsv"_s; // the last: it would take an option behind it for a file
    engine.environment.insert(u"OMP_THREAD_LIMIT"_s, u"1"_s);
    const ChildProgramResult result = engine.run();
    if (result.exitCode != 0)
        throw Error(TextRecognitionError::engineFailed, {QString::fromUtf8(result.errorOutput)});
    return linesOf(result.output, page.picture);
}

// Windows on a coloured desktop and shadows on paper need the one way, small letters that stand close the other. Both
// go on at once, since whoever asks about the screen waits for them. A fine pattern may be too much for one.
QList<FoundLine> surerReading(const Page& page, const std::stop_token& stop)
{
    const QString languages = languagesToRead(stop);
    const auto start = [&](Surroundings each) {
        return std::async(std::launch::async, [&, each] { return read(page, each, languages, stop); });
    };
    QList<FoundLine> found;
    std::exception_ptr failure;
    for (auto& reading : std::array{start(Surroundings::nearby), start(Surroundings::wholePage)}) {
        try {
            const QList<FoundLine> lines = reading.get();
            if (found.isEmpty() || textIn(lines) > std::max(textIn(found), 0))
                found = lines;
        } catch (const Error<TextRecognitionError>&) {
            failure = std::current_exception();
        }
    }
    if (failure && textIn(found) <= 0)
        std::rethrow_exception(failure);
    return found;
}

QList<RecognizedLine> linesOn(const Page& page, const std::stop_token& stop)
{
    QList<FoundLine> found = surerReading(page, stop);
    if (textIn(found) > 0)
        found.removeIf(isStray);
    else if (!page.isLabel)
        found.clear();
    return withoutCertainty(found);
}

}

QList<RecognizedLine> TextRecognition::linesIn(QImage picture, std::stop_token stop)
{
    const auto afterwards = qScopeGuard(giveBackUnusedMemory);
    const Page page = preparedPage([picture = std::move(picture)] { return picture; }, stop);
    return linesOn(page, stop); // the picture's memory is free by now
}

QList<RecognizedLine> TextRecognition::linesIn(const QByteArray& pictureFile, std::stop_token stop)
{
    // Made here, since it loads Qt's plugins, which a thread must not do that may outlive them.
    const auto decoded = [reader = pictureReader(pictureFile)] { return reader->read(); };
    const auto afterwards = qScopeGuard(giveBackUnusedMemory);
    return linesOn(preparedPage(decoded, stop), stop);
}
