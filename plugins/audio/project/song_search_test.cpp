/*
 * Checks that the rows of a song list keep to their files and folders when these are renamed,
 * moved, copied, exchanged, retagged or on a disk that is away. A test builds a tree in a
 * temporary folder, takes marks of what lies there, changes the tree and lets findMovedFiles()
 * look, then compares the rows' paths, states, contents and offered copies. Marks have to be taken
 * before the change, as they tell a row what it had. Many searches run twice, because a row
 * carries what the last one wrote into it, and the answer must stay the same.
 */
#include "plugins/audio/project/song_search.h"

#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/testing/second_disk.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// Its files all have one time, as copies do that a file manager has made.
class CopiedFiles : public TemporaryFolder {
  public:
    // Sets the time after the content, because writing changes it. Files of equal length then
    // differ in nothing but their content, their name and their identity on the disk, so a test
    // that wants another time has to set it after this call.
    void write(const std::string& file, const std::string& content) const {
        TemporaryFolder::write(file, content);
        std::filesystem::last_write_time(host() / file, time_);
    }

  private:
    // Taken once, when the fixture is made, so that files written at different moments of a test
    // still have equal times. Tests that shift a time reckon from this one.
    const std::filesystem::file_time_type time_ = std::filesystem::file_time_type::clock::now();
};

// GoogleTest makes a new fixture for each test, so a test starts with an empty folder and a time
// of its own. Within one test the tree stays, which is why loops over cases remove what the last
// case left.
struct SongSearch : testing::Test {
    /// A song that was there, and is there no more.
    Track::Content lost(std::u16string_view path, const std::string& content) const {
        // The scratch file is overwritten by the next call, and nothing is ever written at the
        // path that the row names. The mark therefore has the size, time and content of the song,
        // but the identity of the scratch file. That file still lies in the root during the search
        // and must not be offered.
        disk.write(".original", content);
        // Without content the row gets an empty mark, as a song of which nothing is known but its
        // path. Such a one must stay where it is, though a file of its name may be found.
        const SongMark mark = content.empty() ? SongMark() : markOf(disk.path(u".original"));
        return {.source = disk.path(path), .mark = mark};
    }
    /// Where a song is found that had this content.
    std::u16string found(std::u16string_view path, const std::string& content) const {
        // Gives the path asked for when nothing was found, so a test expects that same path for a
        // miss. A copy that is merely offered leaves the row's path alone, hence foundAt is taken
        // before it.
        const Track::Content song = lost(path, content);
        Track row{.path = song.source, .file = {.mark = song.mark}};
        findMovedFiles({&row, 1}, today);
        return row.hasCopy() ? row.foundAt : row.path;
    }

    /// A folder that held these, each of which has its name for its content.
    Track row(std::u16string_view folder, std::initializer_list<const char*> songs) const {
        // The row gets no mark for the folder itself, so it can be recognised only by its songs.
        // Tests in which the folder was renamed have to set file.mark themselves.
        Track made{.path = disk.path(folder), .isFolder = true};
        for (const char* song : songs) {
            const std::u16string place = fromUtf8(song);
            // The name may have a subfolder in it, such as Musik\b.mp3. The whole of it is then
            // the content and the place, and is added to the folder's path for the source.
            Track::Content file = lost(std::u16string(folder) + u'\\' + place, song);
            file.place = place;
            made.contents.push_back(file);
        }
        return made;
    }

    /// Of a folder that has another name since.
    SongMark renamed(const std::string& before, const std::string& now) const {
        // The folder is marked while it is empty and still has its first name; the mark then
        // belongs to the folder that has the new one. Songs must be written after this, and below
        // the new name. The new parent has to exist, since just the old path is created.
        std::filesystem::create_directories(disk.host() / before);
        const SongMark mark = markOfFolder(fromHostPath((disk.host() / before).native()));
        std::filesystem::rename(disk.host() / before, disk.host() / now);
        return mark;
    }

    // Has to be declared before the places, which are made from its paths: members are initialised
    // in the order of their declaration.
    const CopiedFiles disk;
    // The project's folder, the home and the music folder as they are now. The project lies on
    // another stick than the home, so that a search can go by either surrounding. Rows have paths
    // with backslashes, while the tree is written with slashes.
    const SongPlaces today{disk.path(u"stick 2\\Anna 2026"), disk.path(u"homes\\ida"),
                           disk.path(u"homes\\ida\\Musik")};
};

// A row here has no identity that would lead to the file, as its mark comes from the scratch file.
// What finds the song is its name, its content and the folders around the lost path and around
// today's places.
TEST_F(SongSearch, FindsASongWhereverItWasTidiedTo) {
    for (const char* song :
         {"homes/ida/Musik/Pop/a.mp3", "homes/ida/Musik/Track 01.mp3",
          "homes/ida/Musik/Bremen/Album Neu/CD 1/g.mp3", "homes/ida/Partys/01 Remix.mp3",
          "homes/ida/.cache/trash/h.mp3", "stick/b.mp3", "stick 2/Anna 2026/Live/d.mp3",
          "stick 2/Songs/e.mp3", "server/Jazz/Ella/i.mp3"}) {
        // The path is also the content, so two of these songs cannot be mistaken for each other,
        // and a case names the song it means by its path.
        disk.write(song, song);
    }
    // Has the name of a song in the music folder but another content. The case that looks for
    // "Anna's" must pass over the one in the music folder and end in the project's folder.
    disk.write("stick 2/Anna 2026/Track 01.mp3", "Anna's");
    // Leads from the music folder back to the root of the tree. A walk that followed it would come
    // to the same folders again, under ever longer paths.
    std::filesystem::create_directory_symlink(disk.host(), disk.host() / "homes/ida/Musik/circle");
    struct {
        std::u16string_view named;
        std::string content;
        std::u16string_view found;
    } const cases[] = {
        // The music folder has another name, or the home, or its place
        {u"homes\\ida\\Music\\Pop\\a.mp3", "homes/ida/Musik/Pop/a.mp3",
         u"homes\\ida\\Musik\\Pop\\a.mp3"},
        {u"old disk\\ida\\Music\\a.mp3", "homes/ida/Musik/Pop/a.mp3",
         u"homes\\ida\\Musik\\Pop\\a.mp3"},
        // Sorted into other folders
        {u"homes\\ida\\Downloads\\Album Neu\\g.mp3", "homes/ida/Musik/Bremen/Album Neu/CD 1/g.mp3",
         u"homes\\ida\\Musik\\Bremen\\Album Neu\\CD 1\\g.mp3"},
        {u"server\\Jazz\\Ella\\Live\\i.mp3", "server/Jazz/Ella/i.mp3",
         u"server\\Jazz\\Ella\\i.mp3"},
        // The project's folder, or the disk that it is on
        {u"homes\\ida\\Anna\\Track 01.mp3", "Anna's", u"stick 2\\Anna 2026\\Track 01.mp3"},
        {u"stick 1\\Anna\\Live\\d.mp3", "stick 2/Anna 2026/Live/d.mp3",
         u"stick 2\\Anna 2026\\Live\\d.mp3"},
        {u"stick 1\\Songs\\e.mp3", "stick 2/Songs/e.mp3", u"stick 2\\Songs\\e.mp3"},
        // Another song of that name, a copy with another name, one that could be any, and one that
        // was thrown away
        {u"homes\\ida\\Berta\\Track 01.mp3", "Berta's", u"homes\\ida\\Berta\\Track 01.mp3"},
        {u"homes\\ida\\Musik\\Remix.mp3", "homes/ida/Partys/01 Remix.mp3",
         u"homes\\ida\\Musik\\Remix.mp3"},
        {u"homes\\ida\\Music\\b.mp3", "", u"homes\\ida\\Music\\b.mp3"},
        {u"homes\\ida\\Music\\h.mp3", "homes/ida/.cache/trash/h.mp3", u"homes\\ida\\Music\\h.mp3"},
    };
    // For a miss the two paths are the same. With "Berta's", two songs named Track 01.mp3 are
    // there and the scratch file has the very content, and yet the row must keep its place.
    for (const auto& each : cases) {
        EXPECT_EQ(found(each.named, each.content), disk.path(each.found)) << toUtf8(each.named);
    }
}

TEST_F(SongSearch, FindsASongThatWasRetaggedAndMovedSinceItsProjectWasSaved) {
    std::string sound;
    // Gives bytes that depend on their place: for place 100, 10000 >> 4 is 625, and the low eight
    // bits of that are 113. They repeat after 2048 places, because the square shifted by four
    // grows by a multiple of 256 then. Cuts in this sound should be chosen with that in mind.
    for (unsigned place = 0; place < 4096; ++place) sound += static_cast<char>(place * place >> 4);
    // The first has longer tags in front, 4106 bytes instead of 4104. The second has the old tags
    // moved to the end, so its size and its time are those of the original and the sound merely
    // starts eight bytes earlier.
    for (const std::string& retagged : {"Other tags" + sound, sound + "Old tags"}) {
        disk.write("homes/ida/Musik/a.mp3", "Old tags" + sound);
        Track song{.path = disk.path(u"homes\\ida\\Musik\\a.mp3")};
        song.file.mark = markOf(song.path);
        // Without the identity of the file, a song that has got another name, another folder and
        // other tags at once has no link left to its row, so there would be nothing to test.
        if (song.file.mark.file == 0) GTEST_SKIP() << "this disk does not tell its files apart";
        // In its place, as many tag editors do.
        disk.write("homes/ida/Musik/a.mp3", retagged);
        // A wrong candidate in the very folder that the song moves to. It has half of the sound
        // behind other words, and must not be taken for a retagged song.
        disk.write("homes/ida/Musik/Pop/b.mp3", "Another song" + sound.substr(2048));
        // In the second round this replaces the file that the first has left there, so the folder
        // again holds one right song and one wrong one.
        std::filesystem::rename(disk.host() / "homes/ida/Musik/a.mp3",
                                disk.host() / "homes/ida/Musik/Pop/01 A.mp3");
        findMovedFiles({&song, 1}, today);
        EXPECT_EQ(song.path, disk.path(u"homes\\ida\\Musik\\Pop\\01 A.mp3"));
    }
}

