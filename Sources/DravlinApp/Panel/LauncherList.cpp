#include "Panel/LauncherList.h"

#include "Launcher/UnifiedLauncherModel.h"
#include "Look/Label.h"
#include "Look/Repeats.h"
#include "Look/Spinner.h"
#include "Panel/LauncherKeys.h"
#include "Rows/LauncherRows.h"

#include <QAccessible>
#include <QApplication>
#include <QContextMenuEvent>
#include <QMenu>
#include <QScrollBar>

using namespace Qt::StringLiterals;

class LauncherList::Rows : public QAbstractListModel {
public:
    explicit Rows(UnifiedLauncherModel& model) : m_model(model) { }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_ids.size()); }

    QVariant data(const QModelIndex& index, int role) const override
    {
        if (!index.isValid()
            || (role != Qt::DisplayRole && role != Qt::AccessibleTextRole && role != Qt::AccessibleDescriptionRole))
            return {};
        if (index.row() >= m_model.results().size()) {
            return role == Qt::AccessibleDescriptionRole
                ? u"Loads older clipboard entries and additional search results"_s
                : u"Load More"_s;
        }
        const UnifiedLauncherResult& result = m_model.results().at(index.row());
        const LauncherRow row = launcherRow(result, launcherMarks(result, m_model.services()), currentDate());
        if (role == Qt::DisplayRole)
            return row.title;
        if (role == Qt::AccessibleDescriptionRole)
            return row.hint;
        QStringList texts = {row.title};
        for (const LauncherBadge& badge : row.badges)
            texts.append(badge.text);
        texts.append({row.subtitle, row.kind});
        texts.removeAll(QString());
        return texts.join(u", "_s);
    }

    // Return runs the one that has the keyboard. Screen readers would call each of them "not selected".
    Qt::ItemFlags flags(const QModelIndex& index) const override
    {
        return QAbstractListModel::flags(index) & ~Qt::ItemIsSelectable;
    }

    // The rows up to the first new one stay the same to screen readers, which take a moment to ask what they hold.
    void follow()
    {
        QStringList ids;
        for (const UnifiedLauncherResult& result : m_model.results())
            ids.append(result.id());
        if (m_model.canLoadMore())
            ids.append(QString());
        const auto firstNew = std::ranges::mismatch(ids, m_ids).in1;
        const int same = int(firstNew - ids.begin());
        if (same < m_ids.size()) {
            beginRemoveRows({}, same, int(m_ids.size()) - 1);
            m_ids.resize(same);
            endRemoveRows();
        }
        if (same < ids.size()) {
            beginInsertRows({}, same, int(ids.size()) - 1);
            m_ids = ids;
            endInsertRows();
        }
        if (same > 0)
            Q_EMIT dataChanged(index(0), index(same - 1));
    }

private:
    UnifiedLauncherModel& m_model;
    QStringList m_ids; // of the rows that are shown; the one that loads more has none
};

LauncherList::LauncherList(UnifiedLauncherModel& model)
    : m_model(model), m_rows(std::make_unique<Rows>(model)), m_pictures(model.services().storage),
      m_delegate(model, m_pictures)
{
    setModel(m_rows.get());
    setItemDelegate(&m_delegate);
    setAccessibleName(u"Results"_s);
    setFocusPolicy(Qt::NoFocus);
    setFrameShape(QFrame::NoFrame);
    viewport()->setAutoFillBackground(false);
    setSelectionMode(NoSelection);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn); // unseen in a short list; the rows keep their width
    setAutoScroll(false); // it would jump to the selected row
    setResizeMode(Adjust);
    setViewportMargins(10, 8, 2, 0);

    m_scrolling.setDuration(120);
    m_scrolling.setEasingCurve(QEasingCurve::OutQuad);
    connect(&m_scrolling, &QVariantAnimation::valueChanged, this,
        [this](const QVariant& value) { verticalScrollBar()->setValue(value.toInt()); });
    connect(&m_progressFrames, &QTimer::timeout, this, &LauncherList::turnSpinners);

    connect(this, &QListView::clicked, this, &LauncherList::run);
    connect(&model, &UnifiedLauncherModel::resultsChanged, this, &LauncherList::showResults);
    connect(&model, &UnifiedLauncherModel::selectionChanged, this, &LauncherList::showSelection);
    connect(&model, &UnifiedLauncherModel::stateChanged, this, &LauncherList::showProgress);
    connect(&model, &UnifiedLauncherModel::preferencesChanged, this, &QListView::doItemsLayout); // density, badges
    connect(&m_pictures, &LauncherPictures::changed, viewport(), qOverload<>(&QWidget::update));
}

