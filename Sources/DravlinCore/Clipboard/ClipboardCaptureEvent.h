#pragma once

#include "Base/Address.h"
#include "Base/Date.h"
#include "Clipboard/ClipboardSourceApplication.h"

#include <QByteArray>

#include <variant>

enum class ClipboardRichTextKind { rtf, html };
enum class ClipboardImageFormat { png, jpeg, heic, tiff };

struct ClipboardRichTextRepresentation {
    ClipboardRichTextKind kind;
    QByteArray data; // the document as it was copied

    bool operator==(const ClipboardRichTextRepresentation&) const = default;
};

struct ClipboardTextContent {
    QString value;
    QList<ClipboardRichTextRepresentation> richText; // RTF before HTML, at most one of each

    bool operator==(const ClipboardTextContent&) const = default;
};

// An address with a scheme that names no file.
struct ClipboardURLContent {
    Address url;

    bool operator==(const ClipboardURLContent&) const = default;
};

struct ClipboardFileURLContent {
    Address url;

    bool operator==(const ClipboardFileURLContent&) const = default;
};

struct ClipboardImageContent {
    ClipboardImageFormat format;
    QByteArray data;

    bool operator==(const ClipboardImageContent&) const = default;
};

struct ClipboardColorContent {
    quint8 red = 0;
    quint8 green = 0;
    quint8 blue = 0;
    quint8 alpha = 255;
    // Where it was copied as a text: "#1234" may have been the number of an issue. The colour is the same without it.
    std::optional<QString> spelling = {};

    QString canonicalHex() const; // "#12AB00", or "#12AB007F" unless opaque
    bool operator==(const ClipboardColorContent& other) const { return canonicalHex() == other.canonicalHex(); }
};

// Rich text that came without plain text.
struct ClipboardRichTextContent {
    QList<ClipboardRichTextRepresentation> representations;

    bool operator==(const ClipboardRichTextContent&) const = default;
};

using ClipboardCapturedContent = std::variant<ClipboardTextContent, ClipboardURLContent, ClipboardFileURLContent,
    ClipboardImageContent, ClipboardColorContent, ClipboardRichTextContent>;

// One copy that the user made, ready for the history.
struct ClipboardCaptureEvent {
    qint64 changeCount = 0;
    Date observedAt;
    std::optional<ClipboardSourceApplication> sourceApplication;
    QList<ClipboardCapturedContent> contents; // never empty when it comes from the classifier
    qint64 acceptedByteCount = 0;

    bool operator==(const ClipboardCaptureEvent&) const = default;
};