// Both versions have one name and 8192 bytes, and differ in their first 100 bytes and in their
// time. Neither a lone song nor a folder may take the other version for its own.
TEST_F(SongSearch, AnotherVersionOfASongNeverStandsInForIt) {
    const std::filesystem::path music = disk.host() / "homes/ida/Musik";
    const std::u16string path = disk.path(u"homes\\ida\\Musik\\New\\02 Solo.wav");
    std::string sound;
    for (unsigned place = 0; place < 8192; ++place) sound += static_cast<char>(place * place >> 4);
    const auto makeBoth = [&] {
        removeTree(music);
        disk.write("homes/ida/Musik/Old/02 Solo.wav", sound);
        // Gives the older version another time than write() does, so the two differ in this as
        // well. It must be set after the writing.
        std::filesystem::last_write_time(music / "Old/02 Solo.wav", {});
        // Somebody has cut a cough.
        disk.write("homes/ida/Musik/New/02 Solo.wav", std::string(100, '\0') + sound.substr(100));
    };
    // Reads the mark when it is called, not when it is defined, so it has to be called while the
    // file is still at that path.
    const auto song = [&] { return Track{.path = path, .file = {.mark = markOf(path)}}; };
    // Begins without contents and lets a search fill them from the disk, so the marks of its songs
    // are those of the real files.
    const auto folder = [&](const char16_t* name) {
        Track made{.path = disk.path(u"homes\\ida\\Musik") + u'\\' + name, .isFolder = true};
        findMovedFiles({&made, 1}, today);
        return made;
    };
    makeBoth();
    Track rows[] = {song(), folder(u"New")};
    // The second list has the folder of the older version as a row. A song of the same name and
    // size lies in it, so the lost one would be called merged if these were enough.
    Track merged[] = {song(), folder(u"Old")};
    std::filesystem::remove_all(music / "New");
    findMovedFiles(rows, today);
    findMovedFiles(merged, today);
    for (const Track& row : {rows[0], merged[0]}) {
        EXPECT_EQ(row.path, path);
        EXPECT_EQ(row.state, SongState::gone);
    }
    // The folder row keeps its lost folder and its song's source too, rather than going over to
    // Old, whose song has the same name and length.
    EXPECT_EQ(rows[1].path, parentFolder(path));
    EXPECT_EQ(rows[1].contents.front().source, path);
    EXPECT_NE(rows[1].contents.front().state, SongState::there);

    makeBoth();
    Track renamed = song();
    // The copy has the old name, the content and the time of the song, while the song itself gets
    // another name in its old folder. The row must follow the file and not the name.
    disk.write("homes/ida/Musik/Copies/02 Solo.wav", disk.read("homes/ida/Musik/New/02 Solo.wav"));
    std::filesystem::rename(music / "New/02 Solo.wav", music / "New/02 Solo (no cough).wav");
    findMovedFiles({&renamed, 1}, today);
    EXPECT_EQ(toHostPath(renamed.path), music / "New/02 Solo (no cough).wav");
}

TEST_F(SongSearch, ASongInAnotherRowsFolderStaysOnTheDiscWhateverItsTags) {
    const std::string song = "homes/ida/Musik/Mix/a.mp3";
    disk.write(song, "a.mp3");
    const Track::Content moved = lost(u"homes\\ida\\Musik\\a.mp3", "a.mp3");
    Track rows[] = {{.path = moved.source, .file = {.mark = moved.mark}},
                    {.path = disk.path(u"homes\\ida\\Musik\\Mix"), .isFolder = true}};
    // FAT has nothing else that lasts.
    rows[0].file.mark.file = 0;
    // The song's row names a path where nothing is, and the folder's row has a file with its
    // content. Together they make the song merged: it is in the list already, through the folder.
    findMovedFiles(rows, today);
    ASSERT_EQ(rows[0].state, SongState::merged);
    // The time changes as it would when tags are written. The row has no identity to go by here,
    // so the second look must still know the file that the first one found.
    std::filesystem::last_write_time(disk.host() / song, {});
    findMovedFiles(rows, today);
    EXPECT_EQ(rows[0].state, SongState::merged);

    // Not where that folder leaves it out, or is in the list no more.
    const std::u16string now = disk.path(u"homes\\ida\\Musik\\Mix\\a.mp3");
    // A copy of the row is looked at without the folder's row. With nobody else in the list to
    // have the song, it counts as there, at its new path.
    Track alone = rows[0];
    findMovedFiles({&alone, 1}, today);
    rows[1].contents.clear();
    // The folder is told to leave out this file, as it is now. It then has the song no longer, so
    // the song's own row must have it again.
    rows[1].leftOut[now] = stampOf(now).value();
    findMovedFiles(rows, today);
    for (const Track& track : {alone, rows[0]}) {
        EXPECT_EQ(track.state, SongState::there);
        EXPECT_EQ(track.path, now);
    }
}

/// Of a mastered song, with a backup that has its size and its time.
TEST_F(SongSearch, NoSongIsExchangedUnlessItsUserSaysSo) {
    const std::filesystem::path home = disk.host() / "homes/ida";
    // Makes the target's folder first, as a rename fails without it. A file that has the target's
    // name already is replaced.
    const auto move = [&](const char* from, const char* to) {
        std::filesystem::create_directories((home / to).parent_path());
        std::filesystem::rename(home / from, home / to);
    };
    std::string sound;
    for (unsigned place = 0; place < 8192; ++place) sound += static_cast<char>(place * place >> 4);
    // The first 6000 of 8192 bytes are those of the song, followed by 100 zeros. This version is
    // close enough to pass for the song with other tags where nothing else speaks against it,
    // whereas "louder" has nothing in common with it.
    const std::string faded = sound.substr(0, 6000) + std::string(100, '\0');
    const auto put = [&](const char* file, const std::string& content) {
        disk.write(std::string("homes/ida/") + file, content);
    };
    /// As a program that writes another file first.
    const auto saveAnew = [&](const std::string& content) {
        // The new content gets a file of its own, which then takes the name. The path stays while
        // the identity changes, unlike with a plain put(), which writes to the name directly.
        put(".new", content);
        move(".new", "Live/oma.wav");
    };
    struct Case {
        const char* name;
        // Run in this order on a fresh tree. When the row is watched, a search follows each step,
        // so the row may learn something in between that a single search at the end cannot know.
        std::vector<std::function<void()>> steps;
        // The path that the row must have in the end, below the home. It stays at the old place
        // where another file has taken the name, even if the song itself is found elsewhere.
        const char* now = "Live/oma.wav";
        SongState state = SongState::replaced;
        /// What its user may mean instead.
        const char* foundAt = "";
        /// Else both may be the song with other tags.
        bool mustBeSeen = false;
    } const cases[] = {
        {"edited", {[&] { put("Live/oma.wav", "louder"); }}},
        {"saved anew", {[&] { saveAnew("louder"); }}},
        {"faded out, and its folder renamed",
         {[&] { saveAnew(faded); }, [&] { move("Live", "Live 2020"); }},
         "Live 2020/oma.wav",
         SongState::there},
        {"saved anew, and its folder renamed",
         {[&] { saveAnew("louder"); }, [&] { move("Live", "Live 2020"); }},
         "Live 2020/oma.wav"},
        {"edited, and moved",
         {[&] { put("Live/oma.wav", "louder"); }, [&] { move("Live/oma.wav", "Best/1.wav"); }},
         "Best/1.wav"},
        {"deleted",
         {[&] { std::filesystem::remove(home / "Live/oma.wav"); }},
         "Live/oma.wav",
         SongState::gone,
         "Copies/oma.wav"},
        {"deleted, and exported anew",
         {[&] { std::filesystem::remove(home / "Live/oma.wav"); }, [&] { saveAnew("louder"); }}},
        {"deleted, and restored",
         {[&] { std::filesystem::remove(home / "Live/oma.wav"); },
          [&] { put("Live/oma.wav", sound); }},
         "Live/oma.wav",
         SongState::there},
        {"kept under another name, and exported anew",
         {[&] { move("Live/oma.wav", "Old/oma 1.wav"); }, [&] { saveAnew("louder"); }},
         "Live/oma.wav",
         SongState::replaced,
         "Old/oma 1.wav"},
        {"moved, and an older one restored",
         {[&] { move("Live/oma.wav", "Final/oma.wav"); }, [&] { saveAnew(faded); }},
         "Live/oma.wav",
         SongState::replaced,
         "Final/oma.wav",
         true},
        {"renamed, and an older one restored",
         {[&] { move("Live/oma.wav", "Live/final.wav"); }, [&] { saveAnew(faded); }},
         "Live/oma.wav",
         SongState::replaced,
         "Live/final.wav"},
        {"moved with its album, whose name another one has",
         {[&] { move("Live", "Live 2020"); }, [&] { move("Other", "Live"); }},
         "Live 2020/oma.wav",
         SongState::there},
        {"moved, and back",
         {[&] { move("Live", "Live 2020"); }, [&] { move("Live 2020", "Live"); }},
         "Live/oma.wav",
         SongState::there},
    };
    for (const Case& each : cases) {
        // It makes no difference what somebody has seen meanwhile.
        for (const bool isWatched : {false, true}) {
            // With the song moved and a faded version under its old name, both may be the song
            // with other tags. Only a search between the two steps lets the row know which one it
            // was, so the case makes no sense unwatched.
            if (each.mustBeSeen && !isWatched) continue;
            SCOPED_TRACE(std::string(each.name) + (isWatched ? ", while open" : ""));
            removeTree(disk.host() / "homes");
            put("Live/oma.wav", sound);
            // Has the song's name, size, time and content from the start. It may be offered when
            // the song is deleted, but must not be when the song was merely edited in its place.
            put("Copies/oma.wav", sound);
            put("Other/oma.wav", "other");
            const std::u16string path = disk.path(u"homes\\ida\\Live\\oma.wav");
            Track song{.path = path, .file = {.mark = markOf(path)}};
            if (song.file.mark.file == 0) GTEST_SKIP() << "this disk does not tell its files apart";
            for (const auto& step : each.steps) {
                step();
                if (isWatched) findMovedFiles({&song, 1}, today);
            }
            // The second look starts from the path, mark and state that the first has left in the
            // row. An exchange that was refused once must not happen then.
            for (int look = 0; look < 2; ++look) {
                findMovedFiles({&song, 1}, today);
                EXPECT_EQ(toHostPath(song.path), (home / each.now).native());
                EXPECT_EQ(song.state, each.state);
                // foundAt counts only where the row offers a copy or has been displaced by another
                // file. In the other cases it is compared as if it were empty.
                const bool isFound = song.hasCopy() || song.isDisplaced();
                EXPECT_EQ(isFound ? toHostPath(song.foundAt) : "",
                          *each.foundAt ? (home / each.foundAt).native() : "");
            }
        }
    }
}