LauncherList::~LauncherList() = default;

void LauncherList::showResults()
{
    m_rows->follow();
    // Where other rows have come above it, the view has lost it, and screen readers would name another one.
    selectionModel()->setCurrentIndex(selectedIndex(), QItemSelectionModel::NoUpdate);
    const bool isOtherText = std::exchange(m_query, m_model.query()) != m_model.query();
    if (selectedIndex().row() != m_selectedRow) // a mark or a setting has moved it, maybe out of sight
        showSelection();
    else if (isOtherText) // the wheel has, in the rows of the text before
        scrollToSelection();
}

void LauncherList::paintEvent(QPaintEvent* event)
{
    m_isPainting = true;
    QListView::paintEvent(event);
    m_isPainting = false;
    loadPictures();
}

QRect LauncherList::visualRect(const QModelIndex& index) const
{
    const QRect row = QListView::visualRect(index);
    return m_isPainting ? row : row.adjusted(0, 0, -row.width() / 2, 0);
}

QModelIndex LauncherList::indexAt(const QPoint& place) const { return QListView::indexAt({0, place.y()}); }

// At 150 %, a row also colours half of a pixel beside it.
void LauncherList::paintAnew(const QModelIndex& index)
{
    viewport()->update(QListView::visualRect(index).adjusted(0, -1, 0, 1));
}

void LauncherList::dataChanged(const QModelIndex& first, const QModelIndex& last, const QList<int>& roles)
{
    QListView::dataChanged(first, last, roles);
    viewport()->update();
}

std::pair<int, int> LauncherList::rowsInSight() const
{
    const auto rowAt = [this](int y, int otherwise) {
        const QModelIndex row = indexAt({viewport()->width() / 2, y});
        return row.isValid() ? row.row() : otherwise;
    };
    return {rowAt(0, 0), rowAt(viewport()->height() - 1, m_rows->rowCount() - 1)};
}

// Of the rows in sight and of some around them, so that scrolling finds them ready.
void LauncherList::loadPictures()
{
    constexpr int around = 4;
    const auto [first, last] = rowsInSight();
    const int start = std::max(first - around, 0);
    m_pictures.load(m_model.results().mid(start, last + 1 + around - start));
}

void LauncherList::run(const QModelIndex& index)
{
    if (index.row() >= m_model.results().size()) {
        dropRepeats(); // another row comes below the pointer
        if (m_model.isLoading())
            return;
        // The page comes above old favourites, of which there may be more than the list has room for.
        connect(
            m_rows.get(), &Rows::rowsInserted, this,
            [this](const QModelIndex&, int first) { scrollTo(m_rows->index(first)); }, Qt::SingleShotConnection);
        return m_model.loadMore();
    }
    const UnifiedLauncherResult result = m_model.results().at(index.row()); // a copy: acting may change the list
    m_model.select(result.id());
    Q_EMIT actionRequested(LauncherAction::primary, result);
}

void LauncherList::contextMenuEvent(QContextMenuEvent* event)
{
    const QModelIndex index = indexAt(viewport()->mapFromGlobal(event->globalPos()));
    if (index.isValid() && index.row() < m_model.results().size())
        showMenu(m_model.results().at(index.row()), event->globalPos());
}

int LauncherList::rowsOnPage() const
{
    const auto [first, last] = rowsInSight();
    return std::max(1, last - first);
}

