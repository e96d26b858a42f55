/*
 * Plays a user who adds two songs and then meets a question about their files, for both kinds of
 * disc task. One kind of step changes the files so that there is something to ask about, another
 * changes them again while the message box is open. The original files are known by their inode
 * numbers, which outlast a rename, so putRight can bring them back from wherever the steps have
 * moved them. The tests then check that the rows end as they began, or that the recording leaves
 * no song out.
 */
#include <sys/stat.h>

#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// What somebody has in mind who adds two songs, and does something to their files while the
/// program asks about them.
struct AskedSongs : MusicScene, testing::WithParamInterface<GUID> {
    using Step = void (AskedSongs::*)();

    // The numbers are taken before the songs are dropped and before a step can move anything. The
    // project is saved while the right songs are in their places, so opening it later compares the
    // files with these two.
    AskedSongs() : MusicScene(GetParam()) {
        makeSong(music, "Dances/1.wav", 4, "", "", "", 500);
        makeSong(music, "Dances/2.wav", 6, "", "", "", 600);
        // The folder comes before its songs, and putRight depends on this order.
        for (const char* place : {"Dances", "Dances/1.wav", "Dances/2.wav"})
            places_.emplace_back(place, numberOf(music.host() / place));
        drop({music.path(u"Dances\\1.wav"), music.path(u"Dances\\2.wav")});
        EXPECT_TRUE(save(music.path(u"mix.zembo")));
    }

    // What the question is about

    void exchange() {
        // A rename replaces a file that has the new name, so the first song waits under a third
        // name. A second exchange would undo the first.
        move("Dances/1.wav", "Dances/.wav");
        move("Dances/2.wav", "Dances/1.wav");
        move("Dances/.wav", "Dances/2.wav");
    }
    void replace() {
        // The counter gives the removed file a name of its own and is raised before the next line
        // reads it. The first replacement is made with 800 and the second with 900, so one that
        // follows another is a different file again.
        move("Dances/1.wav", ".away/" + std::to_string(++moves_));
        makeSong(music, "Dances/1.wav", 5, "", "", "", 700 + 100 * moves_);
    }
    void leaveOnlyACopy() {
        std::filesystem::create_directory(music.host() / "Backup");
        for (const char* song : {"1.wav", "2.wav"}) {
            const auto copy = music.host() / "Backup" / song;
            std::filesystem::copy(music.host() / "Dances" / song, copy);
            // A copy does not take over the time of its original by itself, so it is set here. Its
            // inode number still differs, and putRight therefore restores the original and not the
            // copy.
            std::filesystem::last_write_time(
                copy, std::filesystem::last_write_time(music.host() / "Dances" / song));
        }
        move("Dances/1.wav", ".away/1.wav");
    }

    // What happens behind it

    void renameFolder() { move("Dances", "Tänze"); }
    void removeFolder() { move("Dances", ".away/Dances"); }
    void putRight() {
        std::filesystem::create_directory(music.host() / ".right");
        // The folder is moved first, with whatever is in it, and the songs are then found inside
        // it or elsewhere and taken out. On the way back the folder must come first again: a song
        // would create a new Dances, and the folder could not be renamed onto one that has a file
        // in it.
        for (const auto& [place, number] : places_) move(find(number), ".right/" + nameOf(number));
        // By now the originals are in .right, so this removes just what the steps have left
        // behind.
        for (const char* other : {"Dances", "Backup", ".away"})
            std::filesystem::remove_all(music.host() / other);
        for (const auto& [place, number] : places_) move(".right/" + nameOf(number), place);
        std::filesystem::remove_all(music.host() / ".right");
    }

    // The outer vector holds columns, not rows: element 0 is the first column from top to bottom.
    // Seven columns are compared.
    std::vector<std::vector<std::string>> rows() const {
        std::vector<std::vector<std::string>> columns;
        for (int index = 0; index < 7; ++index) columns.push_back(column(index));
        return columns;
    }

  private:
    static ino_t numberOf(const std::filesystem::path& file) {
        struct stat found {};
        EXPECT_EQ(stat(file.c_str(), &found), 0) << file;
        return found.st_ino;
    }
    static std::string nameOf(ino_t number) { return std::to_string(number); }
    std::string find(ino_t number) const {
        for (const auto& each : std::filesystem::recursive_directory_iterator(music.host())) {
            if (numberOf(each.path()) == number)
                return std::filesystem::relative(each.path(), music.host());
        }
        ADD_FAILURE() << "it is gone";
        return {};
    }
    // Creates the folders above the target, so a step can name a place such as .away/1 without
    // preparing it.
    void move(const std::string& from, const std::string& to) const {
        std::filesystem::create_directories((music.host() / to).parent_path());
        std::filesystem::rename(music.host() / from, music.host() / to);
    }

