/*
 * Checks playlists through the public functions alone, on real files in a temporary folder. Most
 * tests write a list byte by byte, read it and compare the paths in order; others write one with
 * writeM3u() and look at its text or read it back. Songs are created only where their presence
 * matters, for the choice of encoding, for names as the disk has them and for silent disks.
 * Non-ASCII letters are spelt as bytes where the encoding is the point.
 */
#include "platform/formats/playlist.h"

#include <gmock/gmock.h>

#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/testing/mutation.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::Optional;

TEST(Playlist, FindsTheFilesOfEveryKindOfEntry) {
    const TemporaryFolder folder;
    const std::string top = folder.host();
    // Mixes line ends, a byte order mark, a blank line and both kinds of slash. In "a%20b%.mp3"
    // the first "%" begins an escape, while the second has no digits behind it and stays. The
    // stream and the file of another computer are left out by default.
    folder.write("lists/a.m3u",
                 "\xEF\xBB\xBF#EXTM3U\r\n#EXTINF:1,One\r\none.mp3\r\n\r\n"
                 "..\\music\\two.mp3\n" +
                     top + "/dr\xC3\xA9i.mp3\nfile://" + top +
                     "/a%20b%.mp3\nhttp://radio.example/live\n"
                     "file://elsewhere/x.mp3\nfile:///E:/old/x.mp3");
    EXPECT_THAT(readPlaylist(folder.path(u"lists\\a.m3u")),
                Optional(ElementsAre(folder.path(u"lists\\one.mp3"), folder.path(u"music\\two.mp3"),
                                     folder.path(u"dréi.mp3"), folder.path(u"a b%.mp3"),
                                     u"E:\\old\\x.mp3")));
    EXPECT_FALSE(readPlaylist(folder.path(u"none.m3u")));
}

TEST(Playlist, IsReadWhileTheDiskOfItsSongsKeepsSilent) {
    const TemporaryFolder folder;
    for (const char* song : {"lists/here.mp3", "nas/there.mp3"}) folder.write(song);
    folder.write("lists/a.m3u", "HERE.mp3\n../nas/THERE.mp3\nR&B \xE9.mp3");
    // From here on "nas" does not answer. "HERE.mp3" still gets its name from the disk, while
    // "THERE.mp3" keeps the case it has in the list.
    const SleepingDisk nas(folder.host() / "nas");
    EXPECT_THAT(
        readPlaylist(folder.path(u"lists\\a.m3u")),
        Optional(ElementsAre(folder.path(u"lists\\here.mp3"), folder.path(u"nas\\THERE.mp3"),
                             folder.path(u"lists\\R&B é.mp3"))));
}

TEST(Playlist, ReadsEachFormatAsPlayersWriteIt) {
    // The lists all name the same song. The WPL one also hides an entry in a comment and has a ">"
    // inside quotes. The ASX one mixes the case of its tags, leaves "&" bare and ends in a value
    // whose quote is never closed, which gives no entry.
    const std::pair<std::string, std::string> lists[] = {
        {"a.M3U", "R&B \xE9.mp3\n"},
        {"a.m3u8", "R&B \xC3\xA9.mp3\n"},
        {"a.wpl",
         "<?wpl version=\"1.0\"?><smil><body><seq><!-- <media src=\"no.mp3\"/> -->"
         "<media tid='>' src=\"R&amp;B &#xE9;.mp3\"/></seq></body></smil>"},
        {"a.asx", "<ASX><Entry><REF\nHref = \"R&B \xC3\xA9.mp3\"></entry><ref href=\"cut"},
    };
    const TemporaryFolder folder;
    for (const auto& [name, content] : lists) {
        // The song itself is never created: a list names its files whether they exist or not.
        const std::u16string path = fromHostPath(folder.write(name, content).native());
        EXPECT_TRUE(isPlaylist(path)) << name;
        EXPECT_THAT(readPlaylist(path), Optional(ElementsAre(folder.path(u"R&B é.mp3")))) << name;
    }
}

