#pragma once

#include "Catalogs/RecordFile.h"

struct ExtensionHealthRecord {
    qint64 consecutiveFailures = 0;
    std::optional<Date> quarantinedUntil = std::nullopt;
    std::optional<QString> lastFailureReason = std::nullopt; // for whoever reads the file

    bool isQuarantined(Date now) const { return quarantinedUntil > now; }

    static constexpr auto jsonFields()
    {
        using Self = ExtensionHealthRecord;
        return std::tuple(Json::Field("consecutiveFailures", &Self::consecutiveFailures),
            Json::Field("quarantinedUntil", &Self::quarantinedUntil),
            Json::Field("lastFailureReason", &Self::lastFailureReason));
    }
    bool operator==(const ExtensionHealthRecord&) const = default;
};

struct ExtensionHealthDocument {
    qint64 formatVersion = 1;
    QMap<QString, ExtensionHealthRecord> records; // by the identifier in the manifest

    bool isUsable() const { return formatVersion == 1; }

    static constexpr auto jsonFields()
    {
        using Self = ExtensionHealthDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion), Json::Field("records", &Self::records));
    }
};

// How the runs of a catalog's extensions went. The third failure in a row stops an extension for a quarter of an hour,
// and so does every further one until a run succeeds.
//
// The file is read when it has changed and written with every change. A change that can't be written still holds
// until Dravlin ends, so nothing here throws. The catalog guards it.
class ExtensionHealth {
public:
    explicit ExtensionHealth(const QString& path);

    // Nothing unless a quarantine is in force.
    std::optional<Date> quarantineEnd(const QString& extensionID, Date now);

    bool recordSuccess(const QString& extensionID); // false if that is nothing new
    // True when the extension is quarantined now. Failures during a quarantine don't count.
    bool recordFailure(const QString& extensionID, const QString& reason, Date now);
    void clearQuarantine();
    bool clearQuarantine(const QString& extensionID); // false if nothing is known of it

private:
    QMap<QString, ExtensionHealthRecord>& records();
    void trim(const QString& keptID, Date now);
    void write();

    RecordFile m_file;
    ExtensionHealthDocument m_document;
};
