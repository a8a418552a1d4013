#include "Panel/ScopeBar.h"

#include "Commands/LauncherQueryRouter.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Look/SpokenLabel.h"
#include "Look/Style/Painting.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Symbols.h"
#include "Panel/LauncherScopes.h"
#include "Panel/ScrollingStrip.h"

#include <QAbstractButton>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

class ScopeButton : public QAbstractButton {
public:
    ScopeButton(const QString& title, const QString& symbol, const QString& help) : m_symbol(symbol)
    {
        setText(title);
        setToolTip(help);
        setAccessibleName(title.isEmpty() ? toolTip() : title);
        setFont(fontOfSize(12));
        setFocusPolicy(Qt::TabFocus); // a click leaves the keyboard in the search field
    }

    QSize sizeHint() const override
    {
        const int textWidth = text().isEmpty() ? 0 : symbolGap + fontMetrics().horizontalAdvance(text()) + 2;
        return {padding + symbolSide + textWidth + padding, height};
    }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            click();
        else
            QAbstractButton::keyPressEvent(event);
    }

    void paintEvent(QPaintEvent*) override
    {
        const bool isStrong = underMouse() || hasFocus();
        const QPalette& colors = palette();
        const QColor color = colors.color(isStrong ? ColorRole::text : ColorRole::secondText);
        QPainter painter(this);
        Painting::plate(painter, rect(), Painting::controlRadius,
            colors.color(isDown() ? ColorRole::line : ColorRole::control),
            colors.color(hasFocus() ? ColorRole::accent : ColorRole::edge));
        painter.drawPixmap(padding, (QWidget::height() - symbolSide) / 2,
            Symbols::pixmap(m_symbol, symbolSide, color, devicePixelRatioF()));
        painter.setPen(color);
        painter.drawText(rect().adjusted(padding + symbolSide + symbolGap, 0, 0, 0), Qt::AlignVCenter, text());
    }

private:
    static constexpr int height = 25;
    static constexpr int padding = 8;
    static constexpr int symbolSide = 16;
    static constexpr int symbolGap = 5;

    const QString m_symbol;
};

QHBoxLayout* rowOfButtons(QWidget* holder, int leftMargin)
{
    auto* const layout = new QHBoxLayout(holder);
    layout->setContentsMargins(leftMargin, 0, 19, 0);
    layout->setSpacing(8);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    return layout;
}

}

ScopeBar::ScopeBar(UnifiedLauncherModel& model)
{
    auto* const scopes = new QWidget;
    auto* const fileButtons = new QWidget; // beside what scrolls, or nobody would see them come
    auto* layout = rowOfButtons(scopes, 19);
    const auto add = [&](const QString& title, const QString& symbol, const QString& help, auto whenClicked) {
        auto* button = new ScopeButton(title, symbol, help);
        connect(button, &QAbstractButton::clicked, this, whenClicked);
        layout->addWidget(button);
        return button;
    };
    const auto running = [this](const QString& command) {
        return [this, command] { Q_EMIT commandRequested({command}); };
    };

    for (const LauncherScope& scope : launcherScopes) {
        const QString title = scope.title.toString();
        add(title, scope.symbol.toString(), u"%1 (%2)"_s.arg(title, QKeySequence(scope.keys).toString()),
            [&model, prefix = scope.prefix.toString()] { model.setScopePrefix(prefix); });
    }
    add(u"Emoji"_s, u"face.smiling"_s, u"Emoji & Symbols (Ctrl+E)."_s, running(u"launcher.emoji-picker"_s));

    layout = rowOfButtons(fileButtons, 4);
    add(u"Add Location"_s, u"folder.badge.plus"_s,
        u"Add a folder or mounted volume for local Files search (Ctrl+Alt+F)"_s,
        running(u"launcher.add-search-folder"_s));
    add(u"Locations"_s, u"folder.badge.gearshape"_s, u"Manage file search locations in Settings"_s,
        running(u"launcher.manage-search-locations"_s));
    add({}, u"arrow.clockwise"_s, u"Refresh file index"_s, running(u"launcher.refresh-file-index"_s));

    auto* const bar = new QHBoxLayout(this);
    bar->setContentsMargins(1, 0, 1, 0); // the panel's edge
    bar->setSpacing(0);
    bar->addWidget(new ScrollingStrip(scopes), 1);
    bar->addWidget(fileButtons);

    // Where the same row stays selected, a screen reader would have nothing to say. Others see it in the search field.
    auto* const chosen = new SpokenLabel(Label::Kind::small);
    chosen->setParent(this);
    chosen->setFixedSize(0, 0);
    connect(&model, &UnifiedLauncherModel::queryChanged, this, [this, &model, chosen] {
        const auto* const scope = std::ranges::find_if(
            launcherScopes, [&](const LauncherScope& each) { return each.prefix.toString() == model.query(); });
        chosen->say({}); // it may be the same as the last time
        if (isVisible() && scope != std::end(launcherScopes))
            chosen->say(scope->title.toString());
    });

    const auto showFileButtons = [&model, fileButtons] {
        fileButtons->setVisible(model.scope() == LauncherQueryScope::files);
    };
    showFileButtons();
    connect(&model, &UnifiedLauncherModel::stateChanged, this, showFileButtons);
}