TEST_F(SongSearch, AFolderThatWasRestoredIsKnownByItsSongs) {
    const std::filesystem::path home = disk.host() / "homes/ida";
    std::vector<Track> rows;
    for (const char* name : {"a.wav", "b.wav", "c.wav"}) {
        disk.write(std::string("homes/ida/Live/") + name, name);
        const std::u16string path = joinPath(disk.path(u"homes\\ida\\Live"), fromUtf8(name));
        rows.push_back({.path = path, .file = {.mark = markOf(path)}});
    }
    if (rows[0].file.mark.folder == 0) GTEST_SKIP() << "this disk does not tell its folders";
    // The old folder is kept under a hidden name rather than deleted. Its inodes stay in use, so
    // the copies that take its place surely have others.
    std::filesystem::rename(home / "Live", home / ".old");
    std::filesystem::copy(home / ".old", home / "Live");
    // Restored like its neighbours, but with other content: six bytes where "b.wav" had five. Its
    // neighbours still show that the folder is the old one.
    disk.write("homes/ida/Live/b.wav", "louder");
    // Looked at on a copy and without its neighbours, so that this search leaves nothing in the
    // row that the next ones use.
    Track alone = rows[1];
    findMovedFiles({&alone, 1}, today);
    EXPECT_EQ(alone.state, SongState::replaced) << "nothing tells it from that of another stick";
    for (int look = 0; look < 2; ++look) {
        findMovedFiles(rows, today);
        EXPECT_EQ(rows[0].state, SongState::there);
        EXPECT_EQ(rows[1].state, SongState::replaced);
    }
}

/// Its files and folders have other inodes then, as those of another stick of the same name have.
TEST_F(SongSearch, WhatIsThereIsNeverNotFoundThoughItsFolderWasRestored) {
    const std::filesystem::path dances = disk.host() / "homes/ida/Tanz";
    const auto put = [&](const char* song, const std::string& content) {
        disk.write(std::string("homes/ida/Tanz/Foxtrott/") + song, content);
    };
    const auto rename = [&](const char* from, const char* to) {
        std::filesystem::rename(dances / "Foxtrott" / from, dances / "Foxtrott" / to);
    };
    // Turns the three names round: afterwards 21 holds the song of 22, 22 that of 23, and 23 that
    // of 21. So the row of 21.mp3 has to be offered 23.mp3, that of 22.mp3 has 21.mp3, and that of
    // 23.mp3 has 22.mp3. The interim name keeps the first rename from overwriting a song.
    const auto renumber = [&] {
        rename("21.mp3", "new.mp3");
        rename("22.mp3", "21.mp3");
        rename("23.mp3", "22.mp3");
        rename("new.mp3", "23.mp3");
    };
    const struct {
        const char* name;
        // Either one row for the folder or three for its songs. As a folder, the same renumbering
        // is no loss at all, since whatever lies in there belongs to the row.
        bool isFolder;
        // Followed by a search, so the rows know of it. What happens while closed is seen only
        // after the folder has been restored with other inodes.
        std::function<void()> whileOpen;
        std::function<void()> whileClosed;
        std::vector<SongState> now;
        /// Where the songs are that others have displaced.
        std::vector<const char*> foundAt{"", "", ""};
    } cases[] = {
        {"as it was", true, [] {}, [] {}, {SongState::there}},
        {"renumbered", true, [] {}, renumber, {SongState::there}},
        {"with other music",
         true,
         [] {},
         [&] {
             for (const char* song : {"21.mp3", "22.mp3", "23.mp3"})
                 put(song, std::string("other ") + song);
         },
         {SongState::replaced}},
        {"songs as they were", false, [] {}, [] {}, std::vector(3, SongState::there)},
        {"renumbered songs",
         false,
         [] {},
         renumber,
         std::vector(3, SongState::replaced),
         {"23.mp3", "21.mp3", "22.mp3"}},
        {"a renamed song that has changed places with another",
         false,
         [&] { rename("21.mp3", "24.mp3"); },
         [&] {
             // The row of 21.mp3 has followed its song to 24.mp3 before. Now 24 holds the song of
             // 22 and 22 that of 21, so each of the two rows finds the other's song at its path,
             // and its own at the other's.
             rename("24.mp3", "new.mp3");
             rename("22.mp3", "24.mp3");
             rename("new.mp3", "22.mp3");
         },
         {SongState::replaced, SongState::replaced, SongState::there},
         {"22.mp3", "24.mp3", ""}},
        {"a song with the name of another that was deleted",
         false,
         [] {},
         [&] {
             // Overwrites the song of 22.mp3, which is nowhere then. Its row is taken, as its name
             // has the song of another row, while the row of 21.mp3 is replaced and can be offered
             // 22.mp3.
             rename("21.mp3", "22.mp3");
             put("21.mp3", "other 21");
             put("23.mp3", "other 23");
         },
         {SongState::replaced, SongState::taken, SongState::replaced},
         {"22.mp3", "", ""}},
        {"songs behind one that was put in",
         false,
         [] {},
         [&] {
             // Works from the last number backwards, so that no song is overwritten before it has
             // moved on. The row of 22.mp3 is then offered 23.mp3, and that of 23.mp3 is offered
             // 24.mp3.
             rename("23.mp3", "24.mp3");
             rename("22.mp3", "23.mp3");
             put("22.mp3", "other 22");
         },
         {SongState::there, SongState::replaced, SongState::replaced},
         {"", "23.mp3", "24.mp3"}},
    };
    // Runs each case twice, first with the times kept and then without. Run 5, for example, is
    // case 5 / 2 = 2, and 5 % 2 = 1 makes it the one with other times.
    for (std::size_t run = 0; run < 2 * std::size(cases); ++run) {
        const auto& each = cases[run / 2];
        const bool keepsTimes = run % 2 == 0;
        SCOPED_TRACE(each.name + std::string(keepsTimes ? "" : ", with other times"));
        removeTree(dances);
        std::vector<Track> rows;
        for (const char* song : {"21.mp3", "22.mp3", "23.mp3"}) {
            // All three have six bytes and one time, so after the restoring nothing but their
            // content tells them apart.
            put(song, song);
            const std::u16string path =
                joinPath(disk.path(u"homes\\ida\\Tanz\\Foxtrott"), fromUtf8(song));
            if (!each.isFolder) rows.push_back({.path = path, .file = {.mark = markOf(path)}});
        }
        if (each.isFolder)
            rows.push_back({.path = disk.path(u"homes\\ida\\Tanz\\Foxtrott"), .isFolder = true});
        each.whileOpen();
        // Lets the rows learn the state before the change. A folder row gets its contents and its
        // mark here, without which it would not know later what it had.
        findMovedFiles(rows, today);
        if (rows[0].file.mark.folder == 0) GTEST_SKIP() << "this disk does not tell its folders";
        each.whileClosed();
        const std::filesystem::path before = disk.host() / ".before";
        // As long as the old tree exists its inodes are in use, so the copies made from it cannot
        // get the same ones. Deleting it first would let the disk give them out again.
        std::filesystem::rename(dances, before);
        std::filesystem::create_directories(dances / "Foxtrott");
        for (const auto& song : std::filesystem::directory_iterator(before / "Foxtrott")) {
            const std::filesystem::path copy = dances / "Foxtrott" / song.path().filename();
            std::filesystem::copy(song, copy);
            // A copy made by the standard library does not take over the time of its source, so it
            // has to be set by hand where a case wants it.
            if (keepsTimes) std::filesystem::last_write_time(copy, song.last_write_time());
        }
        // Gone before the search, so the songs can be found in the restored folder alone.
        removeTree(before);
        for (int look = 0; look < 3; ++look) {
            findMovedFiles(rows, today);
            // Only where the second row has an offer. The cases with a folder have a single row,
            // so their second foundAt must stay empty, or rows[1] would not exist.
            if (look == 2 && *each.foundAt[1]) {
                // One of them is taken as it is now, and the others are still offered.
                rows[1].file.mark = markOf(rows[1].path);
                findMovedFiles(rows, today);
                EXPECT_EQ(rows[1].state, SongState::there);
                EXPECT_EQ(toUtf8(fileName(rows[0].foundAt)), each.foundAt[0]);
                continue;
            }
            for (std::size_t row = 0; row < rows.size(); ++row) {
                EXPECT_EQ(rows[row].state, each.now[row]) << row;
                EXPECT_EQ(toUtf8(fileName(rows[row].foundAt)), each.foundAt[row]) << row;
                for (const Track::Content& song : rows[row].contents)
                    EXPECT_EQ(song.state, each.now[row]) << toUtf8(song.place);
            }
        }
    }
}

