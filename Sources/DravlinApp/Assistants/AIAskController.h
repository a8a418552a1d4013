#pragma once

#include "Requests/AIProviderRequest.h"

#include <QPointer>

#include <functional>

class QWidget;

// The two windows of a single question. Whoever opens them sends it.
namespace AIAskController {

// Hands on the question, unless it is blank or the user cancels. One that is given needs no form, and then none is
// returned.
QPointer<QWidget> prompt(
    QWidget* owner, const std::optional<QString>& initialValue, const std::function<void(const QString&)>& asked);

// It belongs to no other window, and so goes with none: the user has waited for it. So `closed` has to give the
// keyboard back to the window that it covered.
void showResponse(
    const AIProviderResponse& response, const std::function<void()>& copy, const std::function<void()>& closed);

}
