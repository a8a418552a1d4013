#include "Look/Style/Style.h"

#include "Desktop/DesktopAppearance.h"
#include "Look/Style/Painting.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Symbols.h"
#include "Workspace/WorkspacePreferences.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QIconEngine>
#include <QLabel>
#include <QPainter>
#include <QProxyStyle>
#include <QScrollArea>
#include <QScrollBar>
#include <QToolTip>

using namespace Qt::StringLiterals;
using Painting::controlHeight;
using Painting::markWidth;
using Painting::textInset;

namespace {

constexpr std::pair<QStyle::PixelMetric, int> metrics[] = {
    {QStyle::PM_ButtonShiftHorizontal, 0},
    {QStyle::PM_ButtonShiftVertical, 0},
    {QStyle::PM_CheckBoxLabelSpacing, 8},
    {QStyle::PM_IndicatorHeight, 16},
    {QStyle::PM_IndicatorWidth, 16},
    {QStyle::PM_MenuHMargin, 5},
    {QStyle::PM_MenuVMargin, 5},
    {QStyle::PM_ScrollBarExtent, 8},
    {QStyle::PM_ScrollBarSliderMin, 32},
    {QStyle::PM_SliderLength, 16},
    {QStyle::PM_SliderThickness, 20},
    {QStyle::PM_TabBarBaseOverlap, 0},
    {QStyle::PM_TabBarTabOverlap, 0},
    {QStyle::PM_ToolTipLabelFrameWidth, 5},
};

constexpr std::pair<QStyle::StyleHint, int> hints[] = {
    {QStyle::SH_Button_FocusPolicy, Qt::TabFocus}, // a click leaves the keyboard in the field
    {QStyle::SH_DialogButtonBox_ButtonsHaveIcons, false},
    {QStyle::SH_EtchDisabledText, false},
    {QStyle::SH_TabBar_Alignment, Qt::AlignCenter},
    {QStyle::SH_TabBar_PreferNoArrows, true},
    {QStyle::SH_UnderlineShortcut, false},
};

// The buttons and entries of a file dialog.
constexpr std::pair<QStyle::StandardPixmap, QLatin1StringView> symbols[] = {
    {QStyle::SP_ArrowBack, "chevron.left"_L1},
    {QStyle::SP_ArrowForward, "chevron.right"_L1},
    {QStyle::SP_DirIcon, "folder"_L1},
    {QStyle::SP_FileIcon, "doc.text"_L1},
    {QStyle::SP_FileDialogToParent, "chevron.up"_L1},
    {QStyle::SP_FileDialogNewFolder, "folder.badge.plus"_L1},
    {QStyle::SP_FileDialogListView, "square.grid.2x2"_L1},
    {QStyle::SP_FileDialogDetailedView, "list.bullet"_L1},
};

// Room for the round corners around the square viewport of a well.
constexpr int wellFrameWidth = 5;
constexpr int checkBoxRing = 3;

template <typename Key, typename Value, std::size_t count>
std::optional<Value> lookUp(const std::pair<Key, Value> (&table)[count], Key key)
{
    const auto entry = std::ranges::find(table, key, &std::pair<Key, Value>::first);
    return entry == std::end(table) ? std::nullopt : std::optional(entry->second);
}

bool hasFrame(const QStyleOption* option)
{
    const auto* const frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
    return frame && frame->lineWidth > 0;
}

// Takes its colour when it is drawn, and so follows the theme.
class SymbolIcon : public QIconEngine {
public:
    explicit SymbolIcon(const QString& name) : m_name(name) { }

    QIconEngine* clone() const override { return new SymbolIcon(m_name); }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override
    {
        const auto group = mode == QIcon::Disabled ? QPalette::Disabled : QPalette::Active;
        return Symbols::pixmap(m_name, size.width(), QApplication::palette().color(group, ColorRole::text), 1);
    }

