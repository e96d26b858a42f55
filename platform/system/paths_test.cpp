/*
 * Holds the translation between the host's paths and the suite's to its rules, in both directions.
 * The first tests take single names there and back; those on the fixture write real files into a
 * temporary folder and look them up by other spellings. Some attach that folder, or a drive
 * without files, as volume T, which the fixture detaches after each test. The last ones change the
 * folder between lookups, or while another thread searches it.
 */
#include "platform/system/paths.h"

#include <gmock/gmock.h>

#include <set>
#include <thread>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/volumes.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

TEST(HostNames, EveryNameOfTheHostHasItsOwnAndComesBack) {
    std::set<std::u16string> taken;
    std::string name(3, 'x');
    // Zero and the slash are the only bytes that a host name cannot hold. The other 254 in two
    // places make 64,516 names, many of which are not valid UTF-8.
    for (int first = 1; first < 256; ++first) {
        for (int last = 1; last < 256; ++last) {
            if (first == '/' || last == '/') continue;
            name[1] = static_cast<char>(first);
            name[2] = static_cast<char>(last);
            const std::u16string own = fromHostName(name);
            ASSERT_EQ(toHostName(own), name);
            // An insertion that fails means that two host names share one name in the suite, and
            // one of the files could not be reached.
            ASSERT_TRUE(taken.insert(own).second) << name;
            ASSERT_EQ(own.find_first_of(u"\\/:*?\"<>|\n\x7F"), own.npos) << name;
            // The last byte may itself be a dot or a blank, so both have to be replaced at the end
            // of a name.
            ASSERT_NE(own.back(), u'.');
            ASSERT_NE(own.back(), u' ');
        }
    }
}

TEST(HostNames, TextStaysReadable) {
    EXPECT_EQ(fromHostName("Ærø – 日本.flac"), u"Ærø – 日本.flac");
    // Names that look like translated ones are files of their own.
    for (const std::string name :
         {"Why: now?", "Why\xEA\x9E\x89 now\xCA\x94", "a\xEF\x80\xBA.", "...",
          "\xEA\x9E\x89\xE2\x81\xA0", "cut \xF0\x9F\x8E", "\xEF\xBF\xBD"}) {
        EXPECT_EQ(toHostName(fromHostName(name)), name);
    }
    // The colon becomes two characters, a lookalike and U+2060 behind it. With the three letters
    // before them that makes five.
    EXPECT_EQ(fromHostName("Why: now?").substr(0, 5), u"Why\uA789\u2060");
}

class Paths : public testing::Test {
  protected:
    // Volumes are not part of the fixture, so T would still be there for the next test.
    ~Paths() override { detachVolume(u'T'); }

    TemporaryFolder folder_;
};

TEST_F(Paths, MachineIsDriveC) {
    EXPECT_EQ(fromHostPath("/"), u"C:\\");
    EXPECT_EQ(findHostPath(u"c:"), "/");
    EXPECT_EQ(fromHostPath("/no//such/./folder/"), u"C:\\no\\such\\folder");
    // The first ".." takes back "x", the second "such" and the third "no". The fourth finds
    // nothing left to take and is ignored, so only "a b" remains below the root.
    EXPECT_EQ(findHostPath(u"C:\\no\\.\\x\\..\\such\\..\\..\\..\\a b"), "/a b");
    EXPECT_EQ(fromHostPath("x"), fromHostPath(fs::current_path().native()) + u"\\x");
    EXPECT_EQ(findHostPath(u"..\\x"), fs::current_path().parent_path() / "x");
}

TEST_F(Paths, BehindALinkTheWayUpLeadsElsewhere) {
    folder_.write("far/inner/file");
    // "near" leads to "far/inner", so "near/.." is "far" and the file is there. Striking out
    // "near/.." as text would give "inner/file" in the temporary folder, where nothing was
    // written.
    fs::create_directory_symlink(folder_.host() / "far/inner", folder_.host() / "near");
    const std::string up = folder_.host() / "near/../inner/file";
    EXPECT_EQ(fromHostPath(up), folder_.path(u"far\\inner\\file"));
}

TEST_F(Paths, VolumesHaveTheirOwnNames) {
    folder_.write(
        "data/\xC3\xBC"
        "ber.TXT");
    attachVolume({.letter = u'T', .folder = folder_.host()});
    EXPECT_EQ(findHostPath(u"T:\\Data\\\u00DCber.txt"), folder_.host() /
                                                            "data/\xC3\xBC"
                                                            "ber.TXT");
    EXPECT_EQ(fromHostPath((folder_.host() / "data").native()), u"T:\\data");
    EXPECT_EQ(fromHostPath(folder_.host().native()), u"T:\\");
    // Its neighbours are none of its files.
    EXPECT_EQ(fromHostPath(folder_.host().native() + "s")[0], u'C');
}

