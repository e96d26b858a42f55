/*
 * Runs the music library on real files in temporary folders: the tests write small songs,
 * playlists and cache files, let a scan or a load run, and compare the titles, groups and
 * playlists that come out. The fixture is the listener of its own library and stops the clock, so
 * it has to pass time by hand, in wait() or a loop like it, until the background work has ended.
 * restart() plays the next start of the program and reads what save() or the library itself has
 * written. Some tests further down need no library and check the order of savings, the time
 * estimate, the user's folders and the text for dragging.
 */
#include "launcher/finder/music_library.h"

#include <gmock/gmock.h>

#include <latch>

#include "launcher/core/start_gate.h"
#include "launcher/finder/file_list_item.h"
#include "launcher/finder/location_rows.h"
#include "launcher/testing/song_files.h"
#include "platform/base/last_error.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/shown_path.h"
#include "platform/system/volumes.h"
#include "platform/testing/mutation.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

namespace fs = std::filesystem;
using namespace std::literals;
using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

// Notes what the library tells it, for the tests to compare. Its judge stands in for the engine
// that is asked about files that the reader cannot make out.
struct Library : testing::Test, SndFindListener {
    Library() { desktop.stopClock(); }

    void OnCacheLoaded() override { ++loads; }
    void OnScanFoldersMissing() override { ++vainScans; }
    void OnScanFinished(const ScanCounts& counts, bool) override { scans.push_back(counts); }
    void OnProgress(FindProgress& now) override { waiting = now.waitsFor; }
    FileJudge fileJudge() override {
        // The judge keeps a copy of the test's function, so work that is left behind can still
        // call it.
        if (askJudge) {
            return [ask = askJudge](FoundFileInfo& file) {
                ask(file);
                file.accepted = true;
            };
        }
        return [this](FoundFileInfo& file) {
            asked.push_back(toUtf8(file.path.substr(file.path.rfind(u'\\') + 1)));
            // Of the files that come here, only those whose names begin with "odd" pass for music.
            file.accepted = asked.back().starts_with("odd");
            // Gives the file a length that still passes a filter of two seconds.
            file.frames = 150;
        };
    }

    /// Each has a time of its own, however quickly they are written: copies have the same.
    void song(const std::string& name, const SongTags& tags, double seconds = 1) {
        const fs::path file = music.write(name, id3v2(tags) + mp3Frames(seconds));
        // Seven seconds are more than the steps of two seconds to which a backup below rounds its
        // times, so two songs do not fall together by rounding.
        fs::last_write_time(file, lastWrite += 7s);
    }
    std::string shown(std::u16string_view folder) const {
        return toUtf8(shownPath(music.path(folder)));
    }
    void wait() {
        ASSERT_TRUE(waitUntil([&] {
            desktop.passTime(50);
            // The end of one job may begin another, as a load begins its confirmation, so all of
            // them have to rest in the same turn.
            return !library->IsScanRunning() && !library->IsCacheLoading() &&
                   !library->isConfirming() && !library->isRefreshingPlaylist() &&
                   !library->isAdding();
        }));
    }
    void startScan() {
        library->AddScanFolder(music.path(u""), kMusicPatterns);
        library->Scan({});
    }
    void scan() {
        startScan();
        wait();
    }
    /// On this thread.
    void search(std::span<const MusicPtr> known, MusicReader& reader) {
        const ScanPlace place{music.path(u""), {u"mp3", u"m3u"}};
        // value() throws, and so fails the test, if the place could not be searched.
        reader.add(searchPlace(place, {}, known, reader, [](const ScanPlace&) {}).value());
    }
    DWORD save(const CachePaths& to) {
        // SaveCache() only refuses or begins. Whether the bytes have arrived, finishSaving()
        // tells.
        const DWORD refused = library->SaveCache(to);
        return refused ? refused : library->finishSaving();
    }
    void save() { ASSERT_EQ(save(paths), ERROR_SUCCESS); }
    void restart() {
        // The old library goes first. Its end waits for its saving, so the new one reads complete
        // files.
        library.reset();
        library.emplace(*this).LoadCache(paths);
        wait();
        // The load may have asked for a saving of its own. After this the test can read or damage
        // the files without a writer beside it.
        library->finishSaving();
    }

    Texts titles() const {
        Texts all;
        for (const MusicPtr& file : songsOf(library->cache(), {}))
            all.push_back(toUtf8(file->title));
        return all;
    }
    static std::string nameOf(const FileListItem& row) {
        return toUtf8(cellText(row, FileColumn::name));
    }
    static Texts rows(const std::vector<MusicPtr>& files) {
        Texts names;
        std::ranges::transform(FileListItem::ofFiles(files), std::back_inserter(names), nameOf);
        return names;
    }
    /// "Group: row row"
    static Texts describe(const std::vector<GroupPtr>& groups) {
        Texts lines;
        for (const GroupPtr& group : groups) {
            lines.push_back(nameOf(FileListItem::ofGroup(group)) + ':');
            for (const std::string& row : rows(group->listedFiles())) lines.back() += ' ' + row;
        }
        return lines;
    }
    Texts groups(GroupedBy tag, const MusicFilter& filter = {}) const {
        return describe(groupsOf(library->cache(), filter, tag, u"Unknown", genres));
    }
    MusicLibrary::PlaylistState stateOf(std::u16string_view playlist) {
        std::optional<MusicLibrary::PlaylistState> state;
        library->askForState(music.path(playlist), [&](auto answer) { state = answer; });
        // The answer writes to a local variable, so it has to arrive before this function returns.
        EXPECT_TRUE(waitUntil([&] { return desktop.passTime(50), state.has_value(); }));
        return state.value();
    }
    Texts playlists() const { return describe(playlistsOf(library->cache())); }
    /// The clock runs faster than the threads, so at first any of them seems to wait for a disk.
    void expectWhileWaitingFor(std::u16string_view folder, const Texts& songs, const Texts& lists) {
        const auto isSo = [&] {
            // Disk, titles and playlists have to be right in the same turn; each of them alone may
            // be so by chance on the way.
            desktop.passTime(50);
            return waiting == music.path(folder) && titles() == songs && playlists() == lists;
        };
        EXPECT_TRUE(waitUntil(isSo))
            << toUtf8(waiting) << testing::PrintToString(std::pair(titles(), playlists()));
    }

