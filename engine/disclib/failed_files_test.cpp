#include "engine/disclib/failed_files.h"

#include <gmock/gmock.h>

#include "engine/disclib/file_check_job.h"
#include "engine/testing/test_engine.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

TEST(FailedFiles, AreReadBeforeTheNextDiscAndLeftOutWhileTheyFail) {
    const TestEngine<Ostrel> engine;
    engine.folder.write("awake again", "content");
    // It can be opened, but its first bytes cannot be read.
    const std::u16string bad = fromHostPath("/proc/self/mem");
    const std::u16string good = engine.folder.path(u"awake again");
    for (const std::u16string& path : {bad, good}) FailedFiles::ofProcess().note(path);
    const auto files = std::make_shared<FileList>();
    files->addFile(u"\\bad", bad);
    files->addFile(u"\\good", good);

    std::vector<FileProblem> problems;
    FileCheckJob::Lists discs;
    FileCheckJob check(files, {},
                       {.begun = [] {},
                        .progress = [](int) { return false; },
                        .problem =
                            [&](const FileProblem& problem) {
                                problems.push_back(problem);
                                return false;
                            },
                        .ended =
                            [&](FileCheckJob::Lists found) {
                                discs = std::move(found);
                                return false;
                            }});
    ASSERT_EQ(check.Start(Operation::write), S_OK);
    HRESULT result = kJobRunning;
    MessageLoop::runUntil([&] { return (result = check.Poll()) != kJobRunning; });
    ASSERT_EQ(result, kJobDone);
    ASSERT_EQ(problems.size(), 1u);
    EXPECT_EQ(problems[0].mediaPath, u"\\bad");
    ASSERT_EQ(discs.size(), 1u);
    EXPECT_TRUE(discs[0]->find(u"\\good"));
    EXPECT_FALSE(discs[0]->find(u"\\bad"));
    EXPECT_FALSE(FailedFiles::ofProcess().stillFails(good, [] { return false; }));
}

}  // namespace
}  // namespace tovan::engine
