/*
 * Notes one readable and one unreadable file as failed, runs a whole check over a list of three,
 * and looks at the reported problems, the list for the disc and the disks still in doubt. A
 * failure has to cast doubt on a file nobody noted, and a full read has to lift it.
 */
#include "engine/disclib/failed_files.h"

#include <gmock/gmock.h>

#include "engine/disclib/file_check_job.h"
#include "engine/testing/test_engine.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

TEST(FailedFiles, HaveTheWholeDiskReadBeforeTheNextDisc) {
    const TestEngine<Ostrel> engine;
    engine.folder.write("awake again", "content");
    const std::u16string good = engine.folder.path(u"awake again");
    // They can be opened, but their first bytes cannot be read.
    const std::u16string bad = fromHostPath("/proc/self/mem");
    // Never noted itself, but on the same file system as the noted one, which is what gets it
    // read.
    const std::u16string alsoBad = fromHostPath("/proc/thread-self/mem");
    FailedFiles& failed = FailedFiles::ofProcess();
    for (const std::u16string& path : {bad, good}) failed.note(path);
    const auto files = std::make_shared<FileList>();
    files->addFile(u"\\also bad", alsoBad);
    files->addFile(u"\\bad", bad);
    files->addFile(u"\\good", good);

    std::vector<std::u16string> problems;
    FileCheckJob::Lists discs;
    FileCheckJob check(files, {},
                       {.begun = [] {},
                        .progress = [](int) { return false; },
                        .problem =
                            [&](const FileProblem& problem) {
                                problems.push_back(problem.mediaPath);
                                EXPECT_EQ(problem.reason, FET_BadAudioFile);
                                return false;
                            },
                        .ended =
                            [&](FileCheckJob::Lists found) {
                                discs = std::move(found);
                                return false;
                            }});
    ASSERT_EQ(check.Start(Operation::write), S_OK);
    HRESULT result = kJobRunning;
    // The callbacks above are called from within Poll, so it is repeated while messages are
    // dispatched.
    MessageLoop::runUntil([&] { return (result = check.Poll()) != kJobRunning; });
    ASSERT_EQ(result, kJobDone);
    EXPECT_THAT(problems, testing::ElementsAre(u"\\also bad", u"\\bad"));
    ASSERT_EQ(discs.size(), 1u);
    EXPECT_TRUE(discs[0]->find(u"\\good"));
    EXPECT_FALSE(discs[0]->find(u"\\also bad"));
    // Both bad files lie on one disk, and reading the good one to its end has cleared its entry.
    EXPECT_EQ(failed.disks().size(), 1u) << "The disk that was only away is trusted again.";
}

}  // namespace
}  // namespace tovan::engine
