/*
 * Sets a disk that does not answer beside one that does, and checks when findFiles returns and
 * what it reports. The silent one is a folder list that waits for a promise, the other a real
 * temporary folder that holds the song at first. The tests differ in how long that silence is
 * borne.
 */
#include "plugins/audio/project/file_search.h"

#include <gtest/gtest.h>

#include <future>

#include "platform/testing/temporary_folder.h"

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;

struct FileSearch : testing::Test {
    FileSearch() {
        disk.write("Musik/a.mp3", "a");
        song = {disk.path(u"Musik\\a.mp3"), markOf(disk.path(u"Musik\\a.mp3"))};
        std::filesystem::create_directory(disk.host() / "weg");
    }
    // Lets the waiting task end. It has its own copy of the shared future, so it may do so after
    // the fixture is gone.
    ~FileSearch() override { answer.set_value(); }

    FoundFiles find(std::chrono::seconds longestSilence) const {
        const SearchedDisk silent{"/srv/nas",
                                  [until = answers] {
                                      until.wait();
                                      return std::vector<std::string>();
                                  },
                                  longestSilence};
        const SearchedDisk home{disk.host(),
                                [top = disk.host()] { return std::vector<std::string>{top}; }, 1h};
        return findFiles({silent, home}, {song}, {}, {}, 1h, {});
    }

    const TemporaryFolder disk;
    LostFile song;
    std::promise<void> answer;
    const std::shared_future<void> answers = answer.get_future().share();
};

TEST_F(FileSearch, WhatOneDiskHasNeedsNoAnswerOfAnother) {
    if (song.mark.file == 0) GTEST_SKIP() << "this disk does not tell its files apart";
    std::filesystem::rename(disk.host() / "Musik/a.mp3", disk.host() / "weg/a.mp3");
    // The silent disk may take an hour, so the test ends soon only if the find itself ends the
    // wait.
    const FoundFiles found = find(1h);
    ASSERT_EQ(found.moved.size(), 1u);
    EXPECT_EQ(found.moved.at(song), disk.path(u"weg\\a.mp3"));
    EXPECT_TRUE(found.isComplete);
    EXPECT_TRUE(found.silentDisks.empty());
}

TEST_F(FileSearch, WhatIsOnNoOtherMayBeOnADiskThatDoesNotAnswer) {
    std::filesystem::remove(disk.host() / "Musik/a.mp3");
    // With no silence allowed, only the home is waited for, and its answer ends the search.
    const FoundFiles found = find(0s);
    EXPECT_TRUE(found.moved.empty());
    EXPECT_FALSE(found.isComplete);
    EXPECT_EQ(found.silentDisks, std::vector{fromHostPath("/srv/nas")});
}

}  // namespace
}  // namespace tovan::brantor
