#pragma once

#include "Base/Enumeration.h"
#include "Base/Numbers.h"

#include <QByteArray>

#include <concepts>
#include <exception>
#include <initializer_list>
#include <utility>
#include <variant>
#include <vector>

// One value that an error carries, with a label where the case declares one.
struct ErrorDetail {
    QLatin1StringView label;
    std::variant<qint64, double, QString> value;

    ErrorDetail(WholeNumber auto number) : value(qint64(number)) { }
    ErrorDetail(std::same_as<double> auto number) : value(number) { }
    ErrorDetail(const QString& text) : value(text) { }
    ErrorDetail(QLatin1StringView name, ErrorDetail unnamed) : label(name), value(std::move(unnamed.value)) { }

    bool operator==(const ErrorDetail&) const = default;
};

// What all errors have in common: enough to log one, or to show it where a user's action ends.
class AnyError : public std::exception {
public:
    // "httpStatus(404)"
    const QString& name() const { return m_name; }
    // The fixed sentence for people, or nothing where the caller words its own.
    const std::optional<QString>& sentence() const { return m_sentence; }
    // The sentence, else the name.
    const char* what() const noexcept override { return m_what.constData(); }

protected:
    AnyError(QLatin1StringView caseName, const std::vector<ErrorDetail>& details);
    void setSentence(const QString& sentence);

private:
    QString m_name;
    std::optional<QString> m_sentence;
    QByteArray m_what;
};

// As the command line prints it: the name of one of ours, even if it has a sentence, and what any other says of itself.
QString errorName(const std::exception& error);
// As people read it: its sentence, or that of the caller where it has none.
QString errorSentence(const std::exception& error, const QString& otherwise);

// An error of one enumeration: its case and what the case carries.
//
//     enum class StoreError { corruptDocument, unsupportedFormatVersion };
//     throw Error(StoreError::unsupportedFormatVersion, {found});
//     ...
//     catch (const Error<StoreError>& error) { if (error.kind == StoreError::corruptDocument) ...
//
// An enumeration whose errors have sentences declares `QString describe(const Error<StoreError>&)` right behind itself.
template <typename Enumeration>
class Error : public AnyError {
public:
    Error(Enumeration errorKind, std::initializer_list<ErrorDetail> errorDetails = {})
        : AnyError(caseNames<Enumeration>.at(std::size_t(errorKind)), errorDetails), kind(errorKind),
          details(errorDetails)
    {
        if constexpr (requires(const Error& error) { describe(error); })
            setSentence(describe(*this));
    }

    bool operator==(const Error& other) const { return kind == other.kind && details == other.details; }

    Enumeration kind;
    std::vector<ErrorDetail> details;
};

// A check in one line. The details are worked out even where it holds.
template <typename Enumeration>
void require(bool holds, Enumeration otherwise, std::initializer_list<ErrorDetail> details = {})
{
    if (!holds)
        throw Error(otherwise, details);
}
