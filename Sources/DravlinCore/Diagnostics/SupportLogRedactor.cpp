#include "Diagnostics/SupportLogRedactor.h"

#include "Text/BoundedText.h"

#include <QDir>
#include <QRegularExpression>

#include <algorithm>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

struct Secret {
    QString pattern;
    QString mark; // stands in its place, behind what the first group found
};

std::vector<Secret> secrets()
{
    std::vector<Secret> all = {
        {uR"(bearer\s+[A-Z0-9._~+/=-]{8,})"_s, u"Bearer <redacted>"_s},
        {uR"((api[_-]?key|token|secret|password)\s*[:=]\s*[^\s,;]+)"_s, u"=<redacted>"_s},
        {uR"([A-Z0-9._%+-]+@[A-Z0-9.-]+\.[A-Z]{2,})"_s, u"<redacted-email>"_s},
        {uR"(/Users/[^/\s]+)"_s, u"/Users/<redacted-user>"_s},
        {uR"(/home/[^/\s]+)"_s, u"/home/<redacted-user>"_s},
    };
    // The user's own home folder can be elsewhere, and its name can hold blanks.
    const QString home = QDir::homePath();
    if (const qsizetype nameStart = home.lastIndexOf(u'/') + 1; nameStart < home.size()) {
        all.insert(all.end() - 2,
            {QRegularExpression::escape(home) + uR"((?!\w))"_s, home.first(nameStart) + u"<redacted-user>"_s});
    }
    return all;
}

}

QString SupportLogRedactor::redact(const QString& text, qsizetype maximumBytes)
{
    // Half a secret is still one. What follows the cut tells whether it went through a secret.
    constexpr qsizetype lookAhead = 1024;
    const qsizetype limit = std::clamp<qsizetype>(maximumBytes, 0, 3 * text.size()); // no text takes up more
    const QByteArray bytes = boundedText(text, limit + lookAhead).toUtf8();
    qsizetype cut = std::min(limit, bytes.size());
    while (cut < bytes.size() && (bytes[cut] & 0xC0) == 0x80)
        --cut;
    QString kept = QString::fromUtf8(bytes.first(cut));
    QString following = QString::fromUtf8(bytes.sliced(cut));
    QString halfCharacter = cut < std::min(limit, bytes.size()) ? u"\uFFFD"_s : QString();

    for (const auto& [pattern, mark] : secrets()) {
        const QRegularExpression expression(
            pattern, QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
        const QString whole = kept + following;
        QString redacted;
        qsizetype end = 0;
        for (const QRegularExpressionMatch& match : expression.globalMatch(whole)) {
            if (match.capturedStart() >= kept.size())
                break;
            redacted += whole.sliced(end, match.capturedStart() - end) + match.captured(1) + mark;
            end = match.capturedEnd();
        }
        if (end > kept.size()) {
            following.clear();
            halfCharacter.clear();
        }
        kept = redacted + kept.sliced(std::min(end, kept.size()));
    }
    return (kept + halfCharacter).trimmed();
}