    void paint(QPainter* painter, const QRect& place, QIcon::Mode mode, QIcon::State state) override
    {
        painter->drawPixmap(place, pixmap(place.size(), mode, state));
    }

private:
    const QString m_name;
};

// An area without an edge shows the focus in its scroll bar.
QStyleOptionSlider withFocusOfArea(QStyleOptionSlider option, const QWidget* bar)
{
    const auto* const area = qobject_cast<const QScrollArea*>(QApplication::focusWidget());
    option.state.setFlag(QStyle::State_HasFocus, area && area->verticalScrollBar() == bar);
    return option;
}

// Of a text without a symbol.
int cellIndent(const QStyleOption* option)
{
    const auto* const cell = qstyleoption_cast<const QStyleOptionViewItem*>(option);
    return cell && cell->icon.isNull() ? Painting::cellInset - 3 : 0; // the cell adds three of its own
}

// Draws from the palette, so a new palette is all that a change of theme takes. A style sheet would have to be
// written and parsed anew, and slows the making of every widget.
class Style : public QProxyStyle {
public:
    Style() : QProxyStyle(u"Fusion"_s) { }

    using QProxyStyle::polish;
    void polish(QWidget* widget) override
    {
        QProxyStyle::polish(widget);
        // A tooltip is a label too.
        if (auto* const label = qobject_cast<QLabel*>(widget); label && label->textFormat() == Qt::AutoText)
            label->setTextFormat(Qt::PlainText);
        if (qobject_cast<QScrollBar*>(widget))
            widget->setAttribute(Qt::WA_OpaquePaintEvent, false); // it has no track of its own
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        if (metric == PM_DefaultFrameWidth && qobject_cast<const QAbstractScrollArea*>(widget))
            return wellFrameWidth;
        const auto ours = lookUp(metrics, metric);
        return ours ? *ours : QProxyStyle::pixelMetric(metric, option, widget);
    }

    int styleHint(
        StyleHint hint, const QStyleOption* option, const QWidget* widget, QStyleHintReturn* answer) const override
    {
        const auto ours = lookUp(hints, hint);
        return ours ? *ours : QProxyStyle::styleHint(hint, option, widget, answer);
    }

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override
    {
        const auto ours = lookUp(symbols, icon);
        return ours ? QIcon(new SymbolIcon(*ours)) : QProxyStyle::standardIcon(icon, option, widget);
    }

    QSize sizeFromContents(
        ContentsType type, const QStyleOption* option, const QSize& contents, const QWidget* widget) const override
    {
        const auto padded = [&](int room, int height) { return QSize(contents.width() + room, height); };
        switch (type) {
        case CT_PushButton:
            return padded(26, controlHeight);
        case CT_ComboBox:
            return padded(2 * textInset + markWidth, controlHeight);
        case CT_LineEdit:
            return hasFrame(option) ? padded(2 * textInset, controlHeight) : contents;
        case CT_CheckBox:
            return padded(16 + 8 + 2 * checkBoxRing, std::max(contents.height(), 16) + 2 * checkBoxRing);
        case CT_TabBarTab:
            return padded(-4, controlHeight + 4);
        case CT_ItemViewItem:
            return (QProxyStyle::sizeFromContents(type, option, contents, widget) + QSize(cellIndent(option), 0))
                .expandedTo({0, 24});
        case CT_HeaderSection:
            return {QProxyStyle::sizeFromContents(type, option, contents, widget).width(), controlHeight + 2};
        case CT_MenuItem:
            if (const auto* const item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
                const bool isSeparator = item->menuItemType == QStyleOptionMenuItem::Separator;
                return padded(2 * textInset + markWidth, isSeparator ? 9 : 26).expandedTo({130, 0});
            }
            [[fallthrough]];
        default:
            return QProxyStyle::sizeFromContents(type, option, contents, widget);
        }
    }

    QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override
    {
        if (element == SE_LineEditContents && hasFrame(option))
            return option->rect.adjusted(textInset - 2, 1, 2 - textInset, -1); // the field adds two of its own
        if (element == SE_CheckBoxFocusRect)
            return subElementRect(SE_CheckBoxContents, option, widget).adjusted(-checkBoxRing - 1, 0, 0, 0);
        if (element == SE_TabBarTabText)
            return option->rect.adjusted(4, 0, -4, 0); // narrow tabs lose the space around their titles first
        const QRect usual = QProxyStyle::subElementRect(element, option, widget);
        return element == SE_ItemViewItemText ? usual.adjusted(cellIndent(option), 0, 0, 0) : usual;
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
        const QWidget* widget) const override
    {
        if (control == CC_ComboBox && part == SC_ComboBoxEditField)
            return option->rect.adjusted(textInset - 1, 1, -markWidth - 3, -1);
        if (const auto* const bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
            bar && control == CC_ScrollBar)
            return scrollBarPart(*bar, part, widget);
        return QProxyStyle::subControlRect(control, option, part, widget);
    }

    void drawPrimitive(
        PrimitiveElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget) const override
    {
        const auto* const cell = qstyleoption_cast<const QStyleOptionViewItem*>(option);
        switch (element) {
        case PE_PanelButtonCommand:
        case PE_PanelButtonTool:
            return Painting::button(*painter, *option);
        case PE_PanelLineEdit:
            if (hasFrame(option))
                Painting::field(*painter, *option, Painting::controlRadius);
            else if (widget && widget->parent() && qobject_cast<QAbstractItemView*>(widget->parent()->parent()))
                painter->fillRect(option->rect, option->palette.base()); // covers the name that is being changed
            return;
        case PE_Frame:
            if (widget && widget->isWindow())
                return Painting::popup(*painter, *option); // the list of a choice
            return Painting::field(*painter, *option, Painting::wellRadius);
        case PE_PanelMenu:
        case PE_PanelTipLabel:
            return Painting::popup(*painter, *option);
        case PE_IndicatorCheckBox:
            return Painting::checkBox(*painter, *option);
        case PE_FrameFocusRect:
            // Around the title of a check box. The other controls show the focus in their edge.
            if (widget && widget->inherits("QCheckBox"))
                Painting::plate(*painter, option->rect, 4, {}, option->palette.color(ColorRole::accent));
            return;
        case PE_PanelItemViewRow:
            if (cell && cell->features.testFlag(QStyleOptionViewItem::Alternate))
                Painting::rowBand(*painter, *cell, ColorRole::stripe);
            return;
        case PE_PanelItemViewItem:
            if (cell && cell->state.testFlag(State_Selected))
                Painting::rowBand(*painter, *cell, ColorRole::selection);
            return;
        case PE_FrameMenu:
        case PE_FrameTabBarBase:
        case PE_FrameTabWidget:
        case PE_PanelScrollAreaCorner:
            return;
        default:
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
    }

    void drawControl(
        ControlElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget) const override
    {
        switch (element) {
        case CE_PushButtonLabel:
            return drawRecolored<QStyleOptionButton>(element, option, painter, widget, QPalette::ButtonText,
                Painting::isAccented(*option) ? ColorRole::onAccent : ColorRole::text);
        case CE_ItemViewItem:
            return drawRecolored<QStyleOptionViewItem>(
                element, option, painter, widget, QPalette::HighlightedText, ColorRole::text);
        case CE_Header:
        case CE_HeaderEmptyArea:
            return Painting::header(*painter, *option);
        case CE_TabBarTab:
            if (const auto* const tab = qstyleoption_cast<const QStyleOptionTab*>(option))
                Painting::tab(*painter, *tab);
            return;
        case CE_MenuItem:
            if (const auto* const item = qstyleoption_cast<const QStyleOptionMenuItem*>(option))
                Painting::menuItem(*painter, *item);
            return;
        case CE_MenuEmptyArea:
        case CE_Splitter:
            return;
        default:
            return QProxyStyle::drawControl(element, option, painter, widget);
        }
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
        const QWidget* widget) const override
    {
        const auto* const range = qstyleoption_cast<const QStyleOptionSlider*>(option);
        if (control == CC_ComboBox)
            Painting::choice(*painter, *option);
        else if (control == CC_ScrollBar && range)
            Painting::scrollBar(
                *painter, withFocusOfArea(*range, widget), scrollBarPart(*range, SC_ScrollBarSlider, widget));
        else if (control == CC_Slider && range && range->orientation == Qt::Horizontal)
            Painting::slider(*painter, *range, subControlRect(control, range, SC_SliderHandle, widget));
        else
            QProxyStyle::drawComplexControl(control, option, painter, widget);
    }

private:
    template <typename Option>
    void drawRecolored(ControlElement element, const QStyleOption* option, QPainter* painter, const QWidget* widget,
        QPalette::ColorRole role, QPalette::ColorRole replacement) const
    {
        if (const auto* const given = qstyleoption_cast<const Option*>(option)) {
            Option recolored = *given;
            recolored.palette.setColor(role, given->palette.color(replacement));
            QProxyStyle::drawControl(element, &recolored, painter, widget);
        }
    }

    // Ours have no arrows.
    QRect scrollBarPart(const QStyleOptionSlider& bar, SubControl part, const QWidget* widget) const
    {
        const bool isUpright = bar.orientation == Qt::Vertical;
        const int length = isUpright ? bar.rect.height() : bar.rect.width();
        const qint64 whole = std::max<qint64>(1, qint64(bar.maximum) - bar.minimum + bar.pageStep);
        const int handle = std::min(length,
            std::max(int(qint64(length) * bar.pageStep / whole), pixelMetric(PM_ScrollBarSliderMin, &bar, widget)));
        const int start =
            sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition, length - handle, bar.upsideDown);
        const auto span = [&](int from, int to) {
            return isUpright ? QRect(0, from, bar.rect.width(), to - from)
                             : visualRect(bar.direction, bar.rect, {from, 0, to - from, bar.rect.height()});
        };
        switch (part) {
        case SC_ScrollBarGroove:
            return span(0, length);
        case SC_ScrollBarSubPage:
            return span(0, start);
        case SC_ScrollBarSlider:
            return span(start, start + handle);
        case SC_ScrollBarAddPage:
            return span(start + handle, length);
        default:
            return {};
        }
    }
};

}

