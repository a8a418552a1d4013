#pragma once

#include "Look/Label.h"
#include "Look/Page.h"
#include "Look/Table.h"
#include "Support/Testing.h"

#include <QApplication>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>

// A tool window as the user sees it. What isn't there throws, which fails the test.
class OpenPage {
public:
    explicit OpenPage(Page& page) : m_page(&page) { }
    explicit OpenPage(const QString& title)
    {
        for (QWidget* const window : QApplication::topLevelWidgets()) {
            if (auto* const page = qobject_cast<Page*>(window); page && page->windowTitle() == title)
                m_page = page;
        }
        if (!m_page)
            throw std::runtime_error("No page is titled " + title.toStdString());
    }

    Page& page() const { return *m_page; }

    // By its title, or by the name that a screen reader speaks.
    template <typename Control>
    Control& control(const QString& name) const
    {
        for (Control* const found : m_page->findChildren<Control*>()) {
            if (found->accessibleName() == name || found->property("text") == verbatim(name))
                return *found;
        }
        throw std::runtime_error("The page has nothing named " + name.toStdString());
    }
    QPushButton& button(const QString& title) const { return control<QPushButton>(title); }
    QLineEdit& search() const { return *m_page->findChild<QLineEdit*>(); }
    Table& table() const { return *m_page->findChild<Table*>(); }

    QStringList column(int index) const
    {
        QStringList cells;
        for (int row = 0; row < table().model()->rowCount(); ++row)
            cells.append(table().model()->index(row, index).data().toString());
        return cells;
    }

    QString status() const
    {
        const QList<QWidget*> widgets = m_page->findChildren<QWidget*>();
        const auto isStatus = [](QWidget* widget) { return dynamic_cast<StatusLine*>(widget) != nullptr; };
        return static_cast<StatusLine*>(*std::ranges::find_if(widgets, isStatus))->text();
    }

    // Waits until that is the status.
    testing::AssertionResult says(const QString& text) const
    {
        if (QTest::qWaitFor([&] { return status() == text; }, 30'000))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it says: " << status().toStdString();
    }

private:
    Page* m_page = nullptr;
};