void LauncherList::showMenuOfSelectedRow()
{
    m_model.withSelectedResult([this](const UnifiedLauncherResult& result) {
        const QRect row = QListView::visualRect(selectedIndex()).intersected(viewport()->rect());
        QMenu* const menu = showMenu(result, viewport()->mapToGlobal(row.center()));
        const QList<QAction*> entries = menu->actions();
        const auto first = std::ranges::find_if(
            entries, [](const QAction* entry) { return entry->isEnabled() && !entry->isSeparator(); });
        menu->setActiveAction(first == entries.end() ? nullptr : *first);
    });
}

QMenu* LauncherList::showMenu(const UnifiedLauncherResult& result, const QPoint& place)
{
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const auto& group : launcherMenu(result, launcherMarks(result, m_model.services()))) {
        menu->addSeparator(); // a first one isn't shown
        for (const LauncherMenuEntry& entry : group) {
            if (!entry.isListed)
                continue;
            const QString title = u'&' + verbatim(entry.title); // its first letter chooses it
            QAction* const item = menu->addAction(title, this, [this, entry, result] {
                if (entry.selectsRow)
                    m_model.select(result.id());
                Q_EMIT actionRequested(entry.action, result);
            });
            item->setEnabled(entry.isEnabled);
            item->setShortcut(LauncherKeys::keysOf(entry.action, result));
            item->setShortcutContext(Qt::WidgetShortcut); // here it is only to be read
        }
    }
    menu->popup(place);
    return menu;
}

QModelIndex LauncherList::selectedIndex() const
{
    const auto& results = m_model.results();
    const auto selected = std::ranges::find_if(
        results, [this](const UnifiedLauncherResult& result) { return result.id() == m_model.selectedResultID(); });
    return selected == results.end() ? QModelIndex() : m_rows->index(int(selected - results.begin()));
}

void LauncherList::showSelection()
{
    const QModelIndex index = selectedIndex();
    paintAnew(m_rows->index(std::exchange(m_selectedRow, index.row())));
    paintAnew(index);
    if (!index.isValid())
        return;
    selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
    if (!isVisible())
        return;
    scrollToSelection();
    speakSelection();
}

void LauncherList::scrollToSelection()
{
    const QRect row = visualRect(selectedIndex());
    QScrollBar& bar = *verticalScrollBar();
    const int wanted =
        std::clamp(bar.value() + row.center().y() - viewport()->height() / 2, bar.minimum(), bar.maximum());
    m_scrolling.stop();
    m_scrolling.setStartValue(bar.value()); // which may scroll, where another scrolling was under way
    m_scrolling.setEndValue(wanted);
    m_scrolling.start();
}

void LauncherList::speakSelection()
{
    // A copy that is being pasted moves to the top, while the keyboard is already in the user's document.
    const QModelIndex index = selectedIndex();
    if (m_model.processingResultID() || !index.isValid() || !isVisible()
        || !window()->isAncestorOf(QApplication::focusWidget()))
        return;
    QAccessibleEvent reached(this, QAccessible::Focus);
    reached.setChild(index.row());
    QAccessible::updateAccessibility(&reached);
}

// Qt would speak of the rows that the selection passes while the list changes.
void LauncherList::currentChanged(const QModelIndex&, const QModelIndex&) { }

void LauncherList::showEvent(QShowEvent* event)
{
    QListView::showEvent(event);
    speakSelection(); // of the rows that come after "No matches"
}

void LauncherList::showProgress()
{
    if (m_model.isAtWork() == m_progressFrames.isActive())
        return;
    if (m_progressFrames.isActive())
        m_progressFrames.stop();
    else
        m_progressFrames.start(Spinner::frame);
    viewport()->update();
}

void LauncherList::turnSpinners()
{
    const auto& results = m_model.results();
    for (int row = 0; row < results.size(); ++row) {
        if (m_model.isAtWork(results[row].id()))
            paintAnew(m_rows->index(row));
    }
}
