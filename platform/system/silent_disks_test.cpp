/*
 * Puts a simulated sleeping disk over one folder of a temporary tree, then checks what the
 * silent-disk questions answer and what walks over the tree report. The first test walks without
 * waiting and gets errors for what lies there. The second walks in another thread, which has to
 * wait until the main thread wakes the disk.
 */
#include "platform/system/silent_disks.h"

#include <gmock/gmock.h>

#include <future>
#include <map>

#include "platform/base/last_error.h"
#include "platform/system/disk_look.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct Errors final : TreeVisitor {
    bool enter(const TreeEntry&) override { return true; }
    void leave() override {}
    // Folders that are entered don't get here, but one whose disk keeps silent does, with its
    // error.
    void meet(const TreeEntry& entry) override { found[std::string(entry.name())] = entry.error; }

    std::map<std::string, DWORD> found;
};

TEST(SilentDisks, KeepNobodyFromWhatIsElsewhere) {
    const TemporaryFolder home;
    for (const char* file : {"Nas/a", "Nas/b", "Music/here"}) home.write(file);
    const std::string nas = home.host() / "Nas";
    const std::string music = home.host() / "Music";
    std::filesystem::create_symlink(nas + "/a", music + "/link");
    const std::vector<std::string> paths = {nas + "/a", music + "/here", music + "/link",
                                            nas + "/b", music + "/gone"};
    const SleepingDisk disk(nas);
    // The second time, nobody waits.
    for (int time = 0; time < 2; ++time)
        EXPECT_THAT(silentDisksOf(paths), ElementsAre(nas, "", nas, nas, ""));
    Errors met;
    walkAnsweringDisks(home.host(), met);
    // Nas is met as unreadable instead of entered, so a and b don't show up; the link fails
    // because it leads there.
    EXPECT_THAT(met.found, ElementsAre(Pair("Nas", ERROR_NOT_READY), Pair("here", 0),
                                       Pair("link", ERROR_NOT_READY)));
    disk.wakeUp();
    awaitSilentDisks({nas});
    EXPECT_THAT(silentDisksOf(paths), ElementsAre("", "", "", "", ""));
}

TEST(SilentDisks, AreAwaitedByWhoWantsAllTheyHave) {
    const TemporaryFolder home;
    home.write("Nas/a");
    home.write("here");
    const std::string nas = home.host() / "Nas";
    std::filesystem::create_symlink("Nas/a", home.host() / "link");
    const SleepingDisk disk(nas);
    // The disk soon counts as silent, while the walk has up to a minute for wakeUp() to come.
    DiskPatience::exchange({std::chrono::milliseconds(100), std::chrono::minutes(1)});
    Errors met;
    // Declared after all that the walk uses, so that the future's destructor waits for the thread
    // before those go.
    const auto walk =
        std::async(std::launch::async, [&] { walkWakingDisks(home.host(), met, DiskLooks()); });
    EXPECT_EQ(silentDiskOf(nas), nas);
    disk.wakeUp();
    walk.wait();
    EXPECT_THAT(met.found, ElementsAre(Pair("a", 0), Pair("here", 0), Pair("link", 0)));
}

}  // namespace
}  // namespace tovan
