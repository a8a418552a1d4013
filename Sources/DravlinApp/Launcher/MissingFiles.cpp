#include "Launcher/MissingFiles.h"

using namespace Qt::StringLiterals;

std::optional<QString> whyFilesAreMissing(FileSearchProvider::Reach reach, const QString& whereToChoose)
{
    using enum FileSearchProvider::Reach;
    const QString whatToDo = " Choose smaller ones "_L1 + whereToChoose + u'.';
    switch (reach) {
    case everything:
        return std::nullopt;
    case stillReading:
        return u"Your search locations are still being read, so some files may be missing."_s;
    case tooManyFiles:
        return "Your search locations hold too many files, so some are left out."_L1 + whatToDo;
    case tooSlow:
        return "Your search locations take too long to read, so some files are left out."_L1 + whatToDo;
    }
    Q_UNREACHABLE();
}