/// And has come here with its project.
TEST_F(SongSearch, AFolderIsKnownWhateverTagsItsSongsHaveGotElsewhere) {
    std::string sound;
    for (unsigned place = 0; place < 8192; ++place) sound += static_cast<char>(place * place >> 4);
    const std::string longTags(3000, 't');
    // Three letters and 125 spaces make the 128 bytes of an ID3v1 tag, which stands at the end of
    // a file.
    const std::string id3v1 = "TAG" + std::string(125, ' ');
    const struct {
        const char* name;
        std::string now;
        SongState state = SongState::there;
    } cases[] = {
        {"in front", longTags + sound},
        {"behind", "tags" + sound + longTags},
        {"both", longTags + sound + id3v1},
        {"another song", "tags" + sound.substr(0, 4000) + longTags, SongState::replaced},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        removeTree(disk.host() / "stick");
        disk.write("stick/Ball/a.mp3", "tags" + sound);
        Track folder{.path = disk.path(u"stick\\Ball"), .isFolder = true};
        // The row starts with a path alone. This search gives it the mark of the folder and that
        // of the song, which are compared with the other folder later.
        findMovedFiles({&folder, 1}, today);
        if (!folder.file.mark) GTEST_SKIP() << "this disk does not tell its folders";
        // Put aside instead of deleted, so that the folder and the song written next have other
        // inodes, as on another disk. It can be removed only when the case is over.
        std::filesystem::rename(disk.host() / "stick", disk.host() / ".before");
        disk.write("stick/Ball/a.mp3", each.now);
        // Asked before the next search, while the row still has the marks of the old folder.
        // Retagged songs must still count as the row's own, a different song must not.
        EXPECT_EQ(isOthersFolder(folder), each.state == SongState::replaced);
        findMovedFiles({&folder, 1}, today);
        ASSERT_EQ(folder.contents.size(), 1u);
        EXPECT_EQ(folder.contents[0].state, each.state);
        removeTree(disk.host() / ".before");
    }
}

TEST_F(SongSearch, TwoVersionsThatHaveChangedPlacesAreToldApart) {
    const std::filesystem::path home = disk.host() / "homes/ida";
    std::string sound;
    for (unsigned place = 0; place < 8192; ++place) sound += static_cast<char>(place * place >> 4);
    disk.write("homes/ida/album.wav", sound);
    // The shorter version is the first 7000 bytes of the longer one, so both begin alike. That is
    // why the test needs a disk that tells files by their identity.
    disk.write("homes/ida/radio.wav", sound.substr(0, 7000));
    std::vector<Track> rows;
    for (const char16_t* name : {u"album.wav", u"radio.wav"}) {
        const std::u16string path = joinPath(disk.path(u"homes\\ida"), name);
        rows.push_back({.path = path, .file = {.mark = markOf(path)}});
    }
    if (rows[0].file.mark.file == 0) GTEST_SKIP() << "this disk does not tell its files apart";
    // A third name is needed for the exchange, since renaming one straight to the other's name
    // would overwrite it.
    std::filesystem::rename(home / "album.wav", home / "other.wav");
    std::filesystem::rename(home / "radio.wav", home / "album.wav");
    std::filesystem::rename(home / "other.wav", home / "radio.wav");
    findMovedFiles(rows, today);
    // Both names still exist, so no row is gone. Each is marked as displaced and offered the path
    // of the other, while neither path changes by itself.
    for (const Track& row : rows) EXPECT_TRUE(row.isDisplaced());
    EXPECT_EQ(rows[0].foundAt, rows[1].path);
    EXPECT_EQ(rows[1].foundAt, rows[0].path);
}

TEST_F(SongSearch, ASongWaitsForItsDiskWhateverItsCopiesBecome) {
    disk.write("stick/Live/a.mp3", "song");
    disk.write("homes/ida/Copies/a.mp3", "song");
    const std::u16string place = disk.path(u"stick\\Live\\a.mp3");
    Track song{.path = place, .file = {.mark = markOf(place)}};
    // Checks with each look that the row keeps its path. An offered copy must never become the
    // row's place by a search alone.
    const auto look = [&] {
        findMovedFiles({&song, 1}, today);
        EXPECT_EQ(song.path, place);
        return song.state;
    };
    // A hidden name stands for the disk that was unplugged: its path is empty, and what lies below
    // .away must not be found.
    std::filesystem::rename(disk.host() / "stick", disk.host() / ".away");
    EXPECT_EQ(look(), SongState::gone);
    EXPECT_TRUE(song.hasCopy());
    // The offer was made by the search before, and has to be withdrawn when the copy no longer has
    // the song's content.
    disk.write("homes/ida/Copies/a.mp3", "edited");
    EXPECT_EQ(look(), SongState::gone);
    EXPECT_FALSE(song.hasCopy());
    // The song is changed while its disk is away. Once it is back, the row sees another file
    // content at its old path, which makes it replaced and no longer gone.
    disk.write(".away/Live/a.mp3", "edited elsewhere");
    std::filesystem::rename(disk.host() / ".away", disk.host() / "stick");
    EXPECT_EQ(look(), SongState::replaced);
}

