#include "Desktop/GtkTheme.h"

#include <QColor>
#include <QDir>
#include <QHash>
#include <QRegularExpression>
#include <QSettings>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

// Users can ask for the dark variant of any theme.
bool isDarkVariantWanted()
{
    const QString path = QStandardPaths::locate(QStandardPaths::GenericConfigLocation, u"gtk-3.0/settings.ini"_s);
    return QSettings(path, QSettings::IniFormat).value("Settings/gtk-application-prefer-dark-theme").toBool();
}

QString styleSheet(const QString& theme)
{
    const QString path = u"themes/%1/gtk-3.0/gtk.css"_s.arg(theme);
    const QString found = QStandardPaths::locate(QStandardPaths::GenericDataLocation, path);
    return found.isEmpty() ? QDir::home().filePath(u'.' + path) : found;
}

// Themes define what lies behind their windows under one name, for programs that draw by themselves. Invalid where a
// theme keeps its style sheets in a library, as GTK's own do; these say in their names that they are dark.
QColor background(const QString& theme)
{
    static const QRegularExpression statement(
        uR"(@import\s+(?:url\()?["']([^"']+)|@define-color\s+(\w+)\s+([^;]+);)"_s);
    const QString name = u"theme_bg_color"_s;
    constexpr qsizetype mostSheets = 20; // they may include each other
    QStringList sheets = {styleSheet(theme)};
    QHash<QString, QString> colors;
    for (qsizetype index = 0; index < qMin(sheets.size(), mostSheets) && !colors.contains(name); ++index) {
        QFile sheet(sheets[index]);
        const QString text = sheet.open(QFile::ReadOnly) ? QString::fromUtf8(sheet.readAll()) : QString();
        for (const QRegularExpressionMatch& match : statement.globalMatch(text)) {
            if (match.hasCaptured(1))
                sheets.append(QFileInfo(sheet).dir().filePath(match.captured(1)));
            else
                colors.insert(match.captured(2), match.captured(3).trimmed());
        }
    }
    QString color = colors.take(name);
    while (color.startsWith(u'@')) // it is that of another name
        color = colors.take(color.mid(1));
    return QColor(color);
}

}

bool isGtkDark(const QString& theme)
{
    static const bool isVariantDark = isDarkVariantWanted();
    static QHash<QString, bool> known; // it is asked whenever the launcher opens
    if (!known.contains(theme)) {
        const QColor color = background(theme);
        known.insert(theme, isVariantDark || (color.isValid() && color.lightnessF() < 0.5));
    }
    return known.value(theme);
}
