#pragma once

#include "Applications/InstalledApplications.h"
#include "Background/Background.h"
#include "Launcher/UnifiedLauncherResult.h"

#include <QCache>
#include <QObject>
#include <QPixmap>
#include <QTimer>

#include <map>

class ClipboardStorage;

// The small pictures beside the rows: icons of applications and of kinds of files, and what a copied image shows. They
// come after the rows, so that no search waits for them.
class LauncherPictures : public QObject {
    Q_OBJECT

public:
    // The history may come later, and is null until then.
    explicit LauncherPictures(const std::shared_ptr<ClipboardStorage>& storage);

    // Null as long as there is none, and for good where there can't be one.
    QPixmap picture(const UnifiedLauncherResult& result) const;
    // Gets what these rows lack, from the top, and forgets what others still lacked.
    void load(const QList<UnifiedLauncherResult>& results);

Q_SIGNALS:
    void changed();

private:
    void noticeNewIcons();
    void loadIcons();
    void loadImages();

    const std::shared_ptr<ClipboardStorage>& m_storage;
    QCache<QString, QPixmap> m_pictures; // by icon name or by clipboard item
    QList<InstalledApplication> m_applications; // as they were when icons were last looked for anew
    QStringList m_missingIcons;
    QStringList m_missingImages; // copied ones, and icons that are files
    QTimer m_iconTimer;
    std::map<QString, Background::Task> m_imageTasks;
};