    // Members go in reverse order, so the desktop and both folders outlast the library that uses
    // them.
    MemoryDesktop desktop;
    const TemporaryFolder music;
    // A day back, which leaves room for the steps that song() adds.
    fs::file_time_type lastWrite = fs::file_time_type::clock::now() - 24h;
    const TemporaryFolder data;
    const CachePaths paths{data.path(u"sndfind.dat"), data.path(u"playlist.dat")};
    GenreTable genres;
    // Optional, so that a test can end the library at a chosen moment and make another one on the
    // same files.
    std::optional<MusicLibrary> library{std::in_place, *this};

    int loads = 0;
    int vainScans = 0;
    std::vector<ScanCounts> scans;
    Texts asked;
    /// In the place of the usual judge.
    std::function<void(const FoundFileInfo&)> askJudge;
    std::u16string waiting;
};

TEST_F(Library, AScanGroupsTaggedAndUntaggedFilesAndLeavesOutWhatIsNoMusic) {
    song("a/1.mp3", {"Zenith", "Ida Vale", "Tide", "Folk"}, 12);
    // The blanks around the title go, and the artist in capitals joins the group "Ida Vale".
    song("a/2.Mp3", {" Ähre ", "IDA VALE", "Tide"});
    song("a/3.mp3", {"Zone", "Ida Vale", "Tide", "folk"}, 12);
    // An artist who is called "unknown" falls into the group of those without one.
    song("a/4.mp3", {"Named", "unknown", "Other"});
    music.write("b/bare.mp3", mp3Frames(1));
    music.write("b/old.mp3", mp3Frames(1) + id3v1({"Caf\xE9", "\xC4rzte", "Old"}, 17));
    // This genre is in the section [enu] only. With the section [DEU] chosen it has no name, and
    // the song stands under "Unknown".
    music.write("b/zero.mp3", mp3Frames(1) + id3v1({"Zero", "\xC4rzte", "Old"}, 0));
    music.write("c/empty.mp3");
    music.write("c/damaged.wma", "no music");
    music.write("c/odd.mpga", "only the engine knows");
    song("c/notes.txt", {"Text"});
    song(".hidden/5.mp3", {"Hidden"});
    // A track that is just being converted.
    song("a/.unfinished-copy-1-2.mp3", {"Half"});
    // A link back to the folder above. A scan that followed it blindly would find the same songs
    // again and again.
    fs::create_directory_symlink(music.host(), music.host() / "a/loop");
    // The two sections differ in line ends, blanks and case. The name of the second is asked for
    // in small letters and must be found all the same.
    data.write("Genre.ini", "[enu]\n0=Blues\n17=Rock\n[DEU]\r\n17 = Rockmusik\r\n");
    genres.SetGenreTable(data.path(u"Genre.ini"));
    genres.SetGenreSection(u"deu");

    scan();
    EXPECT_THAT(
        groups(GroupedBy::artist),
        ElementsAre("Unknown: bare Named odd", "Ärzte: Café Zero", "Ida Vale: Ähre Zenith Zone"));
    EXPECT_THAT(groups(GroupedBy::genre), ElementsAre("Unknown: Ähre bare Named odd Zero",
                                                      "Folk: Zenith Zone", "Rockmusik: Café"));
    // Of the songs, only the two of 12 seconds are long enough; the judge's file passes with the
    // length that it was given.
    EXPECT_THAT(groups(GroupedBy::album, {.shortestSeconds = 2}),
                ElementsAre("Unknown: odd", "Tide: Zenith Zone"));
    // The formats named in the filter are left out, so the same length no longer helps odd.mpga.
    EXPECT_THAT(groups(GroupedBy::album, {{u"mpga"}, 2}), ElementsAre("Tide: Zenith Zone"));
    // The judge is asked about these two only. The empty file and the text file never get to it.
    EXPECT_THAT(asked, ElementsAre("damaged.wma", "odd.mpga"));
    ASSERT_EQ(scans.size(), 1u);
    // The seven are the four visible ones in "a" and the three in "b". Only bare.mp3 lacks tags.
    EXPECT_EQ(std::pair(scans[0].mp3Files, scans[0].withFullTags), std::pair(7, 6));

    fs::remove_all(music.host() / "a");
    // Writes over a file that is already known. The scan must notice the change and read its new
    // tags.
    song("b/bare.mp3", {"Tagged now"});
    scan();
    EXPECT_THAT(titles(), ElementsAre("Tagged now", "Café", "Zero", "odd"));
}

TEST_F(Library, DifferentFilesAreDifferentRowsThatTellTheirFoldersWhereTheyLookAlike) {
    song("1/1.mp3", {"Allegro", "Ida", "Duos"}, 3);
    // The same title, artist and album in the same folder: versionsOf() finds one place for both
    // and keeps them in one version.
    song("1/2.mp3", {"Allegro", "Ida", "Duos"}, 6);
    song("2/1.mp3", {"Allegro", "Ida", "Trios"}, 3);
    music.write("3/Track 1.mp3", mp3Frames(3));
    music.write("4/Track 1.mp3", mp3Frames(3.2));
    music.write("4/Track 2.mp3", mp3Frames(3));
    scan();
    // Folder 1 has two of the Allegros, so their file names are told as well, while folder 2 is
    // enough for the third. Track 2 looks like no other and tells nothing.
    EXPECT_THAT(groups(GroupedBy::artist),
                ElementsAre("Unknown: Track 1 (3) Track 1 (4) Track 2",
                            "Ida: Allegro (1/1.mp3) Allegro (1/2.mp3) Allegro (2)"));
    EXPECT_THAT(rows(songsOf(library->cache(), {})),
                ElementsAre("Allegro (1/1.mp3)", "Allegro (1/2.mp3)", "Allegro (2)", "Track 1 (3)",
                            "Track 1 (4)", "Track 2"));
}

