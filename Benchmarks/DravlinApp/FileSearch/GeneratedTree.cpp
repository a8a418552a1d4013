#include "DravlinApp/FileSearch/GeneratedTree.h"

#include <QDir>
#include <QFile>

#include <random>

using namespace Qt::StringLiterals;

namespace {

const QStringList words =
    u"report invoice budget summary draft final notes meeting travel plan photo holiday garden house car insurance tax "
    u"letter contract offer order receipt statement project index main app window button panel view model controller "
    u"service client server request response parser lexer token buffer stream socket session user account profile "
    u"settings config build release test mock fixture utils common core base storage database query schema migration "
    u"image icon logo banner header footer sidebar style theme color font layout grid table list item detail search "
    u"filter sort export import backup archive license readme changelog contributing setup install deploy docker "
    u"script module package library plugin extension hook event handler callback promise async worker thread mutex "
    u"lock memory cache network protocol address customer supplier product price stock shipping marketing campaign "
    u"analysis chart diagram presentation slides lecture exercise solution thesis chapter appendix reference music "
    u"album track podcast interview recording Übersicht Größe résumé café"_s.split(u' ');
const QStringList endings =
    u"txt md pdf docx xlsx jpg jpg jpg png png svg html css js js js ts ts tsx json json yaml py "
    u"py py cpp cpp h h rs go java sh log zip tar.gz mp3"_s.split(u' ');

class Names {
public:
    QString folder() { return text(1 + below(2)); }
    QString file()
    {
        switch (below(10)) {
        case 0:
            return u"IMG_%1.jpg"_s.arg(1000 + below(9000));
        case 1:
            return u"%1 %2-%3-%4.pdf"_s.arg(text(1)).arg(2015 + below(10)).arg(10 + below(3)).arg(10 + below(19));
        default:
            return text(1 + below(3)) + u'.' + pick(endings);
        }
    }
    int below(int end) { return int(m_random() % unsigned(end)); }

private:
    const QString& pick(const QStringList& list) { return list[below(int(list.size()))]; }
    QString text(int wordCount)
    {
        static const QStringList separators = {u"-"_s, u"_"_s, u" "_s, u""_s};
        const QString separator = pick(separators);
        QString text = pick(words);
        while (--wordCount > 0) {
            QString next = pick(words);
            if (separator.isEmpty())
                next[0] = next[0].toUpper();
            text += separator + next;
        }
        return text;
    }

    std::mt19937 m_random{1};
};

}

const GeneratedTree& GeneratedTree::shared()
{
    static const GeneratedTree tree;
    return tree;
}

GeneratedTree::GeneratedTree()
{
    m_list.open();
    m_list.write(generateTree(root(), fileCount).join(u'\n').toUtf8() + '\n');
    m_list.flush();
}

QStringList generateTree(const QString& root, int count)
{
    Names names;
    QStringList paths;
    QStringList folders = {QString()};
    while (paths.size() < count) {
        const QString& parent = folders[names.below(int(folders.size()))];
        const bool isFolder = names.below(12) == 0;
        const QString path = parent + (isFolder ? names.folder() : names.file());
        const QString whole = root + u'/' + path;
        if (QFile::exists(whole))
            continue;
        if (isFolder) {
            QDir().mkdir(whole);
            folders.append(path + u'/');
        } else {
            std::ignore = QFile(whole).open(QFile::WriteOnly);
        }
        paths.append(path);
    }
    return paths;
}
