#include "outside/recorder/images/image_file.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <random>

#include "codec/testing/installed_codecs.h"
#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

using namespace std::string_literals;

class Images : public testing::Test {
  protected:
    Images() {
        std::minstd_rand random;
        for (char& each : sound) each = static_cast<char>(random());
        folder.write("cd/a.bin", sound);
    }

    ImageFile open(const std::string& sheet) { return ImageFile(folder.write("cd/a.cue", sheet)); }

    /// "pause+start+length" of each track.
    std::string layoutOf(const std::string& sheet) {
        std::string text;
        const Result result = resultOf([&] {
            for (const Track& track : open(sheet).disc().tracks)
                text += std::to_string(track.pregap) + "+" + std::to_string(track.start) + "+" +
                        std::to_string(track.length) + " ";
        });
        return result == Result::damagedImage ? "refused" : text;
    }

    static std::string oneTrack(const std::string& file, const std::string& type = "BINARY") {
        return "FILE \"" + file + "\" " + type + "\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n";
    }

    const InstalledCodecs codecs;
    TemporaryFolder folder;
    std::string sound = std::string(750 * kAudioBlock, '\0');
    const std::string first = oneTrack("a.bin");
};

TEST_F(Images, SheetsPutTracksWhereTheySay) {
    folder.write("cd/data.iso", TinyVolume().bytes());
    const std::string data = "FILE data.iso BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n";
    std::string wide = "\xFF\xFE";
    for (const char each : first) wide += {each, '\0'};
    const std::pair<std::string, const char*> cases[] = {
        {"FILE a.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:02:00\nTRACK 02 AUDIO\nINDEX 01 00:06:00",
         "150+150+300 0+450+300 "},
        {first + "TRACK 02 AUDIO\nINDEX 00 00:08:00\nFILE a.bin BINARY\nINDEX 01 00:00:00\n",
         "0+0+600 150+750+750 "},
        {first + "POSTGAP 00:01:00\nTRACK 02 AUDIO\nPREGAP 00:00:10\nINDEX 01 00:04:00\n",
         "0+0+375 10+385+450 "},
        {data + "REM SESSION 02\n" + data, "0+0+40 0+11440+40 "},
        {first + "REM LEAD-OUT 00:01:00\nREM SESSION 02\n" + data, "0+0+750 0+12150+40 "},
        {"file a.bin binary\rtrack 1 audio\rindex 1 0:0:0\r", "0+0+750 "},
        {wide, "0+0+750 "},
    };
    for (const auto& [sheet, layout] : cases)
        EXPECT_EQ(layoutOf(sheet), layout) << testing::PrintToString(sheet);
}

TEST_F(Images, SheetsThatCannotBeKeptAreRefused) {
    folder.write("cd/long.bin", std::string(7000 * kAudioBlock, 'x'));
    const std::string second = oneTrack("long.bin") + "TRACK 02 AUDIO\n";
    for (const std::string& sheet :
         {second + "INDEX 01 00:90:00", second + "INDEX 01 00:00:100", second + "INDEX 01 00:00:75",
          second + "PREGAP soon\nINDEX 01 00:10:00", second + "INDEX 00 00:10:00",
          first + "INDEX 03 00:05:00", "CATALOG 12345\n" + first, "CATALOG 123456789012x\n" + first,
          first + "ISRC nonsense", "CDTEXTFILE gone.cdt\n" + first})
        EXPECT_EQ(layoutOf(sheet), "refused") << sheet;
}

TEST_F(Images, SheetsFindFilesInTheirOwnFolderOnly) {
    folder.write("cd/Sub/Müller.bin", sound);
    for (const char* name : {"A.BIN", "sub\\müller.bin", "D:\\Rips\\a.bin", "/gone/a.bin",
                             "Sub/M\xFCller.bin", "./a.bin"})
        EXPECT_EQ(layoutOf(oneTrack(name)), "0+0+750 ") << testing::PrintToString(name);

    const std::string secret = folder.write("secret", sound);
    std::filesystem::create_symlink(secret, folder.host() / "cd/link");
    for (const std::string& name : {secret, "../secret"s, "link"s})
        EXPECT_EQ(layoutOf(oneTrack(name)), "refused") << name;
}

