/*
 * Checks that titles typed into a project stay with the right songs after the files were tagged,
 * renumbered or moved while it was closed. makeProject() saves the titles, tag() and
 * putInAnother() change the files, and the test then moves the folder, opens the project and
 * compares the rows. The member type has to be set first, since the helpers build their file names
 * from it.
 */
#include "platform/testing/second_disk.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// Three songs without tags that somebody has named in the project. While that is closed, they tidy
/// up their music with other programs.
struct TypedTitles : MusicScene {
    // The values serve as column numbers, so their order is that of the list.
    enum Column { title, length, artist };
    // In place, the same file gets new contents; anew, another file takes over its name.
    enum Tags { none, writtenInPlace, writtenAnew };

    TypedTitles() : MusicScene(kAudioCDTaskClass) {}

    std::filesystem::path fileOf(int song) const { return folder / (std::to_string(song) + type); }

    void makeProject() {
        std::vector<std::u16string> songs;
        for (int song = 1; song <= 3; ++song) {
            const std::string name = "Fest/" + fileOf(song).filename().native();
            // The songs last 4, 5 and 6 seconds, so the length column shows which sound a row has
            // found.
            songs.push_back(makeSong(music, name, 3 + song, "", "", "", 300 + 100 * song));
        }
        drop(songs);
        for (int row = 0; row < 3; ++row) {
            SetFocus(list());
            ASSERT_TRUE(list().editLabel(row));
            // Selects the old title, so that typing replaces it instead of adding to it.
            launcher.desktop.tap('A', {VK_CONTROL});
            launcher.desktop.type(u"Lied " + fromUtf8(std::to_string(row + 1)));
            launcher.desktop.tap(VK_RETURN);
        }
        // The project lies beside its songs and so moves with them. Closing it afterwards leaves
        // the files free to change unnoticed.
        ASSERT_TRUE(save(music.path(u"Fest\\mix.zembo")));
        press(u"newproject");
    }
    void tag(Tags how) const {
        if (how == none) return;
        // ffmpeg cannot write to the file it reads, and it picks the format by the extension, so
        // the copy keeps the type.
        const std::filesystem::path tagged = music.host() / ("tagged" + type);
        // The sound is copied unchanged, while the long comment makes the files clearly bigger.
        const std::string tags =
            " -c copy -metadata title=Take -metadata artist=Choir"
            " -metadata comment=" +
            std::string(5000, 'x') + ' ';
        for (int song = 1; song <= 3; ++song) {
            const std::string file = fileOf(song).native();
            // With -v error, ffmpeg prints nothing when it succeeds. A failed ASSERT leaves only
            // this function, which is why the test asks HasFatalFailure() afterwards.
            ASSERT_EQ(outputOf("ffmpeg -v error -y -i " + file + tags + tagged.native()), "");
            if (how == writtenAnew) {
                std::filesystem::rename(tagged, file);
            } else {
                // Opening for writing empties the existing file and fills it again, so it remains
                // the same file on the disk.
                std::ofstream(file, std::ios::binary) << std::ifstream(tagged).rdbuf();
            }
        }
    }
    void putInAnother(Tags how) const {
        // Goes from the last to the first: 3 becomes 4, 2 becomes 3, 1 becomes 2. The other way
        // round, song 1 would overwrite song 2 before that had moved.
        for (int song = 3; song >= 1; --song) {
            if (how == writtenInPlace) {
                // Then each of the very files has the sound of another.
                std::filesystem::copy_file(fileOf(song), fileOf(song + 1),
                                           std::filesystem::copy_options::overwrite_existing);
            } else {
                std::filesystem::rename(fileOf(song), fileOf(song + 1));
            }
        }
        // Takes the name of the first song with 9 seconds of sound, so a row that wrongly follows
        // the name would show 0:09.
        makeSong(music, "Fest/" + fileOf(1).filename().native(), 9, "Opening", "", "", 1000);
    }

    const std::filesystem::path folder = music.host() / "Fest";
    std::string type;
};

TEST_F(TypedTitles, StayWithTheirSongsWhateverBecomesOfTheFiles) {
    const SecondDisk disk(music.host() / "Stick");
    // The folder stays, is renamed on the same disk, or goes to a second disk.
    const std::filesystem::path places[] = {folder, music.host() / "Fest 2026",
                                            disk.content() / "Fest"};
    const struct {
        const char* type;
        Tags tags;
        bool areRenumbered;
    } changes[] = {{".mp3", none, true},
                   {".mp3", writtenInPlace, true},
                   {".mp3", writtenAnew, false},
                   {".mp3", writtenAnew, true},
                   // Its sound comes to another place in the file.
                   {".m4a", writtenAnew, true}};
    boxes.willPressWhenever("but there are copies", IDYES);
    // The one that was added is meant.
    boxes.willPressWhenever("Other files have taken the places", IDNO);
    for (const std::filesystem::path& place : places) {
        for (const auto& [songType, tags, areRenumbered] : changes) {
            SCOPED_TRACE(place.native() + ", " + songType + ", tags " + std::to_string(tags) +
                         (areRenumbered ? ", renumbered" : ""));
            type = songType;
            makeProject();
            tag(tags);
            if (HasFatalFailure()) return;
            if (areRenumbered) putInAnother(tags);
            if (place == places[1]) {
                // Renaming keeps the very files, whereas the copy below makes new ones and the old
                // are removed.
                std::filesystem::rename(folder, place);
            } else if (place != folder) {
                std::filesystem::copy(folder, place);
                removeTree(folder);
            }
            const std::u16string project = fromHostPath((place / "mix.zembo").native());
            open(project);
            EXPECT_THAT(toldOnOpening(), Each(Not(HasSubstr("has changed since"))));
            // The first pass checks the repaired project, saves it and opens it again. The second
            // finds the same rows, and that opening must have had nothing to tell.
            for (const bool isSaved : {false, true}) {
                EXPECT_THAT(column(title), ElementsAre("Lied 1", "Lied 2", "Lied 3"));
                EXPECT_THAT(column(length), ElementsAre("0:04", "0:05", "0:06"));
                // The artist comes from the new tags, while the typed titles hold against the
                // tag's "Take".
                EXPECT_THAT(column(artist), Each(tags == none ? "" : "Choir"));
                if (isSaved) break;
                ASSERT_TRUE(save(project));
                press(u"newproject");
                open(project);
                EXPECT_THAT(toldOnOpening(), IsEmpty());
            }
            press(u"newproject");
            // Clears the place for the next change, whose makeProject() starts over in Fest.
            removeTree(place);
        }
    }
}

}  // namespace
}  // namespace tovan::brantor
