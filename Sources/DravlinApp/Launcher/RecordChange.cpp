#include "Launcher/RecordChange.h"

#include "Base/Reason.h"
#include "Launcher/Errand.h"

RecordChange RecordChange::of(const std::function<void()>& write, const QString& success, const QString& failure)
{
    const auto writeForSure = [write] {
        write();
        return true;
    };
    return {writeForSure, success, failure};
}

RecordChange RecordChange::deletion(
    const Drafts::Record& record, const std::function<void()>& write, const QString& success, const QString& failure)
{
    RecordChange change = of(write, success, failure);
    change.deleted = record;
    return change;
}

void changeRecord(UnifiedLauncherModel& model, const RecordChange& change, const SaveAnswer& answer)
{
    const auto write = [write = change.write](std::stop_token) { return write(); };
    const auto report = [&model, change, answer, errand = Errand(model)](std::future<bool> written) {
        bool isDone = false;
        QString failure = change.failure;
        try {
            isDone = written.get();
            if (isDone && change.deleted)
                Drafts::forgetAll(*change.deleted);
            if (!isDone || !change.place) {
                model.refresh();
            } else if (errand.leadTo(change.place->query)) {
                // Not before the list stands: until the record is in it, the selection would fall back to the top.
                const auto select = std::bind(&UnifiedLauncherModel::select, &model, change.place->resultID);
                model.withSelectedResult(select);
            }
        } catch (const std::exception& error) {
            qWarning("A record wasn't changed: %s", error.what());
            failure = withReason(change.failure, error);
        }
        if (isDone || answer) // a form warns by itself, wherever the user is
            errand.mention(isDone ? change.success : failure);
        else
            errand.tell(failure);
        if (answer)
            answer(isDone ? std::nullopt : std::optional(failure));
    };
    Background::run(&model, Background::Kind::longWait, write, report).letFinish();
}
