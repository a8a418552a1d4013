#pragma once

#include "Base/Files.h"
#include "Base/Reason.h"
#include "Base/SHA256.h"
#include "Json/JsonCoding.h"

// Whether it was taken of all that stands in the payload, and of nothing else. That may be fewer fields than ours, or
// more: an archive can come from before a preference was added, or from a newer Dravlin. Numbers may be encoded as they
// stand or as we write them.
bool isChecksumOfOwnFields(const QString& checksum, const Json::Value& payload);

// A kind of file that carries documents to another machine, with a checksum. That is taken over an encoding of the
// payload and not over the file, so another program may lay the file out in its own way, but can change no value.
//
// Failure is the owner's enumeration of errors, with the cases unsupportedFormatVersion and archiveTooLarge.
template <typename Payload, typename Failure>
struct ArchiveFile {
    qint64 formatVersion;
    qint64 maximumBytes;
    void (*validate)(const Payload&); // throws for the first rule that is broken
    Failure corrupt;
    Failure invalidChecksum;

    void write(const Payload& payload, const QString& path) const
    {
        validate(payload);
        const QByteArray bytes = Json::encode(Envelope{formatVersion, currentDate(), checksum(payload), payload});
        if (bytes.size() > maximumBytes)
            throw tooLarge();
        Files::write(path, bytes);
    }

    Payload read(const QString& path) const
    {
        const auto [envelope, payloadAsRead] = readEnvelope(path);
        if (envelope.archiveFormatVersion != formatVersion)
            throw Error(Failure::unsupportedFormatVersion, {envelope.archiveFormatVersion});
        if (envelope.payloadSHA256 != checksum(envelope.payload)
            && !isChecksumOfOwnFields(envelope.payloadSHA256, payloadAsRead))
            throw Error(invalidChecksum);
        validate(envelope.payload);
        return envelope.payload;
    }

private:
    struct Envelope {
        qint64 archiveFormatVersion = 0;
        Date exportedAt;
        QString payloadSHA256;
        Payload payload;

        static constexpr auto jsonFields()
        {
            using Self = Envelope;
            return std::tuple(Json::Field("archiveFormatVersion", &Self::archiveFormatVersion),
                Json::Field("exportedAt", &Self::exportedAt), Json::Field("payloadSHA256", &Self::payloadSHA256),
                Json::Field("payload", &Self::payload));
        }
    };

    Error<Failure> tooLarge() const
    {
        const QString reason = QStringLiteral("The archive is larger than %1 MiB.").arg(maximumBytes >> 20);
        return ErrorWithReason(Failure::archiveTooLarge, {}, reason);
    }

    static QString checksum(const Payload& payload) { return SHA256::hex(Json::encode(payload)); }

    std::pair<Envelope, Json::Value> readEnvelope(const QString& path) const
    {
        try {
            const Json::Value document = Json::parse(Files::read(path, maximumBytes));
            return {Json::read<Envelope>(document), document.as<Json::Object>().value(QStringLiteral("payload"))};
        } catch (const Error<FileError>& error) {
            if (error.kind == FileError::tooLarge)
                throw tooLarge();
            throw;
        } catch (const Error<JsonError>&) {
            throw ErrorWithReason(corrupt, {}, QStringLiteral("It is damaged, or another kind of file."));
        }
    }
};