TEST_F(Library, AllSongsStandInTheOrderInWhichTheirFoldersAreRead) {
    double seconds = 1;
    // Written in the reverse of the expected order, so that the order of writing cannot pass for
    // the right one.
    for (const char* name : {"CD 10/1 Canone", "CD 2/10 Variatio", "CD 2/9 Variatio", "cd 1/Aria"})
        music.write(std::string(name) + ".mp3", mp3Frames(++seconds));
    scan();
    const LocationRows::Rows all = LocationRows().allFiles();
    Texts names;
    std::ranges::transform(all, std::back_inserter(names), nameOf);
    // Numbers count by their value: CD 2 comes before CD 10, and 9 before 10. The case of "cd"
    // makes no difference.
    EXPECT_THAT(names, ElementsAre("Aria", "9 Variatio", "10 Variatio", "1 Canone"));
    EXPECT_THAT(sortedOrder(all, FileColumn::path, true), ElementsAre(0, 1, 2, 3));
}

TEST_F(Library, OfABackupOnlyOtherTakesShow) {
    const auto copyTo = [&](const fs::path& folder, auto timeStep, auto summerTime) {
        for (const auto& each : fs::recursive_directory_iterator(music.host() / "Music")) {
            const fs::path copy =
                music.host() / folder / fs::relative(each.path(), music.host() / "Music");
            if (each.is_directory()) {
                // The iterator names a folder before what lies in it, so the files below find
                // their folder ready.
                fs::create_directories(copy);
                continue;
            }
            fs::copy_file(each.path(), copy);
            const auto time = fs::last_write_time(each.path()).time_since_epoch();
            // Rounds down also for times before the clock's epoch, where % gives a negative rest:
            // -3 s in steps of 2 s has the rest -1 s, which becomes 1 s, and the time becomes -4
            // s.
            const auto rest = (time % timeStep + timeStep) % timeStep;
            fs::last_write_time(copy, fs::file_time_type(time - rest + summerTime));
        }
    };
    song("Music/Tide/1.mp3", {"Ebb", "Ida", "Tide"});
    song("Music/Tide/2.mp3", {"Flow", "Ida", "Tide"});
    song("Music/Wind/1.mp3", {"Gale", "Ida", "Wind"});
    song("Music/Wind/2.mp3", {"Lull", "Ida", "Wind"});
    music.write("Music/Loose/Bare.mp3", mp3Frames(1));
    // Three kinds of backup: one that keeps the times to the microsecond, one that rounds them
    // down to two seconds, and one that is also an hour off, as after a change to summer time.
    copyTo("Backup/May", 1us, 0h);
    copyTo("Backup/June", 2s, 0h);
    copyTo("Backup/July", 2s, 1h);
    scan();
    EXPECT_THAT(titles(), ElementsAre("Bare", "Ebb", "Flow", "Gale", "Lull"));
    EXPECT_THAT(groups(GroupedBy::album),
                ElementsAre("Unknown: Bare", "Tide: Ebb Flow", "Wind: Gale Lull"));

    // Name and size stay, only one byte and the time change, so this is no copy of the backups any
    // more. Those are still copies of each other, and withoutCopies() keeps the one with the
    // shortest path, which is in May.
    std::string remastered = music.read("Music/Tide/2.mp3");
    remastered.back() ^= 1;
    music.write("Music/Tide/2.mp3", remastered);
    scan();
    EXPECT_THAT(groups(GroupedBy::album),
                ElementsAre("Unknown: Bare", "Tide: Ebb Flow",
                            "Tide (" + shown(u"Backup\\May\\Tide") + "): Flow", "Wind: Gale Lull"));
    EXPECT_THAT(rows(songsOf(library->cache(), {})),
                testing::IsSupersetOf({"Flow (Music/Tide)", "Flow (Backup/May/Tide)"}));
    const auto albums = groupsOf(library->cache(), {}, GroupedBy::album, u"", genres);
    // The first group called Tide is the main version, so the old take from the backup is not
    // dragged along.
    EXPECT_EQ(BuildDragText(std::array{FileListItem::ofGroup(albums.at(1))}),
              u"<DIR name=\"Tide\">" + music.path(u"Music\\Tide\\1.mp3") + u"|" +
                  music.path(u"Music\\Tide\\2.mp3") + u"|</DIR>");

    // Now a copy in the backup is the only Lull left, and it moves up into the main group.
    fs::remove(music.host() / "Music/Wind/2.mp3");
    scan();
    EXPECT_THAT(groups(GroupedBy::album), testing::Contains("Wind: Gale Lull"));
}

TEST_F(Library, AnAlbumHasTheNewestTakeOfEachSongAndTheOthersAreAGroupForEachPlace) {
    const auto take = [&](const std::string& path, const std::string& title, auto age) {
        // The age also sets the length, here 11, 7 or 2 seconds, so that no take can pass for a
        // copy of another.
        song(path, {title, "Ida", "Tide"}, 2 + age / 1h);
        const fs::path file = music.host() / path;
        fs::last_write_time(file, fs::last_write_time(file) - age);
    };
    for (const std::string title : {"Ebb", "Flow", "Surf", "Swell"}) {
        take("Backup/May/Tide/" + title + ".mp3", title, 9h);
        take("Backup/June/Tide/" + title + ".mp3", title, 5h);
    }
    take("Music/Tide/Remastered Ebb.mp3", "Ebb", 0h);
    // The small letter must not matter: songOf() lowers the title, and this is a take of "Surf".
    take("Music/Tide/Remastered Surf.mp3", "surf", 0h);
    scan();
    // Ebb and Surf from both backups first move to the key that ends in "\Backup\", as the music
    // folder has newer ones. There June wins, and May moves on to "\Backup\May\", where its Flow
    // and Swell already are. The place shown is the folder that a version's files share, hence
    // "June\Tide" for the upper key.
    EXPECT_THAT(groups(GroupedBy::album),
                ElementsAre("Tide: Ebb Flow surf Swell",
                            "Tide (" + shown(u"Backup\\June\\Tide") + "): Ebb Surf",
                            "Tide (" + shown(u"Backup\\May\\Tide") + "): Ebb Flow Surf Swell"));
    const auto artists = groupsOf(library->cache(), {}, GroupedBy::artist, u"", genres);
    EXPECT_EQ(artists.at(0)->listedFiles().at(0)->path,
              music.path(u"Music\\Tide\\Remastered Ebb.mp3"));
}

