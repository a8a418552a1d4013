#pragma once

#include "Look/Form.h"
#include "Providers/AIProviderConfiguration.h"

// The form of one provider, remote or local. It checks what was entered and stores nothing. A key is only ever typed
// into it: of a stored one it knows no more than that it is there.
namespace AIProviderForm {

struct Entry {
    AIProviderConfiguration configuration;
    std::optional<QString> credential; // nothing keeps the stored one
    bool makeDefault = false;
};

// The form stays until the reply accepts.
struct Actions {
    std::function<void(const Entry&, const Form::Reply&)> save;
    std::function<void(const Form::Reply&)> remove; // the user has confirmed it; a new provider has none
    std::function<void()> cancelled;
};

inline const QString refusalTitle = QStringLiteral("Cannot Save AI Provider");

// With an identifier of its own and nothing else.
AIProviderStatus newProvider(const AIProviderDriverID& driver);
Form* open(QWidget* owner, const AIProviderStatus& provider, const Actions& actions);

}
