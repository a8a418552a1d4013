#include "Editors/ArchiveUI.h"

#include "Look/Alert.h"

using namespace Qt::StringLiterals;

void ProductivityArchiveUI::chooseExportURL(QWidget* owner, const FileDialog::Chosen& chosen)
{
    FileDialog::chooseNew(owner, u"Export Dravlin Productivity Data"_s, u"Export"_s,
        u"Dravlin-Productivity.dravlin-productivity.json"_s, chosen);
}

void ProductivityArchiveUI::chooseImportURL(QWidget* owner, const FileDialog::Chosen& chosen)
{
    FileDialog::chooseExisting(owner, u"Import Dravlin Productivity Data"_s, u"Preview Import"_s, chosen);
}

void ProductivityArchiveUI::chooseStrategy(QWidget* owner, const ProductivityImportReport& report,
    const std::function<void(ProductivityImportStrategy)>& chosen)
{
    const QString text = u"Adds: %1 quicklinks, %2 snippets. Conflicts: %3. Merge keeps current items when IDs "
                         "conflict. Replace replaces all current productivity data."_s;
    Alert::open(owner,
        {
            .kind = Alert::Kind::question,
            .title = u"Import Quicklinks & Snippets?"_s,
            .text = text.arg(report.quicklinksAdded)
                        .arg(report.snippetsAdded)
                        .arg(report.quicklinkConflicts + report.snippetConflicts),
            .buttons = {{u"Merge Safely"_s, [chosen] { chosen(ProductivityImportStrategy::mergeKeepExisting); }},
                {u"Replace All"_s, [chosen] { chosen(ProductivityImportStrategy::replace); }}, {u"Cancel"_s}},
        });
}

void UserDataArchiveUI::chooseExportURL(QWidget* owner, const FileDialog::Chosen& chosen)
{
    FileDialog::chooseNew(
        owner, u"Export Dravlin User Data"_s, u"Export"_s, u"Dravlin-User-Data.dravlin-data.json"_s, chosen);
}

void UserDataArchiveUI::chooseImportURL(QWidget* owner, const FileDialog::Chosen& chosen)
{
    FileDialog::chooseExisting(owner, u"Import Dravlin User Data"_s, u"Preview Import"_s, chosen);
}

void UserDataArchiveUI::confirmReplacement(
    QWidget* owner, const DravlinUserDataImportPreview& preview, const std::function<void()>& confirmed)
{
    const QString text = u"Archive contains %1 notes, %2 Quicklinks, %3 Snippets, and %4 window layouts. Appearance: "
                         "%5. Current data in these areas will be replaced. Clipboard history is not part of this "
                         "archive and will not be changed."_s;
    Alert::open(owner,
        {
            .title = u"Replace Current Dravlin User Data?"_s,
            .text = text.arg(preview.noteCount)
                        .arg(preview.quicklinkCount)
                        .arg(preview.snippetCount)
                        .arg(preview.windowLayoutCount)
                        .arg(displayName(preview.theme)),
            // Whoever presses Return once too often in the file dialog must not lose all notes.
            .buttons = {{u"Cancel"_s}, {u"Replace Current Data"_s, confirmed}},
        });
}