TEST_F(Library, AFormatIsAPlaceAndTheDiscsOfAnAlbumAreOne) {
    for (const std::string title : {"Ebb", "Flow"}) {
        song("Tide/" + title + ".mpga", {title, "Ida", "Tide"});
        song("Tide/" + title + ".mp3", {title, "Ida", "Tide"}, 1.2);
        const fs::path older = music.host() / ("Tide/" + title + ".mpga");
        // Makes the mpga files the older takes, so the mp3 files form the main version.
        fs::last_write_time(older, fs::last_write_time(older) - 1h);
    }
    song("Book/CD 1/1.mp3", {"Track 1", "Bo", "Book"});
    // Name, size and tags are those of the first disc, and only the time tells that this is no
    // copy. placeOf() leaves out the disc's folder, so both stay in one version.
    song("Book/CD 2/1.mp3", {"Track 1", "Bo", "Book"});
    fs::create_directory(music.host() / "Car");
    // A second name for the same file has the same stamp, so only one of the two is shown.
    fs::create_hard_link(music.host() / "Tide/Flow.mp3", music.host() / "Car/Flow.mp3");
    scan();
    EXPECT_THAT(groups(GroupedBy::album), ElementsAre("Book: Track 1 (CD 1) Track 1 (CD 2)",
                                                      "Tide: Ebb Flow", "Tide (MPGA): Ebb Flow"));
}

TEST_F(Library, OfOneFolderIsAllThatLiesInItAndWhatItsPlaylistsName) {
    song("Live/a.mp3", {"a"});
    song("Live too/b.mp3", {"b"});
    music.write("Live/Both.m3u", "a.mp3\n../Live too/b.mp3\n");
    music.write("Rest.m3u", "Live/a.mp3\n");
    scan();
    // The closing backslash matters: without it, "Live too" would begin like this folder.
    const MusicFilter live{.folder = music.path(u"Live\\")};
    EXPECT_THAT(songsOf(library->cache(), live), testing::SizeIs(1));
    EXPECT_THAT(groups(GroupedBy::artist, live), ElementsAre("Unknown: a"));
    // The playlist in the folder keeps its song from outside. Rest.m3u names a song from the
    // folder, but lies elsewhere and is left out.
    EXPECT_THAT(describe(playlistsOf(library->cache(), live)), ElementsAre("Both: a b"));
}

TEST_F(Library, AWaveFileIsNamedByItsRiffInfo) {
    const auto chunk = [](const char* id, const std::string& bytes) {
        // The size fits into one byte only because the chunks here are short. Their lengths are
        // even, so no byte of padding is needed between them.
        return id + std::string{char(bytes.size()), 0, 0, 0} + bytes;
    };
    const std::string format = "\1\0\1\0\x08\0\0\0\x08\0\0\0\1\0\x08\0"s;
    const std::string info = "INFO" + chunk("INAM", "Zebra\0"s) + chunk("IART", "Ida\0"s);
    music.write("1.wav", chunk("RIFF", "WAVE" + chunk("fmt ", format) + chunk("LIST", info) +
                                           chunk("data", std::string(16, '\x80'))));
    scan();
    EXPECT_THAT(groups(GroupedBy::artist), ElementsAre("Ida: Zebra"));
}

TEST_F(Library, TheCacheFileHasItsLayoutAndKeepsTheLengthOfAFileThatTellsNone) {
    // Drive M leads to the temporary folder, so the stored path "M:\M\a.mp3" means the file in its
    // subfolder "M".
    const char16_t letter = attachVolume({.letter = u'M', .folder = music.host()});
    music.write("M/a.mp3", "no length");
    const std::string header = "S\0N\0F\0D\0\0\x60\0\0"s;
    const std::string bytes =
        header + "M\0I\0F\0O\0M\0:\0\\\0M\0\\\0a\0.\0m\0p\0003\0\0\0\x4C\x1D\0\0"s;
    // Guards the literal above: an octal escape takes up to three digits, so "\0003" is a null and
    // then the character 3. An escape that took in more or less would change the size.
    ASSERT_EQ(bytes.size(), 46u);
    data.write("sndfind.dat", bytes);
    restart();
    const auto songs = songsOf(library->cache(), {});
    ASSERT_EQ(songs.size(), 1u);
    EXPECT_EQ(cellText(FileListItem::ofFile(songs[0]), FileColumn::time), u"1:40");
    // Another path than the one last saved to, so the library writes although its cache has not
    // changed.
    ASSERT_EQ(save({data.path(u"copy.dat"), paths.playlists}), ERROR_SUCCESS);
    EXPECT_EQ(data.read("copy.dat"), bytes);
    EXPECT_EQ(data.read("playlist.dat"), "P\0L\0A\0Y\0\0\x70\0\0"s);

    // The folder stays, so the file counts as gone and not as unplugged, and its entry leaves the
    // cache and then the file.
    fs::remove(music.host() / "M/a.mp3");
    restart();
    EXPECT_EQ(data.read("sndfind.dat"), header);
    EXPECT_EQ(loads, 2);
    // The folder does not exist. SaveCache() itself only begins, so it is finishSaving() that
    // brings the error.
    EXPECT_NE(save({data.path(u"gone\\a.dat"), paths.playlists}), ERROR_SUCCESS);
    detachVolume(letter);
}

