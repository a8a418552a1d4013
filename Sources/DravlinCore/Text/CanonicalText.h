#pragma once

#include <QString>

#include <compare>

// Text as a reader compares it: canonically equivalent spellings are the same text, and a match begins and ends where
// one of Characters::indexOf does, so "cafe" is no part of "café". Nothing folds accents, width or, but for lowerCased,
// letter case.
namespace CanonicalText {

// Normalization Form C: equivalent texts become equal QStrings, fit for keys and digests. Marks that run on
// beyond all that a script needs are normalized in pieces, so that no text takes longer than its length suggests.
QString composed(const QString& text);
// Normalization Form D, likewise: each accent stands by itself behind its letter.
QString decomposed(const QString& text);

// The full lower-case mapping, the same in every locale, in Normalization Form C.
QString lowerCased(const QString& text);

bool equal(const QString& left, const QString& right);
// Plain order by code point, for identifiers; people expect NaturalOrder.
std::strong_ordering compare(const QString& left, const QString& right);
bool startsWith(const QString& text, const QString& start);
bool contains(const QString& text, const QString& part);

}
