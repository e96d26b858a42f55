/*
 * Runs TaskFile::Save() and Load() against real files, first there and back with several payloads,
 * then through their failures, checking the exact bytes, the result codes and what is left in the
 * folder.
 */
#include <gmock/gmock.h>

#include "launcher/projects/task_file.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using namespace std::string_literals;

constexpr GUID kTask = "{01020304-0506-0708-090A-0B0C0D0E0F10}"_guid;
// The suffix keeps the zeros: without it the string would end at its first byte. The first three
// fields of the GUID lie low byte first, its last eight bytes in the order written.
const std::string kHeader = "\0\xBB\0\xBB\1\0\0\0\4\3\2\1\6\5\10\7\11\12\13\14\15\16\17\20"s;

TEST(TaskFiles, WrapAndUnwrapThePluginsOwnFile) {
    const TemporaryFolder folder;
    // The longest payload fills the 64 KiB buffer of CopyRest() twice, the empty one never.
    for (const std::string& payload : {std::string(128 * 1024, 'x'), "abc"s, ""s}) {
        folder.write("own", payload);
        ASSERT_EQ(TaskFile::Save(kTask, folder.path(u"own"), folder.path(u"a.zembo")), S_OK);
        EXPECT_EQ(folder.read("a.zembo"), kHeader + payload);
        for (const bool headerOnly : {false, true}) {
            std::u16string unwrapped;
            GUID task;
            ASSERT_EQ(TaskFile::Load(folder.path(u"a.zembo"), unwrapped, task, headerOnly), S_OK);
            EXPECT_EQ(task, kTask);
            EXPECT_EQ(folder.read(toHostPath(unwrapped)), headerOnly ? "" : payload);
            EXPECT_TRUE(DeleteFile(unwrapped));
        }
    }
}

TEST(TaskFiles, AFailureLeavesTheOldProjectAndNothingElse) {
    const TemporaryFolder folder;
    const std::u16string project = folder.path(u"a.zembo");
    folder.write("a.zembo", "old");
    EXPECT_EQ(TaskFile::Save(kTask, folder.path(u"gone"), project), TaskFile::kCannotOpenSource);
    EXPECT_EQ(TaskFile::Save(kTask, project, folder.path(u"no\\b.zembo")), TaskFile::kCannotCreate);
    {
        // Room for the header, but not for all that follows.
        const FullDisk full(25);
        // The header takes 24 bytes and "old" 3 more, so 27 are needed where 25 fit.
        EXPECT_EQ(TaskFile::Save(kTask, project, project), TaskFile::kCannotCopy);
    }
    EXPECT_EQ(folder.read("a.zembo"), "old");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.host()), {}), 1);

    std::u16string unwrapped;
    GUID task;
    EXPECT_EQ(TaskFile::Load(folder.path(u"gone"), unwrapped, task), TaskFile::kCannotOpen);
    // One is a byte too short, one has its magic shifted by a byte, and one has version 2.
    for (const std::string& bad :
         {kHeader.substr(0, 23), "x" + kHeader, std::string(kHeader).replace(4, 1, "\2")}) {
        folder.write("a.zembo", bad);
        EXPECT_EQ(TaskFile::Load(project, unwrapped, task), TaskFile::kNoTaskFile);
    }
    EXPECT_EQ(unwrapped, u"");
}

}  // namespace
}  // namespace tovan::launcher