TEST_F(Library, PlaylistsKeepTheirOrderOutlastDamageOfTheOtherFileAndAreReadAgainWhenChanged) {
    // 307 characters even without the folder above, more than the 260 of MAX_PATH.
    const std::string deep = std::string(150, 'x') + '/' + std::string(150, 'y') + "/b.mp3";
    song("a.mp3", {"A"});
    song(deep, {"B"});
    // Lies outside the scanned folder, so it shows in the playlist but not among the titles.
    data.write("outside.mp3", id3v2({"Outside"}) + mp3Frames(1));
    const fs::path list = music.write(
        "Trip.m3u", deep + "\nmissing.mp3\na.mp3\n" + (data.host() / "outside.mp3").native());
    // A playlist without songs is not listed.
    music.write("Nothing.m3u", "#EXTM3U");
    music.write("Titled.wpl",
                "<smil><head><title>Zest</title></head><body><media src='a.mp3'/></body></smil>");
    scan();
    save();
    restart();
    EXPECT_THAT(titles(), ElementsAre("A", "B"));
    EXPECT_THAT(playlists(), ElementsAre("Trip: B A Outside", "Zest: A"));
    EXPECT_EQ(stateOf(u"Trip.m3u"), MusicLibrary::PlaylistState::current);

    // Damages the beginning of the songs' file only. The playlists have a file of their own and
    // must survive.
    data.write("sndfind.dat", "X" + data.read("sndfind.dat").substr(1));
    music.write("Trip.m3u", "a.mp3");
    // Moves the time on by a whole hour, so that the change shows however coarse the clock of the
    // disk is.
    fs::last_write_time(list, fs::last_write_time(list) + 1h);
    restart();
    EXPECT_THAT(titles(), IsEmpty());
    EXPECT_THAT(playlists(), ElementsAre("Trip: B A Outside", "Zest: A"));
    restart();
    // Loading shows the playlist as it was stored and does not read the new text; the change is
    // only told until refreshPlaylist() is called.
    EXPECT_EQ(stateOf(u"Trip.m3u"), MusicLibrary::PlaylistState::changed);
    library->refreshPlaylist(music.path(u"Trip.m3u"));
    wait();
    EXPECT_THAT(playlists(), ElementsAre("Trip: A", "Zest: A"));
}

TEST_F(Library, APlaylistOutlastsTheAbsenceOfItsDisk) {
    song("disk/a.mp3", {"A"});
    song("b.mp3", {"B"});
    music.write("Trip.m3u", "disk/a.mp3\nb.mp3\n");
    music.write("disk/Own.m3u", "a.mp3\n");
    scan();
    save();
    // To the library this looks like an unplugged disk: the folder itself is missing. Under a name
    // that begins with a dot the scan does not find it either.
    fs::rename(music.host() / "disk", music.host() / ".away");
    EXPECT_EQ(stateOf(u"Trip.m3u"), MusicLibrary::PlaylistState::current);
    EXPECT_EQ(stateOf(u"disk\\Own.m3u"), MusicLibrary::PlaylistState::current);
    library->refreshPlaylist(music.path(u"Trip.m3u"));
    wait();
    // The refresh leaves out songs that are out of reach, so A stays in the cache.
    EXPECT_THAT(titles(), ElementsAre("B", "A"));

    restart();
    scan();
    save();
    restart();
    // A scan, unlike a refresh, drops what it does not find.
    EXPECT_THAT(titles(), ElementsAre("B"));
    EXPECT_THAT(playlists(), ElementsAre("Trip: B"));
    EXPECT_EQ(stateOf(u"Trip.m3u"), MusicLibrary::PlaylistState::current);

    fs::rename(music.host() / ".away", music.host() / "disk");
    // A song that was missing when the list was read is there now, which counts as a change just
    // like a loss.
    EXPECT_EQ(stateOf(u"Trip.m3u"), MusicLibrary::PlaylistState::changed);
    restart();
    EXPECT_THAT(playlists(), ElementsAre("Trip: A B"));
}

TEST_F(Library, DamageAnywhereInTheCacheFilesCostsNoMoreThanAScan) {
    song("a.mp3", {"A", "Ida"});
    song("b.mp3", {"B", "Ida"});
    music.write("Both.m3u", "b.mp3\na.mp3");
    scan();
    save();
    std::map<std::string, std::string> whole;
    for (const char* name : {"sndfind.dat", "playlist.dat", "sndfind.tags"})
        whole[name] = data.read(name);

    for (const auto& [name, bytes] : whole) {
        // As 13 is odd, the offsets are odd and even in turn, so the loop below cuts the file
        // short in one round and spoils two bytes in the next.
        for (std::size_t at = 0; at < bytes.size(); at += 13) {
            // Restores all three files each time, since the restart and the scan before may have
            // written them anew.
            for (const auto& [each, good] : whole) data.write(each, good);
            data.write(
                name, at % 2 ? bytes.substr(0, at) : std::string(bytes).replace(at, 2, "\xFF\x7F"));
            restart();
            scan();
            ASSERT_THAT(groups(GroupedBy::artist), ElementsAre("Ida: A B")) << name << at;
            ASSERT_THAT(playlists(), ElementsAre("Both: B A")) << name << at;
        }
    }
}

TEST_F(Library, MutatedCacheFilesShowNothingWrongAndAScanBringsBackTheRest) {
    song("a.mp3", {"A", "Ida"});
    song("b.mp3", {"B", "Ida"});
    music.write("Both.m3u", "b.mp3\na.mp3");
    scan();
    save();
    // Has its default seed, so each run makes the same damage, and the name and round in a message
    // are enough to find it again.
    std::mt19937 random;
    for (const char* name : {"sndfind.dat", "playlist.dat", "sndfind.tags"}) {
        const std::string whole = data.read(name);
        for (int round = 0; round < 1000; ++round) {
            data.write(name, mutated(whole, random));
            // Without the library, which would write the files anew and wait for the disk.
            MusicCache cache;
            MusicReader loader(cache, *this, fileJudge(), {});
            readCacheFiles(paths, loader);
            // Songs may be missing after the load, but none may have a wrong title.
            for (const MusicPtr& file : songsOf(cache, {}))
                ASSERT_THAT(toUtf8(file->title), testing::AnyOf("A", "B")) << name << round;

            // What was loaded from the damaged file is handed to the scan as known, so the scan
            // also has to see through wrong entries.
            const std::vector<MusicPtr> known = cache.snapshot();
            MusicReader scanner(cache, *this, fileJudge(), known);
            search(known, scanner);
            ASSERT_THAT(describe(groupsOf(cache, {}, GroupedBy::artist, u"", genres)),
                        ElementsAre("Ida: A B"))
                << name << round;
            ASSERT_THAT(describe(playlistsOf(cache)), ElementsAre("Both: B A")) << name << round;
        }
        data.write(name, whole);
    }
}