TEST_F(SongSearch, ASongThatWasRenamedStaysKnownWhileItsDiskIsAway) {
    const std::filesystem::path stick = disk.host() / "stick";
    const std::filesystem::path away = disk.host() / ".away";
    std::string sound;
    for (unsigned place = 0; place < 8192; ++place) sound += static_cast<char>(place * place >> 4);
    // Deletes the file before it writes the new one, as a program does that saves anew. The name
    // stays, while the content has other tags in front of the same sound.
    const auto retag = [&] {
        std::filesystem::remove(away / "Waltzes/Vienna.mp3");
        disk.write(".away/Waltzes/Vienna.mp3", "other tags" + sound);
    };
    const auto reuseFirstName = [&] { disk.write(".away/Waltzes/04.mp3", "another song"); };
    const struct {
        const char* name;
        std::function<void()> meanwhile;
        // Below the stick. Where another song has the first name and the retagged one is still
        // there under its later name, the row is expected at the first name, with the later one as
        // its offer.
        const char* now = "Waltzes/Vienna.mp3";
        SongState state = SongState::there;
        /// What its user may mean instead.
        const char* foundAt = "";
    } cases[] = {
        {"as it was", [] {}},
        {"retagged", retag},
        {"retagged, while another has its first name", [&] { retag(), reuseFirstName(); },
         "Waltzes/04.mp3", SongState::replaced, "Waltzes/Vienna.mp3"},
        {"deleted, while another has its first name",
         [&] { std::filesystem::remove(away / "Waltzes/Vienna.mp3"), reuseFirstName(); },
         "Waltzes/Vienna.mp3", SongState::gone},
        {"in a folder with another name",
         [&] { std::filesystem::rename(away / "Waltzes", away / "Grandma"); },
         "Grandma/Vienna.mp3"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        removeTree(stick);
        disk.write("stick/Waltzes/04.mp3", "tags" + sound);
        const std::u16string first = disk.path(u"stick\\Waltzes\\04.mp3");
        Track song{.path = first, .file = {.mark = markOf(first)}};
        if (song.file.mark.file == 0) GTEST_SKIP() << "this disk does not tell its files apart";
        std::filesystem::rename(stick / "Waltzes/04.mp3", stick / "Waltzes/Vienna.mp3");
        // The row must have followed the first renaming before the disk goes away; otherwise it
        // would know nothing but the first name.
        findMovedFiles({&song, 1}, today);
        const std::u16string renamed = disk.path(u"stick\\Waltzes\\Vienna.mp3");
        ASSERT_EQ(song.path, renamed);

        std::filesystem::rename(stick, away);
        // While the disk is away the row must neither return to its first name nor be reported as
        // moved, however often somebody looks.
        for (int look = 0; look < 2; ++look) {
            EXPECT_TRUE(findMovedFiles({&song, 1}, today).empty()) << "its project has not changed";
            EXPECT_EQ(song.path, renamed);
            EXPECT_EQ(song.state, SongState::gone);
        }
        // Works on the tree under its hidden name, so it must run before the disk comes back.
        each.meanwhile();
        std::filesystem::rename(away, stick);
        findMovedFiles({&song, 1}, today);
        EXPECT_EQ(toHostPath(song.path), (stick / each.now).native());
        EXPECT_EQ(song.state, each.state);
        EXPECT_EQ(song.foundAt.empty() ? "" : toHostPath(song.foundAt),
                  *each.foundAt ? (stick / each.foundAt).native() : "");
    }
}

/// Such as those of the members of a choir, with the names that their recorders give.
TEST_F(SongSearch, SticksOfOneNameHaveEachTheirOwnMusic) {
    const std::filesystem::path place = disk.host() / "sticks/NO NAME";
    const std::filesystem::path copies = disk.host() / "homes/ida/Musik/Concert";
    const std::string members[] = {"Horst", "Ilse"};
    // Takes away the stick that is there, then brings the other one. The order matters because
    // both have one and the same place. An empty name means that there was none, or that none
    // follows.
    const auto exchange = [&](const std::string& before, const std::string& now) {
        if (!before.empty()) std::filesystem::rename(place, disk.host() / ("." + before));
        if (!now.empty()) std::filesystem::rename(disk.host() / ("." + now), place);
    };
    std::vector<Track> rows;
    for (const std::string& member : members) {
        const std::size_t first = rows.size();
        // Names, folders and lengths are much alike on the two sticks; the member's name in front
        // makes the content differ.
        for (const char* song : {"1.wav", "2.wav", "Choir/1.mp3", "Choir/2.mp3"})
            disk.write(std::string("sticks/NO NAME/") + song, member + song);
        if (member == "Ilse") disk.write("sticks/NO NAME/Choir/3.mp3", "Ilse's last");
        for (const char16_t* song : {u"1.wav", u"2.wav"}) {
            const std::u16string path = joinPath(disk.path(u"sticks\\NO NAME"), song);
            rows.push_back({.path = path, .file = {.mark = markOf(path)}});
        }
        if (rows[first].file.mark.folder == 0)
            GTEST_SKIP() << "this disk does not tell its folders";
        rows.push_back({.path = disk.path(u"sticks\\NO NAME\\Choir"), .isFolder = true});
        // Searches just this member's rows, while their own stick is in. Rows of the member before
        // would meet a foreign stick already here.
        findMovedFiles(std::span(rows).subspan(first), today);
        exchange(member, "");
    }
    // Three for each member: two songs and a folder. Row 4 belongs to member 4 / 3 = 1, which is
    // Ilse.
    const std::size_t rowsOfEach = rows.size() / std::size(members);
    std::string before;
    for (const bool hasCopies : {false, true}) {
        for (const std::string& member : members) {
            if (hasCopies) {
                std::filesystem::create_directories(copies);
                // Both sticks lie under their hidden names at this time, since the round before
                // has ended with none plugged in.
                std::filesystem::copy(disk.host() / ("." + member), copies / member,
                                      std::filesystem::copy_options::recursive);
            }
        }
        // Brings each stick after the other one and after none. The last entry takes the stick
        // away, which the next round relies on.
        for (const std::string now : {"Horst", "Ilse", "", "Ilse", "Horst", ""}) {
            // std::exchange hands out the name of the last stick and stores the new one, so
            // `before` names what has to be put away next time.
            exchange(std::exchange(before, now), now);
            // It makes no difference who has looked before, or how often.
            std::vector<Track> anew = rows;
            for (int look = 0; look < 2; ++look) findMovedFiles(rows, today);
            findMovedFiles(anew, today);
            for (const auto& looked : {rows, anew}) {
                for (std::size_t row = 0; row < looked.size(); ++row) {
                    const std::string& owner = members[row / rowsOfEach];
                    SCOPED_TRACE(owner + "'s " + toUtf8(looked[row].path) + " with the stick of " +
                                 (now.empty() ? "nobody" : now) +
                                 (hasCopies ? ", and copies" : ""));
                    const std::filesystem::path path = toHostPath(looked[row].path);
                    EXPECT_EQ(path.parent_path(), place);
                    const auto& files = looked[row].contents;
                    // A folder of the same name is on both sticks, so its path tells nothing. It
                    // counts as there if at least one of the row's own songs is.
                    const bool isThere = looked[row].isFolder
                                             ? std::ranges::count(files, SongState::there,
                                                                  &Track::Content::state) > 0
                                             : looked[row].state == SongState::there;
                    EXPECT_EQ(isThere, owner == now);
                    // The number stays that of the owner's stick even with the other one plugged
                    // in. A row that took over what lies in there would show two songs for Ilse,
                    // or three for Horst.
                    EXPECT_EQ(std::ssize(files), !looked[row].isFolder ? 0
                                                 : owner == "Ilse"     ? 3
                                                                       : 2);
                    // Keeps the path below the stick, so the Choir row of Ilse has its copy in
                    // Concert/Ilse/Choir. That of the other member has the same names and must not
                    // be offered.
                    const std::filesystem::path copy =
                        copies / owner / path.lexically_relative(place);
                    EXPECT_EQ(looked[row].foundAt.empty() ? "" : toHostPath(looked[row].foundAt),
                              hasCopies && owner != now ? copy.native() : "");
                    EXPECT_NE(looked[row].state, SongState::replaced);
                }
            }
        }
    }
}

TEST_F(SongSearch, OffersOneFolderThatHasAllThatIsMissing) {
    const auto put = [this](std::string folder, std::initializer_list<const char*> songs) {
        for (const char* song : songs) disk.write("homes/ida/" + folder + '/' + song, song);
    };
    // Of some songs in one folder, each backup has all, as they were at its time.
    put("Sicherung/2026-11-01/Musik/Neu", {"1.mp3", "2.mp3", "3.mp3"});
    put("Sicherung/2026-12-01/Musik/Neu", {"1.mp3", "2.mp3", "3.mp3"});
    put("Alben", {"1.mp3"});
    // Makes new rows for each call, so that no answer depends on an earlier search.
    const auto songs = [&] {
        std::vector<Track> rows;
        for (const char16_t* song : {u"1.mp3", u"2.mp3", u"3.mp3"}) {
            const Track::Content file =
                lost(u"homes\\ida\\Musik\\Neu\\" + std::u16string(song), toUtf8(song));
            rows.push_back({.path = file.source, .file = {.mark = file.mark}});
        }
        findMovedFiles(rows, today);
        return rows;
    };
    const auto folder = [&] {
        // The picture is written nowhere in this test. The folder must be offered all the same
        // once another one has all three songs.
        Track neu = row(u"homes\\ida\\Musik\\Neu", {"1.mp3", "2.mp3", "3.mp3", "cover.jpg"});
        findMovedFiles({&neu, 1}, today);
        EXPECT_EQ(neu.path, disk.path(u"homes\\ida\\Musik\\Neu"));
        return neu;
    };
    for (const Track& song : songs()) EXPECT_FALSE(song.hasCopy()) << "any backup may be meant";
    EXPECT_TRUE(folder().foundAt.empty());

    put("Musik/Bremen/Neu", {"1.mp3", "2.mp3"});
    // As long as "3.mp3", and with the same time, so only the content shows that this folder does
    // not have everything.
    disk.write("homes/ida/Musik/Bremen/Neu/3.mp3", "older");
    for (const Track& song : songs()) EXPECT_FALSE(song.hasCopy()) << "that is no copy of all";
    EXPECT_TRUE(folder().foundAt.empty());

    // Now this folder has all three as well. It is preferred although the two backups still have
    // them too, and the rows keep their paths and stay gone until somebody accepts.
    put("Musik/Bremen/Neu", {"3.mp3"});
    const std::u16string moved = disk.path(u"homes\\ida\\Musik\\Bremen\\Neu");
    for (const Track& song : songs()) EXPECT_EQ(song.foundAt, joinPath(moved, fileName(song.path)));
    EXPECT_EQ(folder().foundAt, moved);
    EXPECT_EQ(folder().contents.at(0).state, SongState::gone);
}

TEST_F(SongSearch, OffersACopyThatHasLostItsTimeWhereNoOtherIsExact) {
    using std::chrono::hours;
    const std::u16string_view song = u"homes\\ida\\Musik\\a.mp3";
    // Each call writes the file anew and so sets its time back first; the hours are added to that
    // of the lost song and do not add up over the calls.
    const auto put = [&](const std::string& file, hours later) {
        disk.write(file, "song");
        const auto time = std::filesystem::last_write_time(disk.host() / file);
        std::filesystem::last_write_time(disk.host() / file, time + later);
    };
    // Thirty hours before the song's time it may be an earlier state and is not offered. Thirty
    // hours after it, it is taken for a copy that got a new time, but one with the exact time goes
    // first, even in a deeper folder.
    put("homes/ida/Copies/a.mp3", hours(-30));
    EXPECT_EQ(found(song, "song"), disk.path(song)) << "it may be an older version";
    put("homes/ida/Copies/a.mp3", hours(30));
    EXPECT_EQ(found(song, "song"), disk.path(u"homes\\ida\\Copies\\a.mp3"));
    put("homes/ida/Archive/2026/Copies/a.mp3", hours(0));
    EXPECT_EQ(found(song, "song"), disk.path(u"homes\\ida\\Archive\\2026\\Copies\\a.mp3"));

    removeTree(disk.host() / "homes/ida/Archive");
    const Track::Content lostSong = lost(song, "song");
    // The folder's row has only the copy with the later time. That is good enough to be offered to
    // a user, but not to call the song merged, which would leave it to the folder without asking.
    Track rows[] = {{.path = lostSong.source, .file = {.mark = lostSong.mark}},
                    {.path = disk.path(u"homes\\ida\\Copies"), .isFolder = true}};
    findMovedFiles(rows, today);
    EXPECT_EQ(rows[0].state, SongState::gone) << "the disc may have a later version of it";
}

TEST_F(SongSearch, KeepsAFolderWhoseSongsAreInAlbumsTooOrHaveOtherNames) {
    const auto put = [this](std::string folder, std::initializer_list<const char*> songs) {
        for (const char* song : songs) disk.write(folder + '/' + song, song);
    };
    // Has to come before the songs are written, because it creates the folder and gives it its new
    // name while it is empty.
    const SongMark mark = renamed("homes/ida/Musik/Party", "homes/ida/Musik/Party 2026");
    put("homes/ida/Musik/A", {"a.mp3"});
    put("homes/ida/Musik/B", {"b.mp3", "other.mp3"});
    put("homes/ida/Musik/Party 2026", {"a.mp3", "b.mp3"});
    // The content is that of the lost "Track 01.mp3". The row must recognise the song under its
    // new name in the same folder and take over the new place.
    disk.write("homes/ida/Musik/Live/01 One.mp3", "Track 01.mp3");
    put("homes/ida/Musik/Live", {"02 New.mp3"});
    Track rows[] = {row(u"homes\\ida\\Musik\\Party", {"a.mp3", "b.mp3"}),
                    row(u"homes\\ida\\Musik\\Live", {"Track 01.mp3"})};
    // Ties the row to the renamed folder. Its two songs are also in the folders A and B, and must
    // not pull the row there or be taken from there.
    rows[0].file.mark = mark;
    // Counts one row, as the folder Live keeps its path although a song in it has another name.
    EXPECT_EQ(findMovedFiles(rows, today).size(), 1u);
    const auto& [party, live] = rows;
    EXPECT_EQ(party.path, disk.path(u"homes\\ida\\Musik\\Party 2026"));
    EXPECT_EQ(party.contents[0].source, disk.path(u"homes\\ida\\Musik\\Party 2026\\a.mp3"));
    EXPECT_EQ(live.path, disk.path(u"homes\\ida\\Musik\\Live"));
    EXPECT_EQ(live.contents[0].place, u"01 One.mp3");
}

/// Of a folder whose songs have copies in albums: what the row has then, and its name on the disc.
TEST_F(SongSearch, AFolderHasWhatItsUserHasPutIn) {
    const std::u16string ball = u"homes\\ida\\Musik\\Ball";
    const std::u16string stick = fromHostPath("/media/nobody/ABSENT/Ball");
    using Files = std::vector<std::string>;
    struct Case {
        const char* state;
        /// Below the music folder.
        Files files;
        std::u16string_view name;
        Files onDisc;
        /// Told once.
        Files takenOut;
        /// `copies`: older programs have taken them while the folder was gone.
        enum { itsOwn, copies, thoseOfAnAbsentDisk } had = itsOwn;
    } const cases[] = {
        {"as it was", {"Ball/a.mp3", "Ball/b.mp3"}, u"Ball", {"Ball/a.mp3", "Ball/b.mp3"}},
        {"all exchanged",
         {"Ball/new.mp3"},
         u"Ball",
         {"Ball/new.mp3"},
         {"Ball/a.mp3", "Ball/b.mp3"}},
        {"other songs under the same names",
         {"Ball/a.mp3=new", "Ball/b.mp3=newer"},
         u"Ball",
         {"Ball/a.mp3", "Ball/b.mp3"}},
        {"one taken out", {"Ball/a.mp3"}, u"Ball", {"Ball/a.mp3"}, {"Ball/b.mp3"}},
        {"one renamed", {"Ball/1.mp3=a.mp3", "Ball/b.mp3"}, u"Ball", {"Ball/1.mp3", "Ball/b.mp3"}},
        {"emptied", {"Ball/cover.jpg"}, u"Ball", {}, {"Ball/a.mp3", "Ball/b.mp3"}},
        {"gone", {}, u"Ball", {}},
        {"renamed", {"Party/a.mp3", "Party/b.mp3"}, u"Party", {"Party/a.mp3", "Party/b.mp3"}},
        {"moved, and filled up",
         {"Party/a.mp3", "Party/b.mp3", "Party/new.mp3"},
         u"Party",
         {"Party/a.mp3", "Party/b.mp3", "Party/new.mp3"}},
        {"left for the music folder", {"a.mp3", "b.mp3", "c.mp3"}, u"Ball", {}},
        {"on a disk that is away", {}, u"Ball", {}, {}, Case::thoseOfAnAbsentDisk},
        {"filled again",
         {"Ball/new.mp3"},
         u"Ball",
         {"Ball/new.mp3"},
         {"Ball/a.mp3", "Ball/b.mp3"},
         Case::copies},
        {"filled again with a part",
         {"Ball/1.mp3=a.mp3", "Ball/new.mp3"},
         u"Ball",
         {"Ball/1.mp3", "Ball/new.mp3"},
         {"Ball/b.mp3"},
         Case::copies},
        {"still gone", {}, u"Ball", {"A/a.mp3", "B/2.mp3"}, {}, Case::copies},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.state);
        removeTree(disk.host() / "homes");
        const auto put = [this](const std::string& file) {
            // "B/2.mp3=b.mp3" writes b.mp3 into B/2.mp3. Without an equals sign the whole is the
            // path and what follows the last slash the content. For "c.mp3", which has neither,
            // npos + 1 wraps to 0, so the name itself is the content.
            const std::size_t end = file.find('=');
            disk.write("homes/ida/Musik/" + file.substr(0, end),
                       file.substr(file.find_last_of("=/") + 1));
        };
        const bool isRenamed = each.name != u"Ball";
        // Only a renamed folder gets a mark. It must be made before the files, so that these land
        // in the folder which already has its new name.
        const SongMark mark =
            isRenamed ? renamed("homes/ida/Musik/Ball", "homes/ida/Musik/" + toUtf8(each.name))
                      : SongMark();
        // Copies of both songs lie in albums in every case, so a row that filled its gaps from
        // elsewhere would show up at once.
        for (const char* copy : {"A/a.mp3", "A/c.mp3", "B/2.mp3=b.mp3"}) put(copy);
        for (const std::string& file : each.files) put(file);
        Track folder = row(ball, {"a.mp3", "b.mp3"});
        folder.name = u"Ball";
        folder.file.mark = mark;
        // Moves the folder and the sources of its songs to a disk that is not there. Nothing can
        // be said about these songs, so they are neither on the disc nor taken out.
        if (each.had == Case::thoseOfAnAbsentDisk) {
            folder.path = stick;
            for (Track::Content& song : folder.contents) song.source = joinPath(stick, song.place);
        }
        if (each.had == Case::copies) {
            // The sources point into the albums while the places stay a.mp3 and b.mp3. If the
            // folder is still gone they are kept; if it is filled again, what lies in it counts.
            folder.contents[0].source = disk.path(u"homes\\ida\\Musik\\A\\a.mp3");
            folder.contents[1].source = disk.path(u"homes\\ida\\Musik\\B\\2.mp3");
        }
        findMovedFiles({&folder, 1}, today);
        EXPECT_EQ(toUtf8(folder.name), toUtf8(each.name));
        Files onDisc;
        Files takenOut;
        for (const Track::Content& song : folder.contents) {
            const std::filesystem::path source = toHostPath(song.source);
            // A song that is there must be listed under the name of its file. Copies from albums
            // are exempt, as B/2.mp3 has the place b.mp3.
            EXPECT_TRUE(song.state != SongState::there || each.had == Case::copies ||
                        song.place == fromHostName(source.filename().native()));
            const std::string place = source.lexically_relative(disk.host() / "homes/ida/Musik");
            // Songs that are gone go into neither list, which is how the cases tell a folder that
            // is lost from one whose songs were removed.
            if (song.state == SongState::there) onDisc.push_back(place);
            if (song.state == SongState::takenOut) takenOut.push_back(place);
        }
        EXPECT_EQ(onDisc, each.onDisc);
        EXPECT_EQ(takenOut, each.takenOut);
    }
}

