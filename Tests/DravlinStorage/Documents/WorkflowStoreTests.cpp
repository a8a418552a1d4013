#include "Documents/WorkflowStore.h"

#include "DravlinStorage/Documents/DocumentTesting.h"
#include "Support/FullDisk.h"

namespace {

WorkflowDefinitionV1 workflow(const QString& id, const QString& name = u"Name"_s)
{
    return {.id = id, .name = name, .steps = {{u"step-1"_s, u"file.open"_s, {{u"path"_s, u"~/a"_s}}}}};
}

class WorkflowStoreTests : public DocumentTesting {
protected:
    QString namesIn(const WorkflowStore& store) const
    {
        QStringList names;
        for (const WorkflowDefinitionV1& each : store.list())
            names.append(each.name);
        return names.join(u',');
    }
    void write(const QByteArray& contents) const
    {
        Files::createFolder(QFileInfo(file).path());
        Files::write(file, contents);
    }
    QString failureToOpen(const QByteArray& contents) const
    {
        write(contents);
        return failureOf([this] { WorkflowStore store(file); });
    }

    const QString file = path(u"workflows/workflows-v1.json"_s);
};

}

TEST_F(WorkflowStoreTests, keepsItsFileInOneForm)
{
    WorkflowStore store(file);
    EXPECT_EQ(namesIn(store), QString());
    EXPECT_FALSE(QFileInfo::exists(QFileInfo(file).path()));

    store.save(workflow(u"a"_s, u"Workflow 10"_s));
    store.save(workflow(u"B"_s, u"workflow 2"_s));
    EXPECT_EQ(namesIn(store), u"workflow 2,Workflow 10"_s);
    store.remove(u"a"_s);
    EXPECT_EQ(contentsOf(file), R"({
  "version": 1,
  "workflows": [
    {
      "id": "B",
      "name": "workflow 2",
      "schemaVersion": 1,
      "steps": [
        {
          "actionID": "file.open",
          "arguments": {
            "path": "~\/a"
          },
          "id": "step-1"
        }
      ]
    }
  ]
})");
    const WorkflowStore reopened(file);
    EXPECT_EQ(reopened.workflow(u"B"_s), workflow(u"B"_s, u"workflow 2"_s));
    EXPECT_EQ(reopened.workflow(u"a"_s), std::nullopt);
}

TEST_F(WorkflowStoreTests, staysAsItWasWhenItCannotSave)
{
    WorkflowStore store(file);
    for (const WorkflowDefinitionV1& each : many(50, workflow({})))
        store.save(each);
    store.save(workflow(u"7"_s, u"Changed"_s));
    const QByteArray before = contentsOf(file);
    EXPECT_EQ(failureOf([&] { store.save(workflow(u"new"_s)); }), u"tooManyWorkflows"_s);
    EXPECT_EQ(failureOf([&] { store.save(workflow(u"7"_s, u" "_s)); }), u"invalidName"_s);

    WorkflowDefinitionV1 large = workflow(u"7"_s);
    large.steps = many(7, WorkflowStepV1{{}, u"a"_s, {{u"text"_s, bytes(4096)}}});
    for (const QString& id : {u"0"_s, u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s, u"6"_s, u"8"_s}) {
        large.id = id;
        store.save(large);
    }
    const QByteArray almostFull = contentsOf(file);
    EXPECT_NE(almostFull, before);
    large.id = u"9"_s;
    EXPECT_EQ(failureOf([&] { store.save(large); }), u"archiveTooLarge"_s);
    withFullDisk(0, [&] { EXPECT_NE(failureOf([&] { store.save(workflow(u"9"_s, u"Lost"_s)); }), QString()); });
    EXPECT_EQ(contentsOf(file), almostFull);
    EXPECT_EQ(store.workflow(u"9"_s), workflow(u"9"_s));
}

TEST_F(WorkflowStoreTests, leavesAFileAloneThatItCannotUse)
{
    const auto documentOf = [](int version, const QList<WorkflowDefinitionV1>& workflows) {
        return R"({"version":)" + QByteArray::number(version) + R"(,"workflows":)" + Json::encode(workflows) + '}';
    };
    const QByteArray sound = documentOf(1, {workflow(u"a"_s)});
    EXPECT_EQ(failureToOpen(sound + QByteArray(262'144 - sound.size(), ' ')), QString());
    EXPECT_EQ(failureToOpen(sound + QByteArray(262'145 - sound.size(), ' ')), u"archiveTooLarge"_s);
    EXPECT_EQ(failureToOpen(documentOf(2, {})), u"unsupportedStoreVersion(2)"_s);
    EXPECT_EQ(failureToOpen(documentOf(1, many(51, workflow({}, {})))), u"tooManyWorkflows"_s);
    EXPECT_EQ(failureToOpen(documentOf(1, {workflow(u"a"_s), workflow(u"a"_s)})), u"duplicateWorkflowID(\"a\")"_s);
    const QByteArray invalid = documentOf(1, {workflow(u"a"_s, {}), workflow(u"b"_s), workflow(u"b"_s)});
    EXPECT_EQ(failureToOpen(invalid), u"invalidName"_s);
    EXPECT_EQ(contentsOf(file), invalid);
    EXPECT_EQ(failureToOpen(R"({"version":1})"), u"missingKey(\"workflows\")"_s);
}

TEST_F(WorkflowStoreTests, keepsWhatOthersHaveWrittenSince)
{
    WorkflowStore store(file);
    WorkflowStore(file).save(workflow(u"theirs"_s, u"Theirs"_s));
    EXPECT_TRUE(store.takeNews());
    EXPECT_EQ(namesIn(store), u"Theirs"_s);
    WorkflowStore(file).save(workflow(u"another"_s, u"Another"_s));
    store.save(workflow(u"ours"_s, u"Ours"_s));
    EXPECT_EQ(namesIn(WorkflowStore(file)), u"Another,Ours,Theirs"_s);
    EXPECT_FALSE(store.takeNews());

    write("half a docu");
    EXPECT_EQ(errorOf<JsonError>([&] { store.remove(u"ours"_s); }), JsonError::malformed);
    EXPECT_EQ(contentsOf(file), "half a docu");
}

// It may be there again when something is saved.
TEST_F(WorkflowStoreTests, takesAFileThatItCannotSeeForNoMissingOne)
{
    Files::write(path(u"workflows"_s), "no folder");
    EXPECT_EQ(errorOf<FileError>([this] { WorkflowStore store(file); }), FileError::notRegularFile);
    EXPECT_TRUE(QFile::remove(path(u"workflows"_s)) && QFile::link(path(u"disk"_s), path(u"workflows-v1.json"_s)));
    EXPECT_EQ(errorOf<FileError>([this] { WorkflowStore store(path(u"workflows-v1.json"_s)); }), FileError::notFound);
}
