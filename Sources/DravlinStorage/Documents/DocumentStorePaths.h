#pragma once

#include "Base/UserFolders.h"

// Where a store keeps its document. The store names its folder and its file.
template <typename Store>
struct DocumentStorePaths {
    explicit DocumentStorePaths(const QString& folder) : root(folder), document(folder + u'/' + Store::fileName) { }

    static DocumentStorePaths applicationSupport(const QString& bundleIdentifier = UserFolders::dravlin)
    {
        return DocumentStorePaths(UserFolders::applicationSupport(bundleIdentifier) + u'/' + Store::folderName);
    }

    QString root;
    QString document; // the file

    bool operator==(const DocumentStorePaths&) const = default;
};
