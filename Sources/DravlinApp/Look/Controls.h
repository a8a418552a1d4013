#pragma once

#include "Look/TextField.h"

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>
#include <QSlider>
#include <QTabWidget>

#include <functional>

// Qt's controls, each with the name that a screen reader speaks and with its title shown as it stands; one that is set
// later goes through verbatim(). Their callbacks tell what the user did, also by an assistive tool. Whoever sets a
// box or a slider blocks its signals.
namespace Controls {

QPushButton* button(const QString& title, std::function<void()> pressed);
// In the accent colour. Return takes it.
QPushButton* defaultButton(const QString& title, std::function<void()> pressed);
// Only the program makes it mixed.
QCheckBox* checkBox(const QString& title, std::function<void(bool isOn)> toggled = {});

TextField* field(const QString& name, const QString& placeholder = {});
// Its placeholder is its name.
TextField* searchField(const QString& placeholder, std::function<void()> edited);
QComboBox* choice(const QString& name, const QStringList& items, std::function<void(int index)> chosen = {});
QSlider* slider(const QString& name, int minimum, int maximum, std::function<void(int value)> moved);

struct Tab {
    QString title;
    QWidget* content;
};
// Content that is taller than the window scrolls.
QTabWidget* tabs(const QString& name, const QList<Tab>& tabs);

QWidget* keyCap(const QString& keys); // its edge shows that the row around it has the focus
QWidget* divider();
// In the accent colour.
QWidget* symbol(const QString& name, int side);
// The same on a tinted square.
QWidget* tile(const QString& symbol);
QWidget* scrolling(QWidget* content);
// Texts that a screen reader knows by a name, too.
QWidget* named(const QString& name, const QList<QWidget*>& texts);

}
