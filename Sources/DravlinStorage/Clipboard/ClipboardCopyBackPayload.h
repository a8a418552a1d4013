#pragma once

#include "Base/Address.h"

#include <QByteArray>
#include <QList>
#include <QString>

#include <variant>

// What goes back onto the clipboard for a stored item. It holds all bytes, read and verified, so whoever writes it
// needs neither the database nor the files.

struct ClipboardCopyBackBinaryRepresentation {
    QString typeIdentifier; // "public.png"
    QByteArray data;

    bool operator==(const ClipboardCopyBackBinaryRepresentation&) const = default;
};

struct ClipboardCopyBackText {
    QString text;
    QList<ClipboardCopyBackBinaryRepresentation> richText;

    bool operator==(const ClipboardCopyBackText&) const = default;
};
// A text that no history is to keep, so that none of its items ever has one.
struct ClipboardCopyBackSecret {
    QString text;

    bool operator==(const ClipboardCopyBackSecret&) const = default;
};
struct ClipboardCopyBackURL {
    Address url;

    bool operator==(const ClipboardCopyBackURL&) const = default;
};
struct ClipboardCopyBackFileURL {
    Address url;

    bool operator==(const ClipboardCopyBackFileURL&) const = default;
};
struct ClipboardCopyBackImage {
    ClipboardCopyBackBinaryRepresentation image;

    bool operator==(const ClipboardCopyBackImage&) const = default;
};
struct ClipboardCopyBackColorHex {
    QString text;
    std::optional<QString> spelling = {}; // what programs get that take text alone

    bool operator==(const ClipboardCopyBackColorHex& other) const { return text == other.text; }
};
struct ClipboardCopyBackRichText {
    QList<ClipboardCopyBackBinaryRepresentation> representations;

    bool operator==(const ClipboardCopyBackRichText&) const = default;
};

using ClipboardCopyBackContent = std::variant<ClipboardCopyBackText, ClipboardCopyBackSecret, ClipboardCopyBackURL,
    ClipboardCopyBackFileURL, ClipboardCopyBackImage, ClipboardCopyBackColorHex, ClipboardCopyBackRichText>;

struct ClipboardCopyBackPayload {
    QString itemID;
    ClipboardCopyBackContent content;

    bool operator==(const ClipboardCopyBackPayload&) const = default;
};