TEST_F(SongSearch, AFolderIsTheOneThatItsUserHasChosenAsSoonAsThereIsOneAgain) {
    const auto music = disk.host() / "homes/ida/Musik";
    Track week = row(u"homes\\ida\\Musik\\Week", {"old.mp3"});
    week.name = u"Week";
    disk.write("homes/ida/Musik/Week/old.mp3", "old.mp3");
    week.file.mark = markOfFolder(week.path);
    // Expects that the search reports the row as moved and that this settles it: right after the
    // search the folder must not be announced as back.
    const auto expect = [&](std::u16string_view name, std::u16string_view path, const char* song) {
        EXPECT_EQ(findMovedFiles({&week, 1}, today).size(), 1u);
        EXPECT_EQ(toUtf8(week.name), toUtf8(name));
        EXPECT_EQ(toUtf8(week.path), toUtf8(disk.path(path)));
        EXPECT_EQ(toUtf8(week.contents.at(0).place), song);
        EXPECT_FALSE(isBack(week));
    };
    std::filesystem::create_directory(music / "Archive");
    std::filesystem::rename(music / "Week", music / "Archive/52");
    expect(u"52", u"homes\\ida\\Musik\\Archive\\52", "old.mp3");
    // A new folder takes the first name while the old one still exists as Archive/52. The row goes
    // back to the path its user chose, and keeps the other place in `added`.
    disk.write("homes/ida/Musik/Week/new.mp3", "new.mp3");
    EXPECT_TRUE(isBack(week));
    expect(u"Week", u"homes\\ida\\Musik\\Week", "new.mp3");
    EXPECT_EQ(week.added.path, disk.path(u"homes\\ida\\Musik\\Archive\\52"));
    // The song of the folder that was left stays in the contents as taken out, behind the new one.
    EXPECT_EQ(week.contents.at(1).state, SongState::takenOut);
    // With no time at all the search cannot reach that folder. Running out of time must not count
    // as proof that it no longer exists.
    findMovedFiles({&week, 1}, today, std::chrono::seconds(0));
    EXPECT_TRUE(week.added.mark) << "there was no time to find it";
}

