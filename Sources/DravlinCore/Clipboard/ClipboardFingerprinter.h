#pragma once

#include "Clipboard/ClipboardCaptureEvent.h"

// Equal contents have equal fingerprints, on every machine and in every release: the history finds duplicates by them.
struct ClipboardContentFingerprint {
    // Names the rules that made the value. Change a rule and this must change with it.
    static constexpr QLatin1StringView currentVersion{"normalized-sha256-v2"};

    QString version;
    QString value; // 64 lower-case hexadecimal digits

    static constexpr auto jsonFields()
    {
        using Self = ClipboardContentFingerprint;
        return std::tuple(Json::Field("version", &Self::version), Json::Field("value", &Self::value));
    }
    bool operator==(const ClipboardContentFingerprint&) const = default;
};

namespace ClipboardFingerprinter {

ClipboardContentFingerprint fingerprint(const ClipboardCapturedContent& content);

QString normalizeText(const QString& text);
QString normalizeWebURL(const Address& url);
QString normalizeFileURL(const Address& url);

}
