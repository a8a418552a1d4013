#pragma once

#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkspaceStore.h"
#include "Support/Testing.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

// The three stores in a folder of their own, and records that keep the rules.
class DocumentTesting : public testing::Test {
protected:
    static constexpr Date longAgo = Date(std::chrono::sys_days(std::chrono::January / 2 / 2020));

    static Quicklink quicklink(const QString& id, const QString& title = u"Link"_s)
    {
        return {id, title, QuicklinkTargetKind::url, u"https://example.org/"_s, {}, {}, {}, false, longAgo, longAgo};
    }
    static Snippet snippet(const QString& id, const QString& name = u"Snippet"_s)
    {
        return {id, name, {}, u"Hello"_s, {}, {}, {}, {}, false, 1, longAgo, longAgo};
    }
    static LocalNote note(const QString& id, const QString& body = {})
    {
        return {id, u"Note"_s, body, {}, false, longAgo, longAgo};
    }
    static SavedWindowLayout layout(const QString& id)
    {
        return {id, u"Layout"_s, {0, 0, 0.5, 1}, DisplayRole::current, {}, {}, false, longAgo, longAgo};
    }

    // With the identifiers "0", "1" and so on.
    static auto many(int count, auto record)
    {
        QList<decltype(record)> records(count, record);
        for (int index = 0; index < count; ++index)
            records[index].id = QString::number(index);
        return records;
    }
    // A text of so many bytes, and fewer letters.
    static QString bytes(qsizetype count) { return QString(count / 3, u'€') + QString(count % 3, u'a'); }

    static QString idsOf(const auto& records)
    {
        QStringList ids;
        for (const auto& record : records)
            ids.append(record.id);
        return ids.join(u' ');
    }
    // The error with what it carries; empty where the work succeeds.
    static QString failureOf(auto work)
    {
        try {
            work();
            return {};
        } catch (const AnyError& error) {
            return error.name();
        }
    }
    static QByteArray contentsOf(const QString& file) { return Files::read(file, 1 << 26); }

    QString path(const QString& name) const { return QFileInfo(m_folder.path()).canonicalFilePath() + u'/' + name; }

private:
    const QTemporaryDir m_folder;

protected:
    const ProductivityStorePaths productivityPaths{path(u"productivity"_s)};
    const WorkspaceStorePaths workspacePaths{path(u"workspace"_s)};
    const WindowLayoutStorePaths layoutPaths{path(u"layouts"_s)};
    const std::shared_ptr<ProductivityStore> productivity = std::make_shared<ProductivityStore>(productivityPaths);
    const std::shared_ptr<WorkspaceStore> workspace = std::make_shared<WorkspaceStore>(workspacePaths);
    const std::shared_ptr<WindowLayoutStore> layouts = std::make_shared<WindowLayoutStore>(layoutPaths);
};

// A change to a valid record, and whether the record stays valid.
template <typename Record>
struct RuleCase {
    bool isValid;
    void (*change)(Record&);
};
