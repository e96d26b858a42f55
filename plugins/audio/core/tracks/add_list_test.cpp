/*
 * Tests the path from a list to tracks and problems on real files in temporary folders, and with
 * it listContents(), which lists a folder for a data disc. Several tests run gather() and
 * listContents() on the same folder, since both have to agree on what is hidden, private or no
 * file at all, while they differ on what belongs on the disc. Expected paths are written with
 * backslashes, whereas the files are made through host paths. The last test is about the CD text
 * that gets recorded.
 */
#include "plugins/audio/core/tracks/add_list.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <fstream>

#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/folder_contents.h"

namespace tovan::brantor {
namespace {

using testing::ElementsAre;

std::vector<std::u16string> namesOf(const Gathered& found) {
    std::vector<std::u16string> names;
    for (const Track& track : found.tracks) names.push_back(track.name);
    return names;
}

TEST(AddList, AnAlbumGivesEachSongOnceWhateverLiesBesideThem) {
    const TemporaryFolder top;
    for (const char* name : {"album/1.mp3", "album/cd2/2.FLAC", "album/3.opus", "other.wav"}) {
        top.write(name);
    }
    // More covers than the room of 3 allows for, which shows that companions take up none of it.
    for (int scan = 0; scan < 9; ++scan) top.write("album/" + std::to_string(scan) + ".jpg");
    // The playlist repeats a song of the album in another spelling, names one outside the folder,
    // one that is missing and two on the network.
    top.write("album/all.m3u",
              "1.mp3\n1.MP3\n../other.wav\ngone.mp3\nsmb://nas/4.mp3\n\\\\nas\\5.mp3");
    // Leads back to the folder above the album, so a walk that followed it would go round in
    // circles.
    std::filesystem::create_directory_symlink(top.host(), top.host() / "album/loop");

    // A link whose target does not exist; it has to count as missing although the link itself is
    // there.
    std::filesystem::create_symlink("gone.mp3", top.host() / "dead.mp3");

    const auto given =
        SplitList(joinList({top.path(u"album"), top.path(u"none.m3u8"), top.path(u"dead.mp3")}));
    // Just enough: two songs from the scan and other.wav from the playlist make 3, which is not
    // more than 3. The failed entries do not count.
    const Gathered found = gather(given, {.accepted = file_type::kAll, .room = 3});
    EXPECT_THAT(namesOf(found), ElementsAre(u"1.mp3", u"2.FLAC", u"other.wav"));
    // The order matters here. First come the songs of the album's playlist, then what the scan
    // met, then the other two entries of the list.
    EXPECT_THAT(found.problems,
                ElementsAre(Problem{top.path(u"album\\gone.mp3"), task_error::missingAudioFile},
                            Problem{u"smb://nas/4.mp3", task_error::missingAudioFile},
                            Problem{u"\\\\nas\\5.mp3", task_error::missingAudioFile},
                            Problem{top.path(u"album\\3.opus"), task_error::noAudioFile},
                            Problem{top.path(u"album\\loop"), kLinkedFolder},
                            Problem{top.path(u"none.m3u8"), task_error::missingAudioFile},
                            Problem{top.path(u"dead.mp3"), task_error::missingAudioFile}));

    // The same 3 songs now exceed the room, and even the two that would fit are gone.
    const Gathered tooMany = gather(given, {.accepted = file_type::kAll, .room = 2});
    EXPECT_TRUE(tooMany.tracks.empty());
    EXPECT_THAT(tooMany.problems, ElementsAre(Problem{{}, task_error::tooManyTracks}));
}

TEST(AddList, AFolderGivesItsSongsInTheirOrderAndNothingThatOnlyLooksLikeOne) {
    const TemporaryFolder top;
    // The last two names are leftovers of copying that end like songs, while the one with three
    // dots is a real title. Dots alone must not decide.
    for (const char* name : {"10 j.mp3", "2 b.mp3", "Zoo.mp3", "air.mp3", "...And more.mp3",
                             "._2 b.mp3", ".unfinished-copy-1-2.MP3"}) {
        top.write(std::string("album/") + name, "sound");
    }
    const Gathered found = gather({{.path = top.path(u"album")}}, {file_type::kAll});
    // Numbers sort by their value, 2 before 10, and letters without regard to case, air before
    // Zoo.
    EXPECT_THAT(namesOf(found),
                ElementsAre(u"...And more.mp3", u"2 b.mp3", u"10 j.mp3", u"air.mp3", u"Zoo.mp3"));

    Track folder{.path = top.path(u"album"), .isFolder = true};
    Problems problems;
    EXPECT_TRUE(listContents(folder, problems, {}));
    // The listing for a data disc must leave out the same two leftovers, so both arrive at 5.
    EXPECT_EQ(folder.contents.size(), found.tracks.size());
}

/// As the daemon of a music player leaves them in the music folder.
TEST(AddList, WhatIsNoFileIsPassedOverInAFolderAndNamedAsSuchByItself) {
    const TemporaryFolder top;
    top.write("Music/song.mp3", "sound");
    std::filesystem::create_directory(top.host() / "Music/.mpd");
    // Two of the pipes are named like a song and a playlist, so the name alone would let them in.
    // Opening a pipe that nobody writes to blocks, so a mistake here may show as a test that
    // hangs.
    const std::pair<const char*, mode_t> streams[] = {{"Music/.mpd/fifo", S_IFIFO},
                                                      {"Music/.mpd/socket", S_IFSOCK},
                                                      {"Music/radio.mp3", S_IFIFO},
                                                      {"Music/radio.m3u", S_IFIFO}};
    // On Linux, pipes and sockets can be made this way without special rights, unlike devices.
    for (const auto& [name, kind] : streams)
        ASSERT_EQ(mknod((top.host() / name).c_str(), kind | 0600, 0), 0);
    // A link to the pipe must be passed over just like the pipe.
    std::filesystem::create_symlink("radio.mp3", top.host() / "Music/link.mp3");

    const Gathered found = gather({{.path = top.path(u"Music")}}, {file_type::kAll});
    EXPECT_THAT(namesOf(found), ElementsAre(u"song.mp3"));
    EXPECT_EQ(found.problems, Problems());
    Track folder{.path = top.path(u"Music"), .isFolder = true};
    Problems problems;
    EXPECT_TRUE(listContents(folder, problems));
    EXPECT_EQ(problems, Problems());

    // Chosen by itself, each must be named as no file. For radio.m3u this depends on add()
    // checking that before it reads a playlist.
    for (const auto& [name, kind] : streams) {
        const std::u16string path = fromHostPath((top.host() / name).native());
        const Gathered alone = gather({{.path = path}}, {file_type::kAll});
        EXPECT_EQ(alone.problems, (Problems{{path, kNoFile}})) << name;
    }
}

TEST(AddList, AGroupOfTheFinderEndsWhereItIsClosed) {
    const TemporaryFolder top;
    top.write("a.mp3");
    top.write("b.mp3");
    // The bar at the start and the doubled one after a.mp3 give empty entries, which must become
    // neither tracks nor contents. The closing tag has to send b.mp3 back to the top level.
    const auto given = SplitList(u"|<DIR name=\"Live\">" + top.path(u"a.mp3") + u"||</DIR>" +
                                 top.path(u"b.mp3") + u"|");
    // Without kept folders the group dissolves in its place, so its song still comes before b.mp3.
    EXPECT_THAT(namesOf(gather(given, {file_type::kAll})), ElementsAre(u"a.mp3", u"b.mp3"));
    const Gathered kept = gather(given, {.accepted = file_type::kAll, .keepsFolders = true});
    ASSERT_THAT(namesOf(kept), ElementsAre(u"Live", u"b.mp3"));
    // The empty entry between the two bars has not been counted.
    EXPECT_EQ(kept.tracks[0].contents.size(), 1u);
}

TEST(FolderContents, OfAFolderThatHoldsOnlyPlaylistsAreTheirSongs) {
    const TemporaryFolder folder;
    folder.write("Albums/a.mp3");
    // The entries are relative to the playlist's own folder, so they lead out of Lists and into
    // Albums.
    folder.write("Lists/For the road.m3u", "../Albums/a.mp3\n../Albums/gone.mp3\n");
    Track lists{.path = folder.path(u"Lists"), .isFolder = true, .name = u"Lists"};
    Problems problems;
    EXPECT_TRUE(listContents(lists, problems));
    ASSERT_EQ(lists.contents.size(), 2u);
    // The song gets a place of its own on the disc under its bare name, while the source still
    // points to where it lies.
    EXPECT_EQ(lists.contents[1].place, u"a.mp3");
    EXPECT_EQ(lists.contents[1].source, folder.path(u"Albums\\a.mp3"));
    EXPECT_EQ(problems,
              (Problems{{folder.path(u"Albums\\gone.mp3"), task_error::missingAudioFile}}));
}

TEST(FolderContents, LeaveDiscImagesOutAndSayOnceWhatOpensThem) {
    const TemporaryFolder top;
    for (const char* name :
         {"song.flac", "song.cue", "cover.jpg", "Live.bin", "Live.cue", "Set (Track 1).bin",
          "Set (Track 2).bin", "Set.cue", "film.ISO", "saved.gi"}) {
        top.write(std::string("Music/") + name, "content");
    }
    const auto isImage = [&](const char16_t* name, HRESULT code) {
        return Problem{top.path(std::u16string(u"Music\\") + name), code};
    };
    // One problem for each image, however many files it has. For the .bin files it names the cue
    // sheet, as that is what opens them.
    const auto images = testing::UnorderedElementsAre(
        isImage(u"Live.cue", kDiscImage), isImage(u"Set.cue", kDiscImage),
        isImage(u"saved.gi", kDiscImage), isImage(u"film.ISO", kOtherDiscImage));
    Track folder{.path = top.path(u"Music"), .isFolder = true};
    Problems problems;
    EXPECT_TRUE(listContents(folder, problems));
    std::vector<std::u16string> onDisc;
    for (const Track::Content& entry : folder.contents) onDisc.push_back(entry.place);
    // On a data disc song.cue stays, for it goes with a song and not with an image.
    EXPECT_THAT(onDisc, testing::UnorderedElementsAre(u"song.flac", u"song.cue", u"cover.jpg"));
    EXPECT_THAT(problems, images);

    const Gathered found = gather({{.path = top.path(u"Music")}}, {file_type::kAll});
    // An audio CD has no use for the cue sheet and the cover, and drops them without a problem.
    EXPECT_THAT(namesOf(found), ElementsAre(u"song.flac"));
    EXPECT_THAT(found.problems, images) << "an audio CD says the same";
}

/// As of a home folder that somebody adds whole.
TEST(FolderContents, AreAllButWhatIsHidden) {
    const TemporaryFolder home;
    const std::filesystem::path top = home.host() / "ida";
    const std::vector<std::string> belonging{
        "song.mp3",
        "song.lrc",
        "Music/all.m3u",
        "Music/Set/Cover.jpg",
        "Music/Set/CD 1/a.ogg",
        "Music/Set/CD 1/b.opus",
        "Music/Set/CD 1/Scans/1.png",
        "Music/...And more/c.flac",
        "Music/Set/booklet.pdf",
    };
    for (const std::string& file : belonging) home.write("ida/" + file, "content");
    // Hidden by a folder at the top, by one deeper down, or by the file's own name. None of them
    // may turn up, not even the songs.
    for (const char* file : {".ssh/id_rsa", ".config/browser/logins.json",
                             ".local/share/Trash/files/old.mp3", ".hidden.mp3"})
        home.write(std::string("ida/") + file, "content");

    Track folder{.path = fromHostPath(top.native()), .isFolder = true};
    Problems problems;
    EXPECT_TRUE(listContents(folder, problems));
    std::vector<std::string> onDisc;
    for (const Track::Content& entry : folder.contents) {
        // The one name with dots at its start that may appear is the folder "...And more", hence
        // the test for its ending.
        EXPECT_FALSE(fileName(entry.place).starts_with(u'.') && !entry.place.ends_with(u"more"));
        // Folders are entries as well, but the list above names files only.
        if (!entry.isFolder)
            onDisc.push_back(
                std::filesystem::path(toHostPath(entry.source)).lexically_relative(top));
    }
    EXPECT_THAT(onDisc, testing::UnorderedElementsAreArray(belonging));
    EXPECT_THAT(problems, testing::IsEmpty());

    const Gathered found = gather({{.path = folder.path}}, {file_type::kAll});
    // b.opus is absent because its type is not among the accepted ones, though the data disc above
    // takes it.
    EXPECT_THAT(namesOf(found), testing::UnorderedElementsAre(u"song.mp3", u"a.ogg", u"c.flac"))
        << "nor does an audio CD get what is hidden";
}

TEST(FolderContents, HaveNothingThatTheSuiteKeepsForItselfUnlessThatIsAskedFor) {
    const std::filesystem::path own = userDataFolder();
    std::filesystem::create_directories(own);
    // One song in the suite's own folder and one right beside it, in the parent.
    for (const auto& folder : {own, own.parent_path()}) std::ofstream(folder / "a.mp3") << "sound";
    const auto songsIn = [](const std::filesystem::path& path) {
        Track folder{.path = fromHostPath(path.native()), .isFolder = true};
        Problems problems;
        listContents(folder, problems);
        return std::ranges::count_if(folder.contents, isSong);
    };
    // Were the suite's folder entered from its parent, this would be 2. Named directly, the folder
    // does give its song.
    EXPECT_EQ(songsIn(own.parent_path()), 1);
    EXPECT_EQ(songsIn(own), 1);
}

TEST(CdText, IsRecordedInOneBlockThatCanHoldIt) {
    // The Western block lacks a title and its last field, and the Japanese one is complete.
    const CdTexts texts{.western = {u"", u"Band"}, .japanese = {u"一曲目", u"楽団", u"Bach"}};
    const CdText defaults{u"Track 1", u"Nobody", u"Unknown"};
    // The Japanese title cannot go into the Western block, so the default steps in. "Bach" can,
    // and wins over the default "Unknown".
    EXPECT_EQ(toRecord(texts, false, defaults), (CdTexts{{u"Track 1", u"Band", u"Bach"}}));
    // The Japanese block needs nothing from the defaults, and the Western one stays empty.
    EXPECT_EQ(toRecord(texts, true, defaults), (CdTexts{{}, texts.japanese}));
}

}  // namespace
}  // namespace tovan::brantor