TEST_F(Library, ShowsOnceWhatTheCacheFilesSpellInAnotherWay) {
    song("a.mp3", {"A", "Ida"});
    music.write("a.m3u", "a.mp3");
    scan();
    save();
    // The length is given because the text contains nulls, at which a view made from the literal
    // alone would end.
    const std::string_view stem("\\\0a\0.\0m", 7);
    for (const char* name : {"sndfind.dat", "playlist.dat"}) {
        std::string bytes = data.read(name);
        // Without a match the loop below would change nothing, and the test would pass without
        // testing anything.
        ASSERT_NE(bytes.find(stem), bytes.npos);
        // Ends by itself: the stem with a capital letter is no longer found.
        for (std::size_t at; (at = bytes.find(stem)) != bytes.npos;) bytes[at + 2] = 'A';
        data.write(name, bytes);
    }
    MusicCache cache;
    MusicReader loader(cache, *this, fileJudge(), {});
    readCacheFiles(paths, loader);
    const std::vector<MusicPtr> known = cache.snapshot();
    MusicReader scanner(cache, *this, fileJudge(), known);
    search(known, scanner);
    EXPECT_THAT(songsOf(cache, {}), testing::SizeIs(1));
    EXPECT_THAT(describe(playlistsOf(cache)), ElementsAre("a: A"));
}

TEST_F(Library, ASongThatIsAddedWhileTheCacheIsWrittenIsSavedBeforeTheEnd) {
    song("a.mp3", {"A"});
    scan();
    ASSERT_EQ(library->SaveCache(paths), ERROR_SUCCESS);
    song("b.mp3", {"B"});
    // Its end asks for a second saving. If the first still runs, that is noted in savesAgain_, and
    // the end of the library in restart() waits for both.
    library->AddFile(music.path(u"b.mp3"));
    wait();
    restart();
    EXPECT_THAT(titles(), ElementsAre("A", "B"));
}

TEST(SaveOrder, AnOlderStateNeverTakesThePlaceOfANewerOne) {
    SaveOrder order;
    std::vector<std::uint64_t> written;
    const auto save = [&](const std::u16string& file, std::uint64_t revision, DWORD error = 0) {
        EXPECT_EQ(order.save(file, revision, [&] { return written.push_back(revision), error; }),
                  error);
    };
    save(u"a", 3);
    save(u"a", 2);
    save(u"b", 1);
    // The write fails, so state 5 never gets into the file. State 4 is still newer than the 3 that
    // lies there and has to be written, while 2 was skipped without an error and "b" has an order
    // of its own.
    save(u"a", 5, ERROR_DISK_FULL);
    save(u"a", 4);
    EXPECT_THAT(written, ElementsAre(3, 1, 5, 4));
}

TEST_F(Library, ScansAndLoadsEndAtAnyMomentWithoutHarmToTheCacheFiles) {
    // More than two batches, so that a job can also be stopped between them.
    constexpr std::size_t kSongs = 2 * MusicReader::kBatch + 100;
    for (std::size_t i = 0; i < kSongs; ++i) {
        song(std::to_string(i % 20) + '/' + std::to_string(i) + ".mp3", {"Song"}, 0.1);
    }
    music.write("7/damaged.mp3", "makes the worker wait for an answer");
    const auto runFor = [&](int steps) {
        // Waits longer each time, for 0, 20, 80, 180, 320 and 500 ticks, so that the stop falls
        // into different stages of the work.
        for (int step = 0; step < steps * steps * 20; ++step) desktop.passTime(50);
    };
    for (int steps = 0; steps < 6; ++steps) {
        library.emplace(*this);
        startScan();
        runFor(steps);
        library->cancelScan();
        wait();
        // A cancelled scan tells its end just once, also when it had hardly begun.
        EXPECT_EQ(std::exchange(scans, {}).size(), 1u);
        startScan();
        library->RequestStop();
        wait();
        EXPECT_THAT(scans, IsEmpty());
        startScan();
        runFor(steps);
        library.reset();
        // The scan may have come to its end before the library did, so nothing is expected of the
        // count here.
        scans.clear();
    }

    library.emplace(*this);
    scan();
    save();
    for (int steps = 0; steps < 6; ++steps) {
        library.emplace(*this).LoadCache(paths);
        runFor(steps);
        library->stopLoading();
        // If the load had not ended, filesHoldMore_ is still set and the save that this asks for
        // is refused. Otherwise the few songs read so far would replace all the others in the
        // files.
        library->AddFile(music.path(u"0\\0.mp3"));
    }
    restart();
    EXPECT_EQ(titles().size(), kSongs);
}

TEST_F(Library, ALoadWaitsForTheEndOfTheLaunchersStartAndCanBeGivenUpBefore) {
    song("a.mp3", {"A"});
    scan();
    save();
    std::optional<StartGate> starting(std::in_place);
    library.emplace(*this).LoadCache(paths);
    // Takes the place of a library whose load still waits at the gate. That load has to give up
    // there, or this would hang.
    library.emplace(*this).LoadCache(paths);
    const auto hasLoaded = [&] { return desktop.passTime(50), loads > 0; };
    // No load may end while the gate is closed. A short wait is enough, as it has to run out in
    // full.
    EXPECT_FALSE(waitUntil(hasLoaded, 100ms));
    starting.reset();
    ASSERT_TRUE(waitUntil(hasLoaded));
    EXPECT_THAT(titles(), ElementsAre("A"));
}

TEST_F(Library, EndsWithoutADiskThatDoesNotAnswer) {
    song("a.mp3", {"A"});
    // The work outlives the library, so it holds the latches together with the test instead of
    // pointing to local variables.
    const auto awake = std::make_shared<std::latch>(1);
    const auto read = std::make_shared<std::latch>(1);
    library->load([=, path = music.path(u"a.mp3")](MusicReader& reader) {
        awake->wait();
        reader.add(std::array{path});
        read->count_down();
    });
    // Has to return although the work is still waiting.
    library.reset();
    awake->count_down();
    // The work goes on with its own data after the library has gone. The test waits for it, so
    // that its folder is not removed under it.
    read->wait();
    EXPECT_EQ(loads, 0);
}