    std::vector<std::pair<std::string, ino_t>> places_;
    int moves_ = 0;
};

// Of the twelve pairs of question and change two are skipped, and the other ten run with both
// answers. That makes twenty rounds on the same two files, so each round must leave them as it
// found them.
TEST_P(AskedSongs, AreThoseThatWereAddedWhateverHappensBehindTheQuestion) {
    const auto rowsBefore = rows();
    const struct {
        const char* name;
        Step happens;
    } questions[] = {{"exchanged", &AskedSongs::exchange},
                     {"replaced", &AskedSongs::replace},
                     {"only a copy", &AskedSongs::leaveOnlyACopy}},
      changes[] = {{"put right", &AskedSongs::putRight},
                   {"folder renamed", &AskedSongs::renameFolder},
                   {"replaced once more", &AskedSongs::replace},
                   {"folder removed", &AskedSongs::removeFolder}};
    for (const auto& question : questions) {
        for (const auto& change : changes) {
            // It is still the only one then.
            const bool isSame = question.happens == &AskedSongs::leaveOnlyACopy &&
                                (change.happens == &AskedSongs::renameFolder ||
                                 change.happens == &AskedSongs::replace);
            if (isSame) continue;
            for (const int answer : {IDYES, IDNO}) {
                SCOPED_TRACE(std::string(question.name) + ", then " + change.name + ", answer " +
                             std::to_string(answer));
                (this->*question.happens)();
                // What is to happen must be known before go, which brings up the question. The
                // files change first and the answer is posted after that, so it refers to a state
                // that no longer exists.
                boxes.will([&](HWND box) {
                    (this->*change.happens)();
                    PostMessage(box, WM_COMMAND, answer);
                });
                go();
                const LONG end = finish();
                const auto asked = boxes.take();
                ASSERT_THAT(asked, Not(IsEmpty()));
                // With the right files back there is nothing more to ask, so one box and a
                // complete recording are expected with either answer. After the other changes the
                // files are put right here, for the rows and for the next round.
                if (change.happens == &AskedSongs::putRight) {
                    EXPECT_EQ(end, DLG_Complete) << paneText();
                    EXPECT_EQ(asked.size(), 1u) << testing::PrintToString(asked);
                    EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
                } else {
                    putRight();
                }
                if (end == DLG_Complete) send(CT_Complete_Done);
                EXPECT_TRUE(comesTo([&] { return rows() == rowsBefore; }))
                    << testing::PrintToString(rows());
            }
        }
    }
}

// Nobody answers here: the callback repairs the files and posts nothing. The box has to close by
// itself and the recording has to go on without a second one.
TEST_P(AskedSongs, AreRecordedOnceTheQuestionHasGoneByItself) {
    for (const Step happens :
         {&AskedSongs::exchange, &AskedSongs::replace, &AskedSongs::leaveOnlyACopy}) {
        (this->*happens)();
        boxes.will([&](HWND) { putRight(); });
        go();
        ASSERT_TRUE(comesTo([&] { return pane() == DLG_Complete; })) << paneText();
        EXPECT_EQ(boxes.take().size(), 1u);
        EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
        send(CT_Complete_Done);
    }
}

// The songs change places while no project holds them, and the saved project is opened afterwards.
// Both answers arrive when the files are right again, so neither may alter the rows.
TEST_P(AskedSongs, AreThoseThatWereAddedAlsoWhenTheirProjectIsOpened) {
    const auto rowsBefore = rows();
    for (const int answer : {IDYES, IDNO}) {
        press(u"newproject");
        exchange();
        willChoose(music.path(u"mix.zembo"));
        boxes.will([&](HWND box) {
            putRight();
            PostMessage(box, WM_COMMAND, answer);
        });
        SendMessage(frame(), WM_COMMAND, launcher::menu::kOpen);
        finish();
        EXPECT_EQ(boxes.take().size(), 2u);
        EXPECT_TRUE(comesTo([&] { return rows() == rowsBefore; }))
            << testing::PrintToString(rows());
    }
}

INSTANTIATE_TEST_SUITE_P(, AskedSongs, testing::Values(kAudioCDTaskClass, kJukeboxCDTaskClass),
                         [](const auto& task) {
                             return task.param == kAudioCDTaskClass ? "AudioCd" : "Jukebox";
                         });

}  // namespace
}  // namespace tovan::brantor