TEST_F(Images, SheetsKeepTitlesOfAnyEncoding) {
    const std::pair<std::string, std::u16string> cases[] = {{"Don\x92t stop", u"Don’t stop"},
                                                            {"\xE9l\xE9ment", u"élément"},
                                                            {"\x93\xFA\x96\x7B", u"日本"},
                                                            {"CD\x82\xCC\x91\xE8", u"CDの題"},
                                                            {"Łódź", u"Łódź"}};
    for (const auto& [bytes, title] : cases)
        EXPECT_EQ(open("TITLE \"" + bytes + "\"\n" + first).disc().text.title, title);
}

TEST_F(Images, SoundFilesOfSheetsAreDecoded) {
    const std::string ffmpeg = "cd " + folder.host().native() + "/cd; ffmpeg -v error -y ";
    const std::pair<std::string, const char*> cases[] = {{"-c:a pcm_s24le b.wav", "WAVE"},
                                                         {"b.flac", "WAVE"},
                                                         {"b.aiff", "AIFF"},
                                                         {"-f s16be b.raw", "MOTOROLA"}};
    const std::string convert = ffmpeg + "-f s16le -ar 44100 -ac 2 -i a.bin ";
    for (const auto& [output, type] : cases) {
        ASSERT_EQ(outputOf(convert + output), "");
        const std::string sheet = oneTrack(output.substr(output.rfind(' ') + 1), type) +
                                  "TRACK 02 AUDIO\nINDEX 01 00:04:01\n";
        ASSERT_EQ(layoutOf(sheet), "0+0+301 0+301+449 ") << output;
        ImageFile image = open(sheet);
        const std::string second = bytesOf(image, image.disc().tracks[1]);
        EXPECT_TRUE(bytesOf(image, image.disc().tracks[0]) + second == sound) << output;
    }
    ASSERT_EQ(outputOf(convert + "-ar 48000 -ac 1 c.wav c.mp3"), "");
    EXPECT_EQ(layoutOf(oneTrack("c.wav", "WAVE")), "0+0+750 ");
    EXPECT_EQ(layoutOf(oneTrack("c.mp3", "MP3")), "0+0+750 ");
}

TEST_F(Images, ThatAreCutOffAreRefused) {
    const std::string whole = TinyVolume().bytes();
    const std::string sheet = "FILE a.iso BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n";
    folder.write("cd/a.iso", whole);
    EXPECT_EQ(open(sheet).disc().files.label, u"TINY");
    for (const std::size_t size : {30 * kDataBlock, whole.size() - 1}) {
        const auto path = folder.write("cd/a.iso", whole.substr(0, size));
        EXPECT_EQ(resultOf([&] { ImageFile(path, ImageFile::Unknown::taken); }),
                  Result::damagedImage);
        EXPECT_EQ(layoutOf(sheet), "refused");
    }
}

TEST_F(Images, AreNeverWaitedFor) {
    ASSERT_EQ(::mkfifo((folder.host() / "cd/pipe").c_str(), 0600), 0);
    EXPECT_EQ(resultOf([&] { ImageFile(folder.host() / "cd/pipe"); }), Result::noImage);
    EXPECT_EQ(layoutOf(oneTrack("pipe")), "refused");
}

TEST_F(Images, AreFilmsOnlyWithTheFolderOfOne) {
    const std::pair<TinyVolume, bool> cases[] = {{{.name = "VIDEO_TS", .loops = true}, true},
                                                 {{.name = "VIDEO_TS_OLD", .loops = true}, false},
                                                 {{.name = "VIDEO_TS"}, false},
                                                 {{.name = "VIDEO_TS NOTES.TXT;1"}, false}};
    for (const auto& [volume, isFilm] : cases)
        EXPECT_EQ(ImageFile(folder.write("a.iso", volume.bytes())).disc().files.video, isFilm)
            << volume.name;
}

}  // namespace
}  // namespace tovan::recorder