TEST(Playlist, ADamagedListIsReadInOnePass) {
    std::string tags = "<asx>";
    // Five million characters of tags without an end. If each were searched to the end of the text
    // for its attributes, the time would grow with the square of their number. The search stops at
    // the next "<" instead.
    for (int tag = 0; tag < 1'000'000; ++tag) tags += "<ref ";
    const TemporaryFolder folder;
    folder.write("a.asx", tags + "href='a.mp3'>");
    EXPECT_THAT(readPlaylist(folder.path(u"a.asx")), Optional(ElementsAre(folder.path(u"a.mp3"))));
}

TEST(Playlist, HasTheTitleThatStandsBeforeItsEntries) {
    // Covers titles with blanks and entities around them, one in a comment, one that belongs to an
    // entry and so is not the list's, and a tag cut off before its ">". In M3U files the same
    // markup means nothing.
    const std::array<std::string, 3> lists[] = {
        {"a.wpl", "<smil><head><title> R&amp;B\n</title></head><body><seq/></body></smil>", "R&B"},
        {"a.asx", "<ASX version='3'><!--<title>No</title>--><Title >Caf\xE9</TITLE>", "Café"},
        {"b.asx", "<asx><entry><title>Song</title><ref href='a.mp3'/></entry></asx>", ""},
        {"cut.asx", "<asx><title", ""},
        {"a.m3u", "<title>No</title>", ""},
        {"a.m3u8", "<title>No</title>", ""}};
    const TemporaryFolder folder;
    for (const auto& [name, content, title] : lists) {
        EXPECT_EQ(toUtf8(playlistTitle(fromHostPath(folder.write(name, content).native()))), title)
            << name;
    }
}

TEST(Playlist, IsWrittenWithHostPathsWholeOrNotAtAll) {
    const TemporaryFolder folder;
    const std::string top = folder.host();
    // In turn: a line break in the title, a length without texts, a path alone, and texts without
    // a length, which is then written as -1.
    std::vector<PlaylistEntry> entries{{folder.path(u"a.wav"), u"So\nng", u"Band", 185},
                                       {folder.path(u"b.wav"), u"", u"", 59},
                                       {folder.path(u"c.wav")},
                                       {folder.path(u"d.wav"), u"Gone", u"Band"}};
    const std::string expected = "#EXTM3U\n#EXTINF:185,So ng - Band\n" + top +
                                 "/a.wav\n#EXTINF:59,b\n" + top + "/b.wav\n" + top +
                                 "/c.wav\n#EXTINF:-1,Gone - Band\n" + top + "/d.wav\n";
    ASSERT_TRUE(writeM3u(folder.path(u"a.m3u"), entries));
    EXPECT_EQ(folder.read("a.m3u"), expected);

    // No host path belongs to this drive, so writing fails and the earlier list must still be
    // there in full.
    entries.push_back({u"Q:\\none.wav"});
    EXPECT_FALSE(writeM3u(folder.path(u"a.m3u"), entries));
    EXPECT_EQ(folder.read("a.m3u"), expected);
}

TEST(Playlist, NamesFilesWhateverTheirNamesAreMadeOf) {
    const TemporaryFolder folder;
    std::vector<PlaylistEntry> entries;
    std::vector<std::u16string> songs;
    // The first name holds a line break and the second a byte that is not UTF-8, so both are
    // written as addresses. The "%" shows that escaping works both ways. The third fits in a line
    // as it is.
    for (const std::string_view name : {"two\nlines 100%é.wav", "old \xE9.wav", "naïve.wav"}) {
        songs.push_back(fromHostPath(folder.host().native() + "/" + std::string(name)));
        entries.push_back({songs.back(), u"", u"", 4});
    }
    ASSERT_TRUE(writeM3u(folder.path(u"a.m3u"), entries));
    EXPECT_THAT(readPlaylist(folder.path(u"a.m3u")), Optional(testing::ElementsAreArray(songs)));
}

