#pragma once

#include "Calculator/DecimalSign.h"

#include <QString>

#include <functional>
#include <optional>

// What was typed as a sum and has no answer. Return on "10 / 0" would paste whatever has a 10 and a 0 in it, and on
// "$1,234.50*2" that price or a letter with it. So only a text is meant that has the sum itself, as "M8 × 20 screws"
// has "M8*20".
class UnansweredSum {
public:
    // Nobody knows all currencies, but a price that was copied and pasted into the sum has its own. The last copy is
    // only asked for where it could decide.
    static std::optional<UnansweredSum> of(
        const QString& typed, const std::function<QString()>& lastCopy, DecimalSign decimalSign);

    bool isIn(const QString& text) const;
    // Not of mere numbers, which may be no sum at all: "p. 12-14".
    bool hasPrice() const { return m_hasPrice; }

private:
    UnansweredSum(const QString& sum, bool hasPrice) : m_sum(sum), m_hasPrice(hasPrice) { }

    QString m_sum;
    bool m_hasPrice;
};
