#pragma once

#include "Providers/AIProviderRequest.h"
#include "Requests/AIExecutionError.h"

// How long a conversation may grow.
namespace AIConversationPolicy {

inline constexpr qsizetype maximumVisibleMessages = 48;
inline constexpr qsizetype maximumChatContextBytes = 98'304; // in UTF-8, blanks included

inline bool hasRoomFor(const QList<AIChatMessage>& messages)
{
    qsizetype bytes = 0;
    for (const AIChatMessage& message : messages)
        bytes += message.content.toUtf8().size();
    return !messages.isEmpty() && messages.size() <= maximumVisibleMessages && bytes <= maximumChatContextBytes;
}

inline void validateChatContext(const QList<AIChatMessage>& messages)
{
    require(hasRoomFor(messages), AIExecutionError::conversationTooLarge);
}

}
