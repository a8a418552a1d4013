#pragma once

#include "Base/Error.h"

enum class AIAdvancedContextPolicyError { emptyInput, inputTooLarge, invalidTargetLanguage, questionTooLarge };

// The prompts that wrap a text of the user's before it goes to a model. Sizes are UTF-8 bytes, without the blanks
// around a text. Both throw AIAdvancedContextPolicyError.
namespace AIAdvancedContextPolicy {

inline constexpr qsizetype maximumTranslationInputBytes = 49'152;
inline constexpr qsizetype maximumTargetLanguageBytes = 128;
inline constexpr qsizetype maximumScreenOCRBytes = 65'536;
inline constexpr qsizetype maximumScreenQuestionBytes = 16'384;
inline constexpr qsizetype maximumMetadataBytes = 1024; // a longer name or title is cut

QString translationPrompt(const QString& text, const QString& targetLanguage);
// Without a question it asks for a summary.
QString screenContextPrompt(const QString& ocrText, const QString& question,
    const std::optional<QString>& applicationName, const std::optional<QString>& windowTitle);

}
