#pragma once

#include <QPointer>

#include <functional>

class QWidget;

// The form for a single question. Whoever opens it sends the question.
namespace AIAskController {

struct Answers {
    std::function<void(const QString& question)> asked; // never a blank one
    std::function<void(const QString& typed)> left;
};
QPointer<QWidget> prompt(QWidget* owner, const QString& initialValue, const Answers& answers);

}
