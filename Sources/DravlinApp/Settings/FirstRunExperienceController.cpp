#include "Settings/FirstRunExperienceController.h"

#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/Style/Palette.h"
#include "Settings/LauncherKeyRow.h"

#include <QBoxLayout>
#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

struct Feature {
    QStringView symbol, title, explanation;
};

constexpr Feature features[] = {
    {u"doc.on.clipboard", u"Local clipboard history",
        u"Clipboard history, OCR, Notes, Quicklinks, and Snippets stay on this computer."},
    {u"lock.shield", u"Permissions stay explicit",
        u"Dravlin does not ask for protected access from this welcome screen. Optional features request access only "
        "after you choose the feature action that needs it."},
    {u"puzzlepiece.extension", u"Verified extensions",
        u"Extensions run through the isolated, bounded extension system. Gallery listings never grant publisher trust "
        "automatically."},
};

QWidget* brandHeader()
{
    constexpr int side = 64, plate = 56; // the icon has an empty edge, which would set it off from the texts
    auto* const header = new QWidget;
    auto* const row = new QHBoxLayout(header);
    row->setContentsMargins(0, 0, 0, 8);
    row->setSpacing(16);
    auto* const picture = new QLabel;
    picture->setPixmap(QGuiApplication::windowIcon().pixmap(side));
    picture->setAlignment(Qt::AlignCenter);
    picture->setFixedSize(plate, plate);
    row->addWidget(picture);
    auto* const name = new Label(Label::Kind::heading, u"Dravlin"_s);
    name->setFont(fontOfSize(38, QFont::DemiBold));
    row->addWidget(name, 1);
    return header;
}

// It takes the room that the texts around it leave, and scrolls where that is too little.
QWidget* featureList(ItemRow* launcherKey)
{
    auto* const list = new QWidget;
    auto* const column = new QVBoxLayout(list);
    column->setContentsMargins(0, 8, 0, 0);
    column->setSpacing(18);
    column->addWidget(launcherKey);
    for (const Feature& feature : features) {
        column->addWidget(new ItemRow({.symbol = feature.symbol.toString(),
            .title = feature.title.toString(),
            .explanation = feature.explanation.toString()}));
    }
    column->addStretch();
    QWidget* const scrolling = Controls::scrolling(list);
    scrolling->setAccessibleName(u"Features"_s);
    return scrolling;
}

}

FirstRunExperienceController::FirstRunExperienceController(const FirstRunExperienceStore& store,
    const std::function<void()>& openLauncher, const std::function<void()>& reviewPermissions)
    : Page({.title = u"Welcome to Dravlin"_s, .size = {720, 560}}),
      m_startButton(Controls::defaultButton(u"Start Using Dravlin"_s, [this] { close(); }))
{
    add(brandHeader());
    auto* const introduction = add(new Label(Label::Kind::quiet,
        u"Launch, search, paste. A local-first command center for launching, searching, clipboard history, workflows, "
        "optional AI, and verified extensions."_s));
    introduction->setFont(fontOfSize(15));
    auto* const launcherKey = new LauncherKeyRow({.symbol = u"command"_s,
        .title = u"Open instantly"_s,
        .explanation = u"Press Alt+Space from anywhere to open the Launcher."_s});
    // A screen reader begins with this button, and stops there.
    connect(launcherKey, &LauncherKeyRow::explained, m_startButton, &QWidget::setAccessibleDescription);
    add(featureList(launcherKey));
    auto* const privacy = new Label(Label::Kind::small,
        u"No account, analytics, advertising, or automatic cloud sync is required. Network actions such as update "
        "checks, the Extension Gallery, or remote AI providers remain explicit choices."_s);
    add(Controls::named(u"Privacy summary"_s, {privacy}));

    const auto leaveFor = [this](const std::function<void()>& next) {
        return [this, next] {
            close();
            next();
        };
    };
    QPushButton* const launcherButton = Controls::button(u"Open Launcher"_s, leaveFor(openLauncher));
    launcherButton->setAccessibleName(u"Open Dravlin Launcher"_s);
    QPushButton* const reviewButton = Controls::button(u"Review Privacy & Permissions…"_s, leaveFor(reviewPermissions));
    reviewButton->setAccessibleName(u"Review Privacy and Permissions"_s);
    addRow({launcherButton, reviewButton}, {m_startButton});

    connect(this, &Page::closed, this, [store] {
        try {
            if (store.shouldPresent())
                store.markCompleted();
        } catch (const AnyError& error) {
            qWarning("The welcome will come again: %s", error.what());
        }
    });
}
