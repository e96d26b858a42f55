/*
 * Records discs while two of the songs cannot be reached, and checks which box comes up, what its
 * list shows and how the recording ends. The tests go through record(), which takes the songs
 * away, starts the recording and runs a step in the box; that step brings the songs back, wholly
 * or in part. The songs get lost in two ways, by a sleeping disk or a renamed folder, and the
 * suite runs for two kinds of task.
 */
#include "platform/testing/sleeping_disk.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

/// Somebody who records two songs from here and two from a disk that is away by then.
struct AwaitedSongs : MusicScene, testing::WithParamInterface<GUID> {
    AwaitedSongs() : MusicScene(GetParam()) {
        drop({makeSong(music, "1.mp3"), makeSong(music, "2.mp3", 5),
              makeSong(music, "Nas/3.mp3", 6), makeSong(music, "Nas/4.mp3", 7)});
        EXPECT_EQ(list().itemCount(), 4);
    }

    void fallAsleep() { disk_.emplace(music.host() / "Nas"); }
    void wakeUp() { disk_->wakeUp(); }
    // Only the folder's name changes, so the songs' paths lead nowhere until plugIn() gives it
    // back.
    void unplug() { std::filesystem::rename(music.host() / "Nas", music.host() / ".away"); }
    void plugIn() { std::filesystem::rename(music.host() / ".away", music.host() / "Nas"); }

    struct Reason {
        const char* name;
        void (AwaitedSongs::*begins)();
        void (AwaitedSongs::*ends)();
    };
    // AreAskedAboutAnewWhenOnlySomeAreBack takes the second entry by its index, as it needs the
    // folder to be renamed.
    static constexpr Reason kReasons[] = {
        {"asleep", &AwaitedSongs::fallAsleep, &AwaitedSongs::wakeUp},
        {"unplugged", &AwaitedSongs::unplug, &AwaitedSongs::plugIn}};

    /// Records while that is so, and does `step` in the question about it.
    LONG record(const Reason& reason, const std::function<void(HWND question)>& step) {
        (this->*reason.begins)();
        boxes.will(step);
        go();
        const LONG end = finish();
        // Drops the disk of fallAsleep() before the next reason; after unplug() there is none and
        // this does nothing.
        disk_.reset();
        return end;
    }
    static std::vector<std::string> songsIn(HWND question) {
        constexpr int kFileList = 146;
        const ListView files(GetDlgItem(question, kFileList));
        std::vector<std::string> songs;
        for (int row = 0; row < files.itemCount(); ++row)
            songs.push_back(toUtf8(files.itemText(row)));
        return songs;
    }

  private:
    std::optional<SleepingDisk> disk_;
};

TEST_P(AwaitedSongs, AreOnTheDiscIfTheyAreBackBeforeTheAnswer) {
    for (const Reason& reason : kReasons) {
        // 0 posts nothing and leaves the box to close by itself, which must end like IDYES; only
        // IDNO gives up the recording, with DLG_None.
        for (const int answer : std::initializer_list<int>{0, IDYES, IDNO}) {
            SCOPED_TRACE(std::string(reason.name) + ", answer " + std::to_string(answer));
            const LONG end = record(reason, [&](HWND question) {
                (this->*reason.ends)();
                // Else it goes by itself.
                if (answer) PostMessage(question, WM_COMMAND, answer);
            });
            ASSERT_EQ(end, answer == IDNO ? DLG_None : DLG_Complete) << paneText();
            EXPECT_THAT(boxes.take(), testing::ElementsAre(HasSubstr("go on without")));
            if (end == DLG_None) continue;
            EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
            send(CT_Complete_Done);
        }
    }
}

TEST_P(AwaitedSongs, AreRecordedOnlyWhenAskedForIfThereWasNothingElse) {
    // Row -1 stands for all rows: this clears the selection, so that just rows 0 and 1 are removed
    // and the two songs from Nas stay.
    list().setItemState(-1, 0, LVIS_SELECTED);
    for (const int row : {0, 1}) list().setItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    press(u"remove");
    ASSERT_EQ(list().itemCount(), 2);
    for (const Reason& reason : kReasons) {
        SCOPED_TRACE(reason.name);
        const LONG end = record(reason, [&](HWND notice) {
            (this->*reason.ends)();
            PostMessage(notice, WM_COMMAND, IDOK);
        });
        EXPECT_EQ(end, DLG_None) << paneText();
        EXPECT_THAT(boxes.take(), testing::ElementsAre(HasSubstr("so no ")));
        // The songs are back since the notice, but nothing resumes by itself: it takes a second
        // go(), which now meets no box.
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), testing::IsEmpty());
        EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
        send(CT_Complete_Done);
    }
}

TEST_P(AwaitedSongs, AreAskedAboutAnewWhenOnlySomeAreBack) {
    std::vector<std::string> left;
    const LONG end = record(kReasons[1], [&](HWND question) {
        EXPECT_THAT(songsIn(question),
                    testing::UnorderedElementsAre(EndsWith("/3.mp3"), EndsWith("/4.mp3")));
        boxes.will([&](HWND next) {
            left = songsIn(next);
            PostMessage(next, WM_COMMAND, IDYES);
        });
        // 4.mp3 goes while the folder is still away, so plugIn() brings back 3.mp3 alone and the
        // next question has one song left to name.
        std::filesystem::remove(music.host() / ".away/4.mp3");
        plugIn();
    });
    ASSERT_EQ(end, DLG_Complete) << paneText();
    EXPECT_THAT(left, testing::ElementsAre(EndsWith("/4.mp3")));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/4.mp3"), Not(HasSubstr("/3.mp3"))));
}

INSTANTIATE_TEST_SUITE_P(, AwaitedSongs, testing::Values(kAudioCDTaskClass, kJukeboxCDTaskClass),
                         [](const auto& task) {
                             return task.param == kAudioCDTaskClass ? "AudioCd" : "Jukebox";
                         });

}  // namespace
}  // namespace tovan::brantor