TEST_F(Paths, WithoutFilesBehindThemSayWhy) {
    EXPECT_EQ(findHostPath(u"T:\\x"), "");
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
    // Now the drive exists but has no folder, which is another error than that of an unknown
    // letter.
    attachVolume({.letter = u'T', .type = DRIVE_CDROM});
    EXPECT_EQ(findHostPath(u"T:\\x"), "");
    EXPECT_EQ(GetLastError(), ERROR_NOT_READY);
    // The length is given because the text would otherwise end at its zero character. A host call
    // would stop there too and mean "safe".
    EXPECT_EQ(findHostPath(std::u16string_view(u"C:\\safe\0.tmp", 12)), "");
    EXPECT_EQ(GetLastError(), ERROR_INVALID_NAME);
}

TEST_F(Paths, OpenedSharesAreFound) {
    // The server and share are part of the folder's name, as gvfs mounts them.
    const fs::path share =
        fs::path(std::getenv("XDG_RUNTIME_DIR")) / "gvfs/smb-share:server=nas,share=music,user=ann";
    fs::create_directories(share / "Album");
    // "album" is found as "Album". Nothing is called "new", so it keeps its spelling and the path
    // can serve to create it.
    EXPECT_EQ(findHostPath(u"\\\\NAS\\Music\\album\\new"), share / "Album/new");
    EXPECT_EQ(GetDriveType(u"\\\\NAS\\Music\\album"), DRIVE_REMOTE);
    // "Mus" is only the beginning of a share's name, which must not be enough.
    EXPECT_EQ(GetDriveType(u"\\\\NAS\\Mus\\album"), DRIVE_NO_ROOT_DIR);
    fs::remove_all(share.parent_path());
}

TEST_F(Paths, ExactNamesComeFirst) {
    for (const char* name : {"readme", "README", "Readme"}) folder_.write(name);
    EXPECT_EQ(findHostPath(folder_.path(u"readme")), folder_.host() / "readme");
    // None of the three is an exact match, and the choice must be a fixed one: "README", the first
    // in byte order.
    EXPECT_EQ(findHostPath(folder_.path(u"rEADME")), folder_.host() / "README");
}

TEST_F(Paths, FindAnAccentHoweverItIsWritten) {
    // Some systems take letters apart: "o" with dots, not "ö".
    const std::pair<std::string, std::u16string> cases[] = {
        {"To\u0308ne/1.wav", u"T\u00F6ne\\1.wav"},
        {"\u0439\u0451.cue", u"\u0418\u0306\u0415\u0308.cue"},
        {"\u1EC7.bin", u"\u00EA\u0323.BIN"}};
    for (const auto& [onDisk, asked] : cases) {
        folder_.write(onDisk);
        EXPECT_EQ(findHostPath(folder_.path(asked)), folder_.host() / onDisk);
    }
    // Once both spellings exist as files, each request must get the one that matches it exactly.
    folder_.write("\u00F6");
    folder_.write("o\u0308");
    EXPECT_EQ(findHostPath(folder_.path(u"\u00F6")), folder_.host() / "\u00F6");
    EXPECT_EQ(findHostPath(folder_.path(u"o\u0308")), folder_.host() / "o\u0308");
}

TEST_F(Paths, AreTranslatedWithoutALookAtTheDisk) {
    folder_.write("Song.mp3");
    EXPECT_EQ(toHostPath(folder_.path(u"SONG.mp3")), folder_.host() / "SONG.mp3");
    EXPECT_EQ(findHostPath(folder_.path(u"SONG.mp3")), folder_.host() / "Song.mp3");
}

TEST_F(Paths, LookUpSeesWhatOthersChange) {
    const auto find = [this] {
        // A name that is not found comes back as it was asked, so "SONG.MP3" here means that there
        // is no such file.
        return fs::path(findHostPath(folder_.path(u"SONG.MP3"))).filename().string();
    };
    EXPECT_EQ(find(), "SONG.MP3");
    folder_.write("song.mp3");
    EXPECT_EQ(find(), "song.mp3");
    fs::rename(folder_.host() / "song.mp3", folder_.host() / "Song.mp3");
    EXPECT_EQ(find(), "Song.mp3");
    fs::remove(folder_.host() / "Song.mp3");
    EXPECT_EQ(find(), "SONG.MP3");
    // A folder made anew is another folder.
    folder_.write("song.mp3");
    EXPECT_EQ(find(), "song.mp3");
    fs::remove_all(folder_.host());
    // The path is the same as before, yet "song.mp3" must not be found in the new folder.
    fs::create_directory(folder_.host());
    EXPECT_EQ(find(), "SONG.MP3");
}

TEST_F(Paths, LookUpSeesWhatComesWhileAnotherReadsTheFolder) {
    constexpr int kFiles = 300;
    const auto find = [this](int number) {
        const std::u16string name = u"FILE " + fromUtf8(std::to_string(number));
        // The request is in capitals, so small letters in the result prove that the file was found
        // and not merely spelled out.
        return findHostPath(folder_.path(name)).ends_with("file " + std::to_string(number));
    };
    // The reader asks for number 300, which is never written, so its searches find nothing. At the
    // end of the test the thread is stopped and joined before `find`, which it uses, goes away.
    std::jthread reader([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) find(kFiles);
    });
    for (int number = 0; number < kFiles; ++number) {
        folder_.write("file " + std::to_string(number));
        EXPECT_TRUE(find(number)) << number;
    }
}

}  // namespace
}  // namespace tovan