TEST_F(SongSearch, AFolderThatWasCopiedAndDeletedIsOfferedWhereItsContentIs) {
    const auto home = disk.host() / "homes/ida";
    const auto put = [&](const std::string& folder, std::initializer_list<const char*> songs) {
        // The content is the file name without its folders, so b.mp3 in CD 2 and in an album are
        // the same song.
        for (const char* song : songs)
            disk.write("homes/ida/" + folder + '/' + song,
                       std::filesystem::path(song).filename().native());
    };
    const struct {
        const char* name;
        std::function<void()> change;
        /// In the home; empty where nothing is offered.
        const char* foundAt;
    } cases[] = {
        {"moved to another disk",
         [&] {
             put("Archiv/Hits", {"a.mp3", "CD 2/b.mp3"});
         },
         "Archiv/Hits"},
        {"and filled up since",
         [&] {
             put("Archiv/Hits", {"a.mp3", "CD 2/b.mp3", "new.mp3"});
         },
         "Archiv/Hits"},
        {"into one that holds no other music",
         [&] {
             put("Documents", {"a.mp3", "CD 2/b.mp3", "letter.pdf"});
         },
         ""},
        {"with one song less",
         [&] {
             put("Archiv/Hits", {"CD 2/b.mp3", "new.mp3"});
         },
         ""},
        {"into a collection",
         [&] {
             put("Musik", {"a.mp3", "CD 2/b.mp3", "c.mp3"});
         },
         ""},
        {"split", [&] { put("A", {"a.mp3"}), put("B", {"CD 2/b.mp3"}); }, ""},
        {"deleted beside the albums", [] {}, ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        removeTree(disk.host() / "homes");
        put("Musik/Hits", {"a.mp3", "CD 2/b.mp3"});
        Track hits{.path = disk.path(u"homes\\ida\\Musik\\Hits"), .isFolder = true};
        findMovedFiles({&hits, 1}, today);
        // The two songs and the subfolder CD 2. Of these three entries only the songs are counted
        // as gone later.
        ASSERT_EQ(hits.contents.size(), 3u);
        // Both songs are also here, but in different folders and each beside another song. No
        // single folder has what was lost, so these must not be offered.
        put("Musik/Albums", {"1/a.mp3", "1/x.mp3", "2/b.mp3", "2/y.mp3"});
        std::filesystem::remove_all(home / "Musik/Hits");
        each.change();
        findMovedFiles({&hits, 1}, today);
        EXPECT_EQ(toHostPath(hits.path), home / "Musik/Hits");
        EXPECT_EQ(hits.foundAt.empty() ? "" : toHostPath(hits.foundAt),
                  *each.foundAt ? (home / each.foundAt).native() : "");
        EXPECT_EQ(std::ranges::count(hits.contents, SongState::gone, &Track::Content::state), 2);
        // Its playlist may name one that lies elsewhere.
        hits.hasSongs = true;
        EXPECT_EQ(hits.hasCopy(), *each.foundAt != 0);
    }
}

TEST_F(SongSearch, NoFolderIsOfferedThatTakesInWhateverComes) {
    const struct {
        std::u16string_view folder;
        const char* song;
        std::string now = "homes/ida/Musik";
    } cases[] = {{u"stick\\Documents", "d.mp3", "homes/ida/Documents"},
                 {u"stick\\Musik", "a.mp3"},
                 {u"stick\\ida", "Musik\\b.mp3"},
                 {u"stick\\homes", "ida\\Musik\\c.mp3"}};
    for (const auto& each : cases) {
        // Only the last part becomes the file name, while the content is the whole text, as row()
        // has it for the mark.
        const std::string name = toUtf8(fileName(fromUtf8(each.song)));
        disk.write(each.now + '/' + name, each.song);
        Track folder = row(each.folder, {each.song});
        findMovedFiles({&folder, 1}, today);
        EXPECT_EQ(toUtf8(folder.path), toUtf8(disk.path(each.folder)));
        EXPECT_EQ(toUtf8(folder.foundAt), "");
    }
}

TEST_F(SongSearch, WhatWasRemovedFromAFolderStaysSoInItsCopy) {
    const auto put = [&](const std::string& folder) {
        for (const char* song : {"a.mp3", "b.mp3"})
            disk.write("homes/ida/" + folder + '/' + song, song);
    };
    put("Musik/Hits");
    Track hits{.path = disk.path(u"homes\\ida\\Musik\\Hits"), .isFolder = true};
    const std::u16string removed = joinPath(hits.path, u"b.mp3");
    // Leaves out the song by its path and its state. The first search must honour this, which is
    // why one entry is left.
    hits.leftOut.emplace(removed, stampOf(removed).value());
    findMovedFiles({&hits, 1}, today);
    ASSERT_EQ(hits.contents.size(), 1u);
    std::filesystem::remove_all(disk.host() / "homes/ida/Musik/Hits");
    put("Archiv/Hits");
    // Not every program, nor every disk, keeps the time of a file.
    std::filesystem::last_write_time(disk.host() / "homes/ida/Archiv/Hits/b.mp3", {});
    findMovedFiles({&hits, 1}, today);
    // Accepts the offer, as a user would. The search after it reads the folder at the new path,
    // where b.mp3 must still be left out, though its path and its time are others.
    moveTo(hits.foundAt, hits);
    findMovedFiles({&hits, 1}, today);
    EXPECT_EQ(hits.path, disk.path(u"homes\\ida\\Archiv\\Hits"));
    EXPECT_EQ(hits.contents.size(), 1u);
}

TEST_F(SongSearch, FoldersThatWereMergedHaveEachSongOnce) {
    const auto music = disk.host() / "homes/ida/Musik";
    const auto move = [&](const std::string& from, const std::string& to) {
        std::filesystem::create_directories((music / to).parent_path());
        std::filesystem::rename(music / from, music / to);
    };
    // The songs are named after their folder, such as B1.mp3, so those of two folders can lie in
    // one without overwriting each other. Removing the folder works because it is empty by then.
    const auto moveSongs = [&](const std::string& from, const std::string& to) {
        for (const std::string& song : {from + "1.mp3", from + "2.mp3"})
            move(from + '/' + song, to + '/' + song);
        std::filesystem::remove(music / from);
    };
    const struct {
        const char* name;
        std::function<void()> change;
        // How many songs both rows have together, and how many rows are merged into the other. The
        // usual result is all four songs, with one row that has nothing of its own any more.
        std::size_t songs = 4;
        std::size_t merged = 1;
    } cases[] = {
        {"the songs of one into the other", [&] { moveSongs("B", "A"); }},
        {"one into the other", [&] { move("B", "A/B"); }},
        {"one into the other, which has another name",
         [&] {
             move("B", "A/B");
             move("A", "C");
         }},
        {"one renamed, with the songs of the other",
         [&] {
             move("A", "C");
             moveSongs("B", "C");
         }},
        {"both into a third, which nobody has chosen",
         [&] {
             moveSongs("A", "C");
             moveSongs("B", "C");
         },
         0, 0},
        {"one taken apart around the other",
         [&] {
             move("A", "C/A");
             moveSongs("B", "C");
         },
         2, 0},
        {"one renamed, and the other given its name",
         [&] {
             move("A", "C");
             move("B", "A");
         },
         2},
    };
    for (const auto& each : cases) {
        for (const bool isReversed : {false, true}) {
            SCOPED_TRACE(std::string(each.name) + (isReversed ? ", reversed" : ""));
            removeTree(disk.host() / "homes");
            std::vector<Track> rows;
            for (const char* folder : {"A", "B"}) {
                Track& made = rows.emplace_back(
                    Track{.path = disk.path(u"homes\\ida\\Musik\\" + fromUtf8(folder)),
                          .isFolder = true});
                for (const char* number : {"1.mp3", "2.mp3"}) {
                    const std::string song = std::string(folder) + number;
                    disk.write(std::string("homes/ida/Musik/") + folder + '/' + song, song);
                    const std::u16string source = joinPath(made.path, fromUtf8(song));
                    // Marks the real files, unlike row(), so that songs and folders can be
                    // followed by their identity after the change.
                    made.contents.push_back(
                        {.place = fromUtf8(song), .source = source, .mark = markOf(source)});
                }
                made.file.mark = markOfFolder(made.path);
            }
            // The order in the list must not decide how many songs there are. With the rows
            // swapped, the sums have to be the same.
            if (isReversed) std::swap(rows[0], rows[1]);
            each.change();
            // What has been found out once stays so.
            for (int look = 0; look < 2; ++look) {
                findMovedFiles(rows, today);
                std::vector<std::u16string> onDisc;
                for (const Track& row : rows) {
                    for (const Track::Content& file : row.contents) {
                        if (!file.isFolder && file.state == SongState::there)
                            onDisc.push_back(file.source);
                    }
                }
                std::ranges::sort(onDisc);
                EXPECT_EQ(onDisc.size(), each.songs);
                // After sorting, a song that both rows have would stand next to itself.
                EXPECT_EQ(std::ranges::adjacent_find(onDisc), onDisc.end());
                EXPECT_EQ(std::ranges::count(rows, SongState::merged, &Track::state), each.merged);
            }
        }
    }
}

TEST_F(SongSearch, WhatLiesInTheFolderOfAnotherRowIsNotMissed) {
    const auto music = disk.host() / "homes/ida/Musik";
    for (const char* song : {"A/a.mp3", "A/both.mp3", "B/b.mp3", "B/both.mp3", "c.mp3"})
        disk.write(std::string("homes/ida/Musik/") + song,
                   std::filesystem::path(song).filename().native());
    std::vector<Track> rows{row(u"homes\\ida\\Musik\\A", {"a.mp3", "both.mp3"}),
                            row(u"homes\\ida\\Musik\\B", {"b.mp3", "both.mp3"})};
    const std::u16string song = disk.path(u"homes\\ida\\Musik\\c.mp3");
    // Marked while it still lies beside the two folders, before it is moved into A.
    rows.push_back({.path = song, .file = {.mark = markOf(song)}});
    std::filesystem::rename(music / "B/b.mp3", music / "A/b.mp3");
    std::filesystem::rename(music / "c.mp3", music / "A/c.mp3");
    // Its both.mp3 is deleted with it, but A has a file with the same name and content. So A has
    // all that B had, and B's row is merged.
    std::filesystem::remove_all(music / "B");
    const auto expect = [&](SongState folder, SongState single) {
        findMovedFiles(rows, today);
        EXPECT_EQ(rows[1].state, folder);
        EXPECT_EQ(rows[2].state, single);
    };
    expect(SongState::merged, SongState::merged);
    EXPECT_EQ(rows[2].origin, disk.path(u"homes\\ida\\Musik\\A"));
    // As a project has them.
    for (Track& row : rows) row.state = SongState::there;
    expect(SongState::merged, SongState::merged);
    // One of B's songs now exists nowhere and c.mp3 has left A. Both rows must stop being merged,
    // and the single song is followed to its new name.
    std::filesystem::remove(music / "A/b.mp3");
    std::filesystem::rename(music / "A/c.mp3", music / "d.mp3");
    expect(SongState::there, SongState::there);
    EXPECT_EQ(rows[2].path, disk.path(u"homes\\ida\\Musik\\d.mp3"));
}

TEST_F(SongSearch, ASongOnTheDiscBesideItsFolderStaysThere) {
    const auto music = disk.host() / "homes/ida/Musik";
    std::vector<Track> rows;
    // Adds a row with the mark that fits its kind, as the path is on the disk at that moment.
    // Steps may call it later, when the tree has changed already.
    const auto choose = [&](std::u16string_view name) {
        const std::u16string path = disk.path(u"homes\\ida\\Musik\\").append(name);
        const bool isFolder = std::filesystem::is_directory(toHostPath(path));
        rows.push_back({.path = path,
                        .isFolder = isFolder,
                        .file = {.mark = isFolder ? markOfFolder(path) : markOf(path)}});
    };
    const auto rename = [&](const char* from, const char* to) {
        // Copies what it needs, because the step runs long after this function has returned.
        return [=] { std::filesystem::rename(music / from, music / to); };
    };
    // Searches first, so that the song's row has followed its file into B before B becomes a row
    // of its own.
    const auto chooseOther = [&] {
        findMovedFiles(rows, today);
        choose(u"B");
    };
    // A becomes C, B becomes A and C becomes B, so the song from A/1.mp3 ends as B/1.mp3, while
    // its old path has a song of the same name from the other folder.
    const std::vector<std::function<void()>> exchange{rename("A", "C"), rename("B", "A"),
                                                      rename("C", "B")};
    const struct {
        const char* name;
        std::vector<std::u16string_view> chosen;
        std::vector<std::function<void()>> steps;
        const char* now;
    } cases[] = {
        {"folder renamed twice",
         {u"A", u"A\\1.mp3"},
         {rename("A", "C"), rename("C", "D")},
         "D/1.mp3"},
        {"folder renamed, and back",
         {u"A", u"A\\1.mp3"},
         {rename("A", "C"), rename("C", "A"), rename("A", "D")},
         "D/1.mp3"},
        {"moved before its folder was chosen",
         {u"A\\1.mp3"},
         {rename("A/1.mp3", "B/3.mp3"), chooseOther, rename("B", "D")},
         "D/3.mp3"},
        {"folder exchanged with another", {u"A\\1.mp3"}, exchange, "B/1.mp3"},
        {"chosen folder exchanged with another", {u"A", u"A\\1.mp3"}, exchange, "B/1.mp3"},
        {"chosen folder exchanged with a chosen one",
         {u"A", u"A\\1.mp3", u"B"},
         exchange,
         "B/1.mp3"},
        {"folder renamed, and exchanged then",
         {u"A", u"A\\1.mp3"},
         {rename("A", "D"), rename("D", "C"), rename("B", "D"), rename("C", "B")},
         "B/1.mp3"},
        {"alone, folder renamed, and exchanged then",
         {u"A\\1.mp3"},
         {rename("A", "D"), rename("D", "C"), rename("B", "D"), rename("C", "B")},
         "B/1.mp3"},
        {"folder renamed twice, and another given its name",
         {u"A", u"A\\1.mp3"},
         {rename("A", "C"), rename("C", "D"), rename("B", "C")},
         "D/1.mp3"},
        {"folder renamed twice, and another given its first name",
         {u"A", u"A\\1.mp3"},
         {rename("A", "C"), rename("C", "D"), rename("B", "A")},
         "D/1.mp3"},
        {"folder renamed twice, and a chosen one given its first name",
         {u"A", u"A\\1.mp3", u"B"},
         {rename("A", "C"), rename("C", "D"), rename("B", "A")},
         "D/1.mp3"},
        {"folder exchanged with a chosen one", {u"B", u"A\\1.mp3"}, exchange, "B/1.mp3"},
    };
    for (const auto& each : cases) {
        for (const bool isWatched : {false, true}) {
            SCOPED_TRACE(std::string(each.name) + (isWatched ? ", while open" : ""));
            removeTree(disk.host() / "homes");
            // The content is the path, so A/1.mp3 and B/1.mp3 have the same name, length and time,
            // and differ in a single letter.
            for (const char* song : {"A/1.mp3", "A/2.mp3", "B/1.mp3", "B/2.mp3"})
                disk.write(std::string("homes/ida/Musik/") + song, song);
            rows.clear();
            for (const std::u16string_view name : each.chosen) choose(name);
            findMovedFiles(rows, today);
            for (const auto& step : each.steps) {
                step();
                if (isWatched) findMovedFiles(rows, today);
            }
            for (int look = 0; look < 2; ++look) findMovedFiles(rows, today);
            // Each case chooses exactly one song, so the first row that is no folder is the one.
            // It must be there, not merged, even if the folder around it is a row too.
            const Track& song = *std::ranges::find(rows, false, &Track::isFolder);
            EXPECT_EQ(song.state, SongState::there);
            EXPECT_EQ(toHostPath(song.path), (music / each.now).native());
        }
    }
}

TEST_F(SongSearch, AnOlderVersionInTheFolderOfAnotherRowIsNotTheSong) {
    disk.write("homes/ida/Old/Mix/a.mp3", "a.mp3");
    // Five bytes, like "b.mp3", and with the same time. Only reading it shows that the folder Old
    // does not have this song.
    disk.write("homes/ida/Old/Mix/b.mp3", "older");
    const Track mix = row(u"homes\\ida\\Musik\\Mix", {"a.mp3", "b.mp3"});
    std::vector<Track> rows{mix, {.path = disk.path(u"homes\\ida\\Old"), .isFolder = true}};
    for (const Track::Content& song : mix.contents)
        rows.push_back({.path = song.source, .file = {.mark = song.mark}});
    // The folder Old with the two songs, without the row Mix. Mix is then searched with Old alone,
    // so that neither search profits from the other's rows.
    const std::span<Track> songs = std::span(rows).subspan(1);
    findMovedFiles(songs, today);
    findMovedFiles({rows.data(), 2}, today);
    EXPECT_NE(rows[0].state, SongState::merged);
    EXPECT_EQ(rows[3].state, SongState::gone);
    disk.write("homes/ida/Old/Mix/b.mp3", "b.mp3");
    findMovedFiles(songs, today);
    findMovedFiles({rows.data(), 2}, today);
    // With the right content in place, the folder Mix and both songs are all found inside Old. Row
    // 1 is Old itself and is not merged.
    for (const std::size_t row : {0, 2, 3}) EXPECT_EQ(rows[row].state, SongState::merged) << row;
}

TEST_F(SongSearch, SongsOfAPlaylistWaitForTheirDisk) {
    const SecondDisk stick(disk.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    std::ofstream(stick.content() / "far.mp3") << "far";
    // Names the song by its complete path on the second disk, so the folder has an entry that does
    // not lie in it. The playlist is the first entry and the song the second.
    disk.write("List/all.m3u", (disk.host() / "Stick/far.mp3").native() + '\n');
    Track list{.path = disk.path(u"List"), .isFolder = true};
    for (const SongState state : {SongState::there, SongState::gone, SongState::there}) {
        // The entry must stay in the contents while the disk is away, and be there again without
        // anything else being done.
        state == SongState::there ? stick.plugIn() : stick.unplug();
        findMovedFiles({&list, 1}, today);
        ASSERT_EQ(list.contents.size(), 2u);
        EXPECT_EQ(list.contents[1].source, disk.path(u"Stick\\far.mp3"));
        EXPECT_EQ(list.contents[1].state, state);
    }
    // Now the disk is plugged in and the file is missing from it. This is a real removal, so the
    // state is taken out and not gone.
    std::filesystem::remove(stick.content() / "far.mp3");
    findMovedFiles({&list, 1}, today);
    EXPECT_EQ(list.contents.at(1).state, SongState::takenOut);
}

}  // namespace
}  // namespace tovan::brantor
