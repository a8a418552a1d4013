#pragma once

#include "Base/Error.h"

// An error with a sentence of its own, where its case alone can't tell people enough.
template <typename Enumeration>
class ErrorWithReason : public Error<Enumeration> {
public:
    // Without a sentence it is as any other.
    ErrorWithReason(Enumeration errorKind, std::initializer_list<ErrorDetail> errorDetails, const QString& reason)
        : Error<Enumeration>(errorKind, errorDetails)
    {
        if (!reason.isEmpty())
            this->setSentence(reason);
    }
};

// What failed and, if the error has a sentence, why.
inline QString withReason(const QString& failure, const std::exception& error)
{
    return (failure + u' ' + errorSentence(error, {})).trimmed();
}
// For windows, which have a line of its own for the reason.
inline QString withReasonBelow(const QString& failure, const std::exception& error)
{
    return (failure + u'\n' + errorSentence(error, {})).trimmed();
}