void dress(QApplication& application)
{
    followAppearance({});
    application.setStyle(new Style);

    const DesktopAppearance::Habits habits = DesktopAppearance::habits();
    if (habits.doubleClickTime > 0)
        QApplication::setDoubleClickInterval(habits.doubleClickTime);
    if (habits.cursorBlinkTime >= 0)
        QApplication::setCursorFlashTime(habits.cursorBlinkTime);

    QFont font = fontOfSize(13);
    font.setFamilies({u"Inter"_s, habits.font.isEmpty() ? application.font().family() : habits.font});
    font.setPointSizeF(QFontInfo(font).pointSizeF()); // the same, but in pixels the letters in SVG icons would be lost
    application.setFont(font);
    application.setFont(fontOfSize(12, QFont::Medium), "QPushButton");
    application.setFont(fontOfSize(12, QFont::Medium), "QTabBar");
    application.setFont(fontOfSize(11, QFont::Medium), "QHeaderView");
    QToolTip::setFont(fontOfSize(12));

    if (!habits.iconTheme.isEmpty())
        QIcon::setThemeName(habits.iconTheme);
    QIcon::setFallbackThemeName(u"breeze"_s); // a bare window manager names none
    // Reading the icon theme's index would take a fifth of the start.
    application.setWindowIcon(QIcon(u":/com.quenzel.dravlin.svg"_s));
}