TEST(Playlist, MayHaveNamesInUtf8BesideOlderOnes) {
    const TemporaryFolder folder;
    // No single encoding fits: read as UTF-8 the bytes \xFC and \xF6 are invalid, and read as
    // Latin-1 "Café" would come out as "CafÃ©".
    folder.write("a.m3u",
                 "Caf\xC3\xA9.mp3\r\n#EXTINF:1,Fr\xFCh\r\nSch\xF6n.mp3\r\nna\xC3\xAFve.mp3");
    EXPECT_THAT(readPlaylist(folder.path(u"a.m3u")),
                Optional(ElementsAre(folder.path(u"Café.mp3"), folder.path(u"Schön.mp3"),
                                     folder.path(u"naïve.mp3"))));
}

TEST(Playlist, IsInTheEncodingOfTheFilesThatItNames) {
    const TemporaryFolder folder;
    // These must exist, as the encoding is chosen by which files are found. The last name keeps
    // its raw bytes on the disk, too.
    for (const char* name : {"Różne/Dvořák.mp3", "Tête.mp3", "raw \xAF\xF3\xB3w.mp3"})
        folder.write(name);
    folder.write("czech.m3u", "R\xF3\xBFne\\Dvo\xF8\xE1k.mp3\r\nraw \xAF\xF3\xB3w.mp3");
    folder.write("french.asx", "<asx><title>F\xEAte</title>\n<ref href='T\xEAte.mp3'/>");
    EXPECT_THAT(
        readPlaylist(folder.path(u"czech.m3u")),
        Optional(ElementsAre(folder.path(u"Różne\\Dvořák.mp3"),
                             fromHostPath(folder.host().native() + "/raw \xAF\xF3\xB3w.mp3"))));
    // Under a Polish locale \xEA would more likely be "ę". Only the song "Tête.mp3" in the same
    // list speaks for "ê".
    setUserLocale("pl_PL");
    EXPECT_EQ(playlistTitle(folder.path(u"french.asx")), u"Fête");
    // The locale outlives the test, so it is put back for the next ones.
    setUserLocale("");
}

TEST(Playlist, NamesAFileAsTheDiskDoes) {
    const TemporaryFolder folder;
    // On the disk "ö" is an "o" with a combining mark, in the list it is one character. Composed,
    // in capitals or with its full path, the song gets the disk's spelling; the one that is gone
    // keeps the list's.
    folder.write("To\u0308ne.mp3");
    folder.write("a.m3u8", "T\u00F6ne.mp3\nT\u00D6NE.MP3\n" + folder.host().native() +
                               "/T\u00F6ne.mp3\nT\u00F6ne, gone.mp3");
    const std::u16string song = folder.path(u"To\u0308ne.mp3");
    EXPECT_THAT(readPlaylist(folder.path(u"a.m3u8")),
                Optional(ElementsAre(song, song, song, folder.path(u"T\u00F6ne, gone.mp3"))));
}

TEST(MutatedPlaylists, NameFilesOrNothing) {
    const TemporaryFolder folder;
    const std::pair<std::string, std::string> lists[] = {
        {"a.m3u",
         "\xEF\xBB\xBF#EXTM3U\r\n#EXTINF:4,Song\r\n../a.mp3\nfile:///m/b%20c.mp3\nC:\\d.wav\n"},
        {"a.wpl",
         R"(<?wpl version="1.0"?><smil><body><seq><media src="a&amp;&#228;.mp3"/></seq></body></smil>)"},
        {"a.asx",
         R"(<ASX version="3.0"><!-- x --><Entry><Ref href='file:///m/a%C3%A4.wav'/></Entry></ASX>)"}};
    // Without a seed it gives the same numbers in each run, so a failing round can be repeated.
    std::mt19937 random;
    for (const auto& [name, whole] : lists) {
        for (int round = 0; round < 1000; ++round) {
            const auto files =
                readPlaylist(fromHostPath(folder.write(name, mutated(whole, random)).native()));
            // Which files come out of a damaged list is open; it must only end without a crash and
            // give no empty name.
            for (const std::u16string& file : files.value_or(std::vector<std::u16string>{})) {
                ASSERT_FALSE(file.empty()) << name << round;
            }
        }
    }
}

}  // namespace
}  // namespace tovan