TEST_F(Library, ADiskThatSleepsHoldsUpOnlyItsOwnMusic) {
    song("a.mp3", {"A"});
    song("b/b.mp3", {"B"});
    song("nas/c.mp3", {"C"});
    song("z/z.mp3", {"Z"});
    music.write("nas/odd.mpga", "nobody can tell before it was read");
    music.write("z/All.m3u", "../a.mp3\nz.mp3\n");
    const auto awake = std::make_shared<std::latch>(1);
    // A judge that does not return holds up its reader just as a sleeping disk would.
    askJudge = [awake](const FoundFileInfo&) { awake->wait(); };

    startScan();
    // Z comes after the sleeping folder in the order of the scan and is found nevertheless.
    expectWhileWaitingFor(u"nas", {"A", "B", "Z"}, {"All: A Z"});
    library->cancelScan();
    wait();
    EXPECT_EQ(scans.size(), 1u);
    EXPECT_THAT(titles(), ElementsAre("A", "B", "Z")) << "what was found stays";

    startScan();
    expectWhileWaitingFor(u"nas", {"A", "B", "Z"}, {"All: A Z"});
    // Lets both judges go, that of the cancelled scan and that of the present one.
    awake->count_down();
    wait();
    EXPECT_THAT(titles(), ElementsAre("A", "B", "C", "odd", "Z"));
}

TEST_F(Library, WhatLeadsToADiskThatSleepsHoldsUpNothingElse) {
    song("a.mp3", {"A"});
    song(".nas/b.mp3", {"B"});
    song(".nas/c.mp3", {"C"});
    fs::create_symlink(".nas/c.mp3", music.host() / "link.mp3");
    music.write("Both.m3u", "a.mp3\n.nas/b.mp3\n");
    {
        const SleepingDisk nas(music.host() / ".nas");
        startScan();
        expectWhileWaitingFor(u".nas", {"A"}, {"Both: A"});
        nas.wakeUp();
        wait();
        // C comes in through the link. B lies in a hidden folder that is not scanned, so only the
        // playlist has it.
        EXPECT_THAT(titles(), ElementsAre("A", "C"));
        EXPECT_THAT(playlists(), ElementsAre("Both: A B"));
    }
    song("gone.mp3", {"Gone"});
    scan();
    save();
    fs::remove(music.host() / "gone.mp3");

    const SleepingDisk nas(music.host() / ".nas");
    library.reset();
    library.emplace(*this).LoadCache(paths);
    // Gone is on a disk that answers and disappears while the other one still sleeps. C stays as
    // it was stored.
    expectWhileWaitingFor(u".nas", {"A", "C"}, {"Both: A"});
    // Songs on a silent disk are left out of the comparison, so they do not count as changed.
    EXPECT_EQ(stateOf(u"Both.m3u"), MusicLibrary::PlaylistState::current);
    nas.wakeUp();
    wait();
    EXPECT_THAT(playlists(), ElementsAre("Both: A B"));
}

TEST_F(Library, WhatIsStoredIsShownAtOnceAndADiskThatSleepsIsNamed) {
    // A copy, since setenv() may overwrite what getenv() points to.
    const std::string usualHome = std::getenv("HOME");
    setenv("HOME", music.host().c_str(), 1);
    song("local/a.mp3", {"A"});
    song("local/gone.mp3", {"Gone"});
    song("nas/b.mp3", {"B"});
    music.write("local/Both.m3u", "a.mp3\n../nas/b.mp3\ngone.mp3\n");
    // The second song does not exist yet. It is written only after the save, so the next start has
    // to read it and ask the judge.
    music.write("nas/Own.m3u", "b.mp3\nlate.mpga\n");
    scan();
    save();
    fs::remove(music.host() / "local/gone.mp3");
    music.write("nas/late.mpga", "nobody can tell before it was read");
    const auto awake = std::make_shared<std::latch>(1);
    askJudge = [awake](const FoundFileInfo&) { awake->wait(); };

    library.reset();
    const auto start = [&] {
        loads = 0;
        library.emplace(*this).LoadCache(paths);
        EXPECT_TRUE(waitUntil([&] { return desktop.passTime(1), loads > 0; }));
        // The deleted song may still be there at this moment, as the load only shows what was
        // stored; the confirmation takes it away afterwards.
        EXPECT_THAT(titles(), testing::IsSupersetOf({"A", "B"}));
        expectWhileWaitingFor(u"nas", {"A", "B"}, {"Both: A B", "Own: B"});
    };
    start();
    // Saving works while the confirmation still waits for the disk, and the start after it must
    // show the same lists.
    save();
    library.reset();
    start();
    awake->count_down();
    wait();
    EXPECT_THAT(playlists(), ElementsAre("Both: A B", "Own: B late"));
    // The end of the confirmation sends an empty progress, which clears the name of the disk.
    EXPECT_EQ(waiting, u"");
    setenv("HOME", usualHome.c_str(), 1);
}

TEST_F(Library, NamesWithWildcardsOrThatDifferOnlyInCaseAreFilesOfTheirOwn) {
    song("Why?.mp3", {"A"});
    song("Whyx.mp3", {"B"});
    song("a|b*.mp3", {"C"});
    song("song.mp3", {"D"});
    song("Song.mp3", {"E"});
    // A single byte that is not valid UTF-8. The name has to survive the way into the cache file
    // and back.
    song("caf\xE9.mp3", {"F"});
    scan();
    save();
    restart();
    EXPECT_THAT(titles(), testing::UnorderedElementsAre("A", "B", "C", "D", "E", "F"));
}

TEST_F(Library, WhereTheTagLibraryGivesUpTheOldTagAndTheNameStillTell) {
    CMusicInfo file;
    music.write("odd.mpga", "RIFF");
    ASSERT_TRUE(file.ReadInfo(music.path(u"odd.mpga")));
    EXPECT_EQ(file.title, u"odd");
    // The content decides on the format, not the extension.
    EXPECT_EQ(file.flags, CMusicInfo::kWave);
    music.write("cut.mp3", id3v1({" Caf\xE9", "Ida", "Tide"}, 200));
    ASSERT_TRUE(file.ReadInfo(music.path(u"cut.mp3")));
    EXPECT_EQ(file.title, u"Café");
    EXPECT_TRUE(file.hasFullTags());
    // The old tag has a number for its genre that is not taken over; -1 stands for none.
    EXPECT_EQ(file.genreNumber, -1);
    EXPECT_FALSE(file.ReadInfo(music.path(u"gone.mp3")));
}

