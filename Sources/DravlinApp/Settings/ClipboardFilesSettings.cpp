#include "Settings/SettingsPages.h"

#include "Editors/SearchFolderDialog.h"
#include "FileSearch/FileSearchProvider.h"
#include "Launcher/MissingFiles.h"
#include "Launcher/SearchFolders.h"
#include "Look/Label.h"
#include "Look/Table.h"
#include "Search/Paths.h"

using namespace Qt::StringLiterals;

namespace {

class ClipboardFilesSettings : public SettingsPage {
public:
    explicit ClipboardFilesSettings(const SettingsTools& tools);

    void refresh() override;

private:
    void list(const QList<FileSearchLocation>& locations);
    std::optional<FileSearchLocation> selected() const;
    void followSelection();
    void addFolders();
    void removeSelected();
    // The status line tells what the launcher tells.
    void follow(const std::function<void(const SearchFolderAnswer&)>& change);

    UnifiedLauncherModel& m_model;
    StatusLine& m_status;
    Background::Task m_reading;
    QList<FileSearchLocation> m_locations;
    Table* const m_table;
    Label* const m_missing;
    QPushButton* const m_removeButton;
};

ClipboardFilesSettings::ClipboardFilesSettings(const SettingsTools& tools)
    : SettingsPage(
        u"Clipboard & Files"_s, u"Control favorite visibility and the local locations included in deep file search."_s),
      m_model(tools.model), m_status(tools.status),
      m_table(new Table(u"File Search Locations"_s, {{u"Name"_s, 3}, {u"Folder"_s, 6}, {u"Source"_s, 2}},
          u"No local search locations are currently available. Add a folder or mounted volume to enable deep Files "
          "search."_s)),
      m_missing(new Label(Label::Kind::quiet)),
      m_removeButton(Controls::button(u"Automatic"_s, [this] { removeSelected(); }))
{
    const PreferenceControls controls = tools.preferenceControls();
    add(new Label(Label::Kind::title, u"Clipboard Favorites"_s));
    addRow(u"Favorite ordering"_s,
        {controls.choice(u"Clipboard favorite ordering"_s, &WorkspacePreferences::clipboardFavoriteOrdering)});
    add(controls.checkBox(
            u"Keep favorites visible without Load More"_s, &WorkspacePreferences::alwaysShowClipboardFavorites))
        ->setAccessibleName(u"Keep clipboard favorites visible without Load More"_s);
    add(new Label(Label::Kind::quiet,
        u"Pinned clipboard items remain the only items with fixed top priority. By default, favorites keep their "
        "normal date position but remain visible even when older history would otherwise require Load More."_s));
    add(Controls::divider());

    add(new Label(Label::Kind::title, u"File Search Locations"_s));
    add(new Label(Label::Kind::quiet,
        u"Dravlin searches only local locations it already knows plus folders or mounted volumes you add here. In the "
        "Launcher, use Ctrl+Alt+F to add another search location quickly."_s));
    QPushButton* const addButton = Controls::button(u"Add Search Location…"_s, [this] { addFolders(); });
    QPushButton* const refreshButton = Controls::button(u"Refresh Index"_s,
        [this] { follow([this](const SearchFolderAnswer& answer) { refreshFileIndex(m_model, answer); }); });
    addButton->setAccessibleName(u"Add a file search location"_s);
    refreshButton->setAccessibleName(u"Refresh local file search index"_s);
    m_removeButton->setMinimumWidth(m_removeButton->sizeHint().width()); // whichever its title
    addRow({addButton, refreshButton}, {m_removeButton});
    add(m_missing)->hide();
    auto* const rest = new Section; // of the page's height, but never too little for the table
    rest->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    rest->setMinimumHeight(120);
    rest->add(m_table)->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored); // it scrolls by itself
    add(rest);
    connect(&m_model, &UnifiedLauncherModel::searchFoldersChanged, this, &ClipboardFilesSettings::refresh);
    connect(m_model.services().fileSearchProvider.get(), &FileSearchProvider::indexChanged, this,
        &ClipboardFilesSettings::refresh);
    connect(m_table, &Table::selectedRowChanged, this, &ClipboardFilesSettings::followSelection);
    followSelection();
}

void ClipboardFilesSettings::refresh()
{
    m_reading = Background::run(
        this, Background::Kind::longWait,
        [provider = m_model.services().fileSearchProvider](std::stop_token) { return provider->searchLocations(); },
        [this](std::future<QList<FileSearchLocation>> locations) { list(locations.get()); });
}

void ClipboardFilesSettings::list(const QList<FileSearchLocation>& locations)
{
    const auto missing = whyFilesAreMissing(m_model.services().fileSearchProvider->reach(), u"here"_s);
    m_missing->setText(missing.value_or(QString()));
    m_missing->setVisible(missing && !locations.isEmpty());
    m_locations = locations;
    QList<Table::Row> rows;
    for (const FileSearchLocation& location : m_locations) {
        const bool isAutomatic = location.source == FileSearchLocation::Source::automatic;
        rows.append(
            {location.path, {folderName(location.path), location.path, isAutomatic ? u"Automatic"_s : u"Added"_s}});
    }
    m_table->setRows(rows);
}

std::optional<FileSearchLocation> ClipboardFilesSettings::selected() const
{
    const auto row = m_table->selectedRow();
    return row ? std::optional(m_locations[*row]) : std::nullopt;
}

void ClipboardFilesSettings::followSelection()
{
    const auto location = selected();
    const bool isAutomatic = location && location->source == FileSearchLocation::Source::automatic;
    m_removeButton->setText(isAutomatic ? u"Automatic"_s : u"Remove"_s);
    m_removeButton->setEnabled(location && !isAutomatic);
}

void ClipboardFilesSettings::addFolders()
{
    SearchFolderDialog::open(this,
        u"Choose one or more folders or mounted volumes Dravlin may index locally for Files search."_s,
        [this](const QStringList& folders) {
            follow([&](const SearchFolderAnswer& answer) { addFileSearchRoots(m_model, folders, answer); });
        });
}

void ClipboardFilesSettings::removeSelected()
{
    if (const auto location = selected()) {
        follow([&](const SearchFolderAnswer& answer) { removeFileSearchRoot(m_model, location->path, answer); });
        m_removeButton->setEnabled(false); // a second press would be told that the folder can't be removed
    }
}

void ClipboardFilesSettings::follow(const std::function<void(const SearchFolderAnswer&)>& change)
{
    change(m_status.sayLater());
    m_status.sayWhileWorking(*m_model.statusMessage());
}

}

SettingsPage* clipboardFilesSettings(const SettingsTools& tools) { return new ClipboardFilesSettings(tools); }