TEST_F(Library, TextsOfOldProgramsAreInTheirCodePage) {
    const auto chunk = [](const std::string& id, const std::string& content) {
        return id + static_cast<char>(content.size()) + std::string(3, '\0') + content;
    };
    const std::string sound = chunk("fmt ", "\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x08\0"s);
    const std::string info = chunk("LIST", "INFO" + chunk("INAM", "Gr\xFCn, gr\xFCn"));
    music.write("info.wav", chunk("RIFF", "WAVE" + sound + info + chunk("data", "\x80\x80")));
    // An ID3v1 tag does not say how its text is encoded, so the reader has to find that out for
    // itself.
    music.write("russian.mp3",
                mp3Frames(1) + id3v1({"\xCF\xE5\xF1\xED\xFF \xEE \xE4\xEE\xEC\xE5"}, 1));
    CMusicInfo file;
    ASSERT_TRUE(file.ReadInfo(music.path(u"info.wav")));
    EXPECT_EQ(file.title, u"Grün, grün");
    ASSERT_TRUE(file.ReadInfo(music.path(u"russian.mp3")));
    EXPECT_EQ(file.title, u"Песня о доме");

    // Reads the same file anew each time, as the user's locale decides what its bytes mean.
    const auto latin1Title = [&] {
        EXPECT_TRUE(file.ReadInfo(music.path(u"latin1.mp3")));
        return toUtf8(file.title);
    };
    music.write("latin1.mp3", id3v2({"\xAF\xF3\xB3w"}, Id3Encoding::latin1) + mp3Frames(1));
    EXPECT_EQ(latin1Title(), "¯ó³w");
    setUserLocale("pl_PL");
    EXPECT_EQ(latin1Title(), "Żółw");
    // Sets the locale back, since it would change what later tests read.
    setUserLocale("");
}

TEST(FolderScan, TakesTheUsersFoldersForTheMachine) {
    const TemporaryFolder home, disk;
    const std::string usualHome = std::getenv("HOME");
    setenv("HOME", home.host().c_str(), 1);
    const std::u16string own = fromHostPath(home.host().native());
    const std::u16string linked = fromHostPath(disk.host().native());
    fs::create_directory(home.host() / "Music");
    // The music folder lies in the home, so it is not named a second time.
    EXPECT_THAT(foldersOfFixedDrives(), ElementsAre(own));
    fs::remove(home.host() / "Music");
    // Now it leads to another place, which a search of the home alone would not reach, and is
    // listed as well.
    fs::create_directory_symlink(disk.host(), home.host() / "Music");
    EXPECT_THAT(foldersOfFixedDrives(), testing::UnorderedElementsAre(own, linked));
    const PluggedDisks disks({PluggedDisks::Mount{"E", "/media/ann/Songs"}});
    EXPECT_THAT(foldersOfFixedDrives(),
                testing::UnorderedElementsAre(own, linked, fromHostPath("/media/ann/Songs")));
    setenv("HOME", usualHome.c_str(), 1);
}

TEST_F(Library, FindsTheMusicOfTheFixedDrives) {
    const std::string usualHome = std::getenv("HOME");
    setenv("HOME", music.host().c_str(), 1);
    song("low.mp3", {"Low Water"});
    // Takes the place of a folder's name. HOME leads to the temporary folder, so that is where the
    // song is found.
    library->AddScanFolder(kFixedDrives, kMusicPatterns);
    library->Scan({});
    wait();
    EXPECT_TRUE(library->cache().find(music.path(u"low.mp3")));
    setenv("HOME", usualHome.c_str(), 1);
}

TEST(FolderScan, EstimatesItsEndOnlyFromWhatItHasDone) {
    TimeLeft steady, stuck;
    // Up to 15 seconds there is no estimate yet, which is told as 0.
    EXPECT_EQ(steady.seconds(15'000, 0.2), 0);
    // A quarter took 15 seconds, so the other three take 45.
    EXPECT_EQ(steady.seconds(15'001, 0.25), 45);
    EXPECT_EQ(steady.seconds(60'000, 0.5), 30);
    // With nothing done there is nothing to reckon from, however long it has taken.
    EXPECT_EQ(stuck.seconds(16'000, 0), 0);
}

TEST(DragText, AGroupHasAllItsFilesUnlessSomeOfThemAreChosen) {
    const auto file = [](std::u16string name) {
        return std::make_shared<const CMusicInfo>(
            CMusicInfo{.path = name + u".mp3", .title = name});
    };
    const auto a = file(u"a"), b = file(u"b"), c = file(u"c");
    // The name has characters that are dropped from the text, and the files are in the wrong
    // order: they come out sorted.
    const auto one = std::make_shared<const MusicGroup>(MusicGroup{u"1", u"Why? <A:B>", {b, a}});
    const auto two = std::make_shared<const MusicGroup>(MusicGroup{u"2", u"Two", {c}});
    using Row = FileListItem;
    // The row of group two is not among those chosen, so its file stands alone, without a folder
    // around it.
    EXPECT_EQ(BuildDragText(std::array{Row::ofGroup(one), Row::ofFile(c, two)}),
              u"<DIR name=\"Why AB\">a.mp3|b.mp3|</DIR>c.mp3|");
    // Group one is chosen together with one of its files, and then only that file goes along.
    // Group two has none chosen and gives all that it has.
    EXPECT_EQ(BuildDragText(std::array{Row::ofGroup(one), Row::ofFile(b, one), Row::ofGroup(two)}),
              u"<DIR name=\"Why AB\">b.mp3|</DIR><DIR name=\"Two\">c.mp3|</DIR>");
    EXPECT_EQ(BuildDragText(std::array{Row::ofNoneFound(u"Nothing")}), u"");
}

}  // namespace
}  // namespace tovan::launcher
