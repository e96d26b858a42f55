/*
 * Checks that images open as the disc they describe, give back the bytes of their files, and
 * otherwise fail with the right result and file name. Typically a test writes a cue sheet and its
 * files to a temporary folder, opens the sheet through the fixture, and compares a line of text
 * for the layout, the bytes read or the result caught. The fixture supplies the same ten seconds
 * of noise as cd/a.bin to its tests. Sound and volumes in other formats are made with ffmpeg and
 * xorriso. Tests that filter system calls do so on a thread of their own, so that the rest of the
 * process keeps working.
 */
#include "outside/recorder/images/image_file.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>

#include <random>
#include <thread>

#include "codec/testing/installed_codecs.h"
#include "outside/recorder/images/disc_text.h"
#include "outside/recorder/images/raw_block.h"
#include "outside/recorder/jobs/copy.h"
#include "outside/recorder/sound/audio_file.h"
#include "outside/recorder/sound/audio_project.h"
#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/programs.h"
#include "outside/recorder/testing/scratched_disk.h"
#include "platform/testing/killed_writer.h"
#include "platform/testing/mutation.h"
#include "platform/testing/privileges.h"
#include "platform/testing/second_disk.h"

namespace tovan::recorder {
namespace {

using namespace std::string_literals;

// Holds the folder that images are opened from, and noise that lossless formats must give back
// byte for byte. As noise has no repeats, a block that comes from the wrong place shows up in a
// comparison.
class Images : public testing::Test {
  protected:
    Images() {
        // Has its default seed, so the noise is the same in each run and a failure can be
        // repeated.
        std::minstd_rand random;
        for (char& each : sound) each = static_cast<char>(random());
        folder.write("cd/a.bin", sound);
    }

    // Overwrites cd/a.cue with each call. Names in the sheet are looked up in cd/.
    ImageFile open(const std::string& sheet) { return ImageFile(folder.write("cd/a.cue", sheet)); }

    /// "pause+start+length" of each track.
    std::string layoutOf(const std::string& sheet) {
        std::string text;
        // The reason is dropped: a sheet that fails for whatever cause gives "refused", even if
        // some tracks were already written to the text.
        const Result result = resultOf([&] {
            for (const Track& track : open(sheet).disc().tracks)
                text += std::to_string(track.pregap) + "+" + std::to_string(track.start) + "+" +
                        std::to_string(track.length) + " ";
        });
        return result == Result::done ? text : "refused";
    }

    // Ends with a line break, so that tests can append further commands or tracks.
    static std::string oneTrack(const std::string& file, const std::string& type = "BINARY") {
        return "FILE \"" + file + "\" " + type + "\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n";
    }

    // The file name is not quoted here, so it must not contain spaces. The test has to write the
    // file itself.
    static std::string dataTrack(int number, const std::string& file = "data.iso",
                                 const std::string& mode = "MODE1/2048") {
        return "FILE " + file + " BINARY\nTRACK " + std::to_string(number) + " " + mode +
               "\nINDEX 01 00:00:00\n";
    }

    const InstalledCodecs codecs;
    TemporaryFolder folder;
    // 750 blocks are ten seconds at 75 blocks a second, or 1,764,000 bytes.
    std::string sound = std::string(750 * kAudioBlock, '\0');
    const std::string first = oneTrack("a.bin");
};

TEST_F(Images, SheetsPutTracksWhereTheySay) {
    folder.write("cd/data.iso", TinyVolume().bytes());
    // The same sheet in UTF-16, little-endian: a byte order mark, then a zero byte behind each
    // ASCII character.
    std::string wide = "\xFF\xFE";
    for (const char each : first) wide += {each, '\0'};
    // Times are minutes, seconds and frames, 75 to a second. In the first case, index 1 at two
    // seconds makes a pause of 150 blocks, and the second track begins at 6 * 75 = 450. In the
    // third, the postgap of 75 lengthens the first track from 300 to 375, and the pause of 10 puts
    // the next at 385. A second session begins 11,400 blocks after the first one ends: 40 + 11,400
    // = 11,440.
    const std::pair<std::string, const char*> cases[] = {
        {"FILE a.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:02:00\nTRACK 02 AUDIO\nINDEX 01 00:06:00",
         "150+150+300 0+450+300 "},
        {first + "TRACK 02 AUDIO\nINDEX 00 00:08:00\nFILE a.bin BINARY\nINDEX 01 00:00:00\n",
         "0+0+600 150+750+750 "},
        {first + "POSTGAP 00:01:00\nTRACK 02 AUDIO\nPREGAP 00:00:10\nINDEX 01 00:04:00\n",
         "0+0+375 10+385+450 "},
        {dataTrack(1) + "REM SESSION 02\n" + dataTrack(2), "0+0+40 0+11440+40 "},
        {first + "REM LEAD-OUT 00:01:00\nREM SESSION 02\n" + dataTrack(2), "0+0+750 0+12150+40 "},
        {"file a.bin binary\rtrack 1 audio\rindex 1 0:0:0\r", "0+0+750 "},
        {"FILE a.bin BINARY\nTRACK 01 AUDIO\nPREGAP 00:00:32\nINDEX 01 00:00:00\n", "32+32+750 "},
        {"; by hand\nARRANGER Ann\n" + first + "\x1A", "0+0+750 "},
        {wide, "0+0+750 "},
    };
    for (const auto& [sheet, layout] : cases)
        EXPECT_EQ(layoutOf(sheet), layout) << testing::PrintToString(sheet);
}

TEST_F(Images, SheetsThatCannotBeKeptAreRefused) {
    // Long enough that the times below would fit if they were accepted: 90 seconds are block 6750
    // of 7000. So these sheets fail for their form, not for a lack of sound.
    folder.write("cd/long.bin", std::string(7000 * kAudioBlock, 'x'));
    const std::string second = oneTrack("long.bin") + "TRACK 02 AUDIO\n";
    // In turn: 90 seconds, 100 and 75 frames in fields that end at 59 and 74, a pause that is no
    // time, a track without index 1, a skipped index, misspelt commands, a skipped track number,
    // and a disc that begins with track 5.
    for (const std::string& sheet :
         {second + "INDEX 01 00:90:00", second + "INDEX 01 00:00:100", second + "INDEX 01 00:00:75",
          second + "PREGAP soon\nINDEX 01 00:10:00", second + "INDEX 00 00:10:00",
          first + "INDEX 03 00:05:00", first + "TRAK 02 AUDIO\nINDX 01 00:05:00",
          first + "TRACK 03 AUDIO\nINDEX 01 00:05:00",
          "FILE a.bin BINARY\nTRACK 05 AUDIO\nINDEX 01 00:00:00"s})
        EXPECT_EQ(layoutOf(sheet), "refused") << sheet;
}

TEST_F(Images, OpenWithoutWhatOnlyAddsToThem) {
    const std::string titled = "TITLE Tide\n" + first;
    // A missing CD-Text file, one that holds only noise, and malformed codes. None of them is
    // needed to find the sound, so the sheet still opens, with the title from its own text.
    for (const std::string& sheet :
         {"CDTEXTFILE gone.cdt\n" + titled, "CDTEXTFILE a.bin\n" + titled,
          "CATALOG 12345\n" + titled, "CATALOG 123456789012x\n" + titled,
          titled + "ISRC nonsense"}) {
        EXPECT_EQ(layoutOf(sheet), "0+0+750 ") << sheet;
        const Disc disc = open(sheet).disc();
        EXPECT_EQ(disc.text.title, u"Tide") << sheet;
        // Joined, so that one comparison shows both codes to be empty.
        EXPECT_EQ(disc.upc + disc.tracks[0].isrc, "") << sheet;
    }
}

TEST_F(Images, SheetsFindFilesInTheirOwnFolderOnly) {
    folder.write("cd/Sub/Müller.bin", sound);
    // Written with an o and a combining diaeresis, while the sheets below ask for it with the
    // single character ö or Ö.
    folder.write("cd/Gro\u0308ße.bin", sound);
    // Names as other systems write them: other case, backslashes, folders that do not exist here,
    // a Latin-1 byte, and the composed or decomposed form of an umlaut. With an absolute path, the
    // file of that name beside the sheet is used.
    for (const char* name :
         {"A.BIN", "sub\\müller.bin", "D:\\Rips\\a.bin", "/gone/a.bin", "Sub/M\xFCller.bin",
          "./a.bin", "Sub/Mu\u0308ller.bin", "Gr\u00F6ße.bin", "GR\u00D6ße.bin"})
        EXPECT_EQ(layoutOf(oneTrack(name)), "0+0+750 ") << testing::PrintToString(name);

    // The file exists and can be read, so the refusals below come from its place outside the
    // sheet's folder. The link has its name inside the folder but leads out of it.
    const std::string secret = folder.write("secret", sound);
    std::filesystem::create_symlink(secret, folder.host() / "cd/link");
    for (const std::string& name : {secret, "../secret"s, "link"s})
        EXPECT_EQ(layoutOf(oneTrack(name)), "refused") << name;
}

TEST_F(Images, SheetsAreInTheEncodingOfTheFilesThatTheyName) {
    // The folder holds these names in UTF-8, while the sheet below has single bytes. In Western
    // encodings the byte F8 would be ø; only as ř does it lead to a file that exists, and the
    // title must then be read in the same way.
    folder.write("cd/Různé/Dvořák.bin", sound);
    // The bytes are not valid UTF-8, so this name on disk can be matched only as it stands.
    folder.write("cd/raw \xAF\xF3\xB3w.bin", sound);
    const Disc disc =
        open("TITLE \"Kate\xF8ina\"\n" + oneTrack("R\xF9zn\xE9\\Dvo\xF8\xE1k.bin")).disc();
    EXPECT_EQ(disc.text.title, u"Kateřina");
    EXPECT_EQ(layoutOf(oneTrack("raw \xAF\xF3\xB3w.bin")), "0+0+750 ");
}

TEST_F(Images, HaveTheNameThatOldProgramsGaveThem) {
    std::string volume = TinyVolume().bytes();
    // Four bytes replace four, so nothing behind the name moves.
    volume.replace(volume.find("TINY"), 4, "\xAF\xF3\xB3w");
    folder.write("cd/data.iso", volume);
    EXPECT_EQ(open(dataTrack(1)).disc().files.label, u"Żółw");
}

TEST_F(Images, TellWhichFileCannotBeUsedAndWhy) {
    // Root may read files without permissions, and secret.bin would then open.
    dropPrivileges();
    folder.write("cd/notes.flac", "no music");
    folder.write("cd/data.iso", TinyVolume().bytes().substr(0, 30 * kDataBlock));
    // The description is sound and promises 750 blocks, but only 100 bytes follow the first MiB.
    folder.write("cd/cut.gi", std::string(kGiMagic) + describe(open(first).disc()));
    std::filesystem::resize_file(folder.host() / "cd/cut.gi", kGiBlocksAt + 100);
    folder.write("cd/empty.iso", "");
    // The same content under two names: the extension alone decides between an unsupported and a
    // damaged image.
    for (const char* const name : {"cd/notes.txt", "cd/notes.iso"}) folder.write(name, "no image");
    std::filesystem::permissions(folder.write("cd/secret.bin", sound), {});
    std::filesystem::create_directory(folder.host() / "cd/folder.iso");
    outputOf("cd " + folder.host().native() +
             "/cd; ffmpeg -f s16le -ar 44100 -ac 2 -i a.bin b.flac b.wav");
    // Half the bytes of the noise, about five seconds. The header of the WAV still promises ten.
    folder.write("cd/cut.wav", folder.read("cd/b.wav").substr(0, sound.size() / 2));
    folder.write("cd/cut.flac", folder.read("cd/b.flac").substr(0, sound.size() / 2));
    // Writes a sheet and returns its name, so that the table below can do both in one place.
    const auto sheet = [&](const std::string& name, const std::string& content) {
        folder.write("cd/" + name, content);
        return name;
    };
    // The image to open, the file that the failure must name, and the result. Ten seconds of raw
    // sound are too short for an index at eleven, which makes the image cut. For songs that are
    // decoded, the same means that sheet and song do not belong together. In the last case nine
    // seconds lie within what the WAV's header promises but beyond what is there, so the file
    // itself is damaged.
    const std::tuple<std::string, std::string, Result> cases[] = {
        {"gone.iso", "gone.iso", Result::noImage},
        {"folder.iso", "folder.iso", Result::damagedImage},
        {"notes.txt", "notes.txt", Result::unsupportedImage},
        {"notes.iso", "notes.iso", Result::damagedImage},
        {"secret.bin", "secret.bin", Result::fileForbidden},
        {"data.iso", "data.iso", Result::imageCut},
        {"empty.iso", "empty.iso", Result::imageCut},
        {"cut.gi", "cut.gi", Result::imageCut},
        {sheet("1.cue", first + oneTrack("Side two.bin")), "Side two.bin", Result::noImage},
        {sheet("8.cue", oneTrack("D:\\Rips\\Side two.bin")), "Side two.bin", Result::noImage},
        {sheet("2.cue", oneTrack("secret.bin")), "secret.bin", Result::fileForbidden},
        {sheet("3.cue", oneTrack("notes.flac", "WAVE")), "notes.flac", Result::fileDamaged},
        {sheet("4.cue", dataTrack(1)), "data.iso", Result::imageCut},
        {sheet("5.cue", first + "REM LEAD-OUT 00:11:00"), "a.bin", Result::imageCut},
        {sheet("6.cue", first + "TRACK 02 AUDIO\nINDEX 01 00:11:00"), "a.bin", Result::imageCut},
        // Made for songs that are longer than these.
        {sheet("7.cue", oneTrack("b.flac", "WAVE") + "TRACK 02 AUDIO\nINDEX 00 00:11:00\n"
                                                     "FILE b.wav WAVE\nINDEX 01 00:00:00"),
         "b.flac", Result::sheetMismatch},
        {sheet("9.cue", oneTrack("b.wav", "WAVE") + "REM LEAD-OUT 00:11:00"), "b.wav",
         Result::sheetMismatch},
        {sheet("10.cue", oneTrack("cut.flac", "WAVE") + "TRACK 02 AUDIO\nINDEX 01 00:11:00"),
         "cut.flac", Result::sheetMismatch},
        {sheet("11.cue", oneTrack("cut.wav", "WAVE") + "TRACK 02 AUDIO\nINDEX 01 00:09:00"),
         "cut.wav", Result::fileDamaged}};
    for (const auto& [image, file, why] : cases) {
        const std::filesystem::path path = folder.host() / "cd" / image;
        try {
            // The braces make a temporary. With parentheses this would declare a variable named
            // path.
            ImageFile{path};
            ADD_FAILURE() << image;
        } catch (const Failure& failure) {
            // A failure without a file means the image itself.
            const auto& named = failure.file.empty() ? path : failure.file;
            EXPECT_EQ(named, path.parent_path() / file) << image;
            EXPECT_EQ(failure.result, why) << image;
        }
    }
}

TEST_F(Images, AskForNoMoreRoomThanTheyTake) {
    folder.write("cd/a.iso", sound);
    // Grows the file to 1 GiB with a hole that takes no room on the disk. The plan for the copy
    // must count little more than the 1,764,000 bytes that were written.
    std::filesystem::resize_file(folder.host() / "cd/a.iso", 1u << 30);
    // Noise has no file system, so it opens only with Unknown::taken.
    const auto image =
        std::make_shared<ImageFile>(folder.host() / "cd/a.iso", ImageFile::Unknown::taken);
    EXPECT_LT(copyOf(image).storedSize, 2 * sound.size());
}

TEST_F(Images, SheetsKeepTitlesOfAnyEncoding) {
    // The name of the sound file is plain ASCII here and gives no hint, so the bytes of the title
    // alone must tell the encoding. The last title is UTF-8 already and has to stay as it is.
    const std::pair<std::string, std::u16string> cases[] = {
        {"Don\x92t stop", u"Don’t stop"},  {"\xE9l\xE9ment", u"élément"},
        {"\xD9\xF3\xEA\xE0", u"Щука"},     {"\x93\xFA\x96\x7B", u"日本"},
        {"CD\x82\xCC\x91\xE8", u"CDの題"}, {"Łódź", u"Łódź"}};
    for (const auto& [bytes, title] : cases)
        EXPECT_EQ(open("TITLE \"" + bytes + "\"\n" + first).disc().text.title, title);
}

TEST_F(Images, SoundFilesOfSheetsAreDecoded) {
    const std::string ffmpeg = "cd " + folder.host().native() + "/cd; ffmpeg -v error -y ";
    // Arguments for ffmpeg that end with the name of the output, and the type that the sheet gives
    // to that file.
    const std::pair<std::string, const char*> cases[] = {{"-c:a pcm_s24le b.wav", "WAVE"},
                                                         {"b.flac", "WAVE"},
                                                         {"b.aiff", "AIFF"},
                                                         {"-f s16be b.raw", "MOTOROLA"}};
    const std::string convert = ffmpeg + "-f s16le -ar 44100 -ac 2 -i a.bin ";
    for (const auto& [output, type] : cases) {
        ASSERT_EQ(outputOf(convert + output), "");
        // Takes what follows the last space. For "b.flac" there is none: npos + 1 is 0, and the
        // whole string is the name.
        const std::string sheet = oneTrack(output.substr(output.rfind(' ') + 1), type) +
                                  "TRACK 02 AUDIO\nINDEX 01 00:04:01\n";
        // Index 1 at four seconds and one frame is block 4 * 75 + 1 = 301, which leaves 449 of the
        // 750.
        ASSERT_EQ(layoutOf(sheet), "0+0+301 0+301+449 ") << output;
        ImageFile image = open(sheet);
        // Read before the first track, so the decoder has to jump forward and then back again.
        const std::string second = bytesOf(image, image.disc().tracks[1]);
        EXPECT_TRUE(bytesOf(image, image.disc().tracks[0]) + second == sound) << output;
    }
    // The options apply to c.wav alone, as ffmpeg takes them for the next output. It has another
    // rate and one channel, and must still come to 750 blocks.
    ASSERT_EQ(outputOf(convert + "-ar 48000 -ac 1 c.wav c.mp3"), "");
    EXPECT_EQ(layoutOf(oneTrack("c.wav", "WAVE")), "0+0+750 ");
    EXPECT_EQ(layoutOf(oneTrack("c.mp3", "MP3")), "0+0+750 ");

    // Rippers name the WAV that they have made a FLAC since; whoever has both wants no loss.
    ASSERT_EQ(outputOf(convert + "'1. Song.flac' '1. Song.mp3' 2.mp3"), "");
    // Both a FLAC and an MP3 have this name. Only the FLAC can give back the noise exactly, so
    // equality proves which one was taken.
    ImageFile image = open(oneTrack("1. Song.wav", "WAVE"));
    EXPECT_TRUE(bytesOf(image, image.disc().tracks[0]) == sound);
    // Here there is only an MP3, which will do. For 3.wav there is no file under any of these
    // extensions.
    EXPECT_EQ(layoutOf(oneTrack("2.wav", "WAVE")), "0+0+750 ");
    EXPECT_EQ(layoutOf(oneTrack("3.wav", "WAVE")), "refused");
}

TEST_F(Images, SoundGoesOnInTheNextFileWithoutAGap) {
    // Three parts of one recording, whose ends lie within blocks.
    const std::string cut = "cd " + folder.host().native() +
                            "/cd; ffmpeg -v error -y -f s16le -ar 44100 -ac 2 -i a.bin -af ";
    ASSERT_EQ(outputOf(cut + "atrim=end_sample=180000 1.wav"), "");
    ASSERT_EQ(outputOf(cut + "atrim=start_sample=180000:end_sample=360100 2.flac"), "");
    ASSERT_EQ(outputOf(cut + "atrim=start_sample=360100 3.wav"), "");
    // The text for `pause` goes between the last track and its index, so that the same sheet can
    // be tried with and without a pause there.
    const auto sheet = [](const std::string& pause) {
        return "FILE 1.wav WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
               "TRACK 02 AUDIO\nINDEX 00 00:03:00\nFILE 2.flac WAVE\nINDEX 01 00:00:00\n"
               "FILE 3.wav WAVE\nTRACK 03 AUDIO\n" +
               pause + "INDEX 01 00:00:00\n";
    };
    // A block has 588 samples. The second file begins at sample 180,000, within block 306, so its
    // track starts at the next whole block, 307. Its pause began at 225, which makes 82 blocks.
    // The third file begins at sample 360,100, within block 612, and its track starts at 613.
    ASSERT_EQ(layoutOf(sheet("")), "0+0+225 82+307+306 0+613+137 ");
    ImageFile image = open(sheet(""));
    std::string heard;
    // Joined, the tracks must be the recording again. A gap filled with zeros at the end of a file
    // would shift what follows.
    for (const Track& track : image.disc().tracks) heard += bytesOf(image, track);
    EXPECT_TRUE(heard == sound);

    // What begins after a pause has all of its sound there.
    ImageFile apart = open(sheet("PREGAP 00:00:01\n"));
    const Track last = apart.disc().tracks[2];
    EXPECT_EQ(last.pregap, 1u);
    // The first block is the pause and is skipped. A sample of both channels has 4 bytes. Only the
    // beginning is compared, because the sound ends within its last block, which is then filled
    // up.
    EXPECT_TRUE(bytesOf(apart, last).substr(kAudioBlock).starts_with(sound.substr(360'100 * 4)));
    // An index in the last block of a file keeps it.
    EXPECT_EQ(layoutOf(sheet("") + "TRACK 04 AUDIO\nINDEX 01 00:01:62\n"),
              "0+0+225 82+307+306 0+613+137 0+750+1 ");
}

TEST_F(Images, SoundAsTheSongsThatTheyName) {
    // A recording beyond full scale, in one file and cut into three. Only the last is that loud,
    // and the first was saved as other programs do it.
    const std::string ffmpeg = "cd " + folder.host().native() + "/cd; ffmpeg -v error -y ";
    const auto cut = [&](int rate) {
        // The amplitude grows by a tenth each second, passes full scale at ten seconds and reaches
        // 1.5 at the end. Samples of floating point keep what lies above 1.
        outputOf(ffmpeg + "-f lavfi -i 'aevalsrc=(t/10)*sin(3000*t)|(t/10)*sin(9000*t):d=15:s=" +
                 std::to_string(rate) + "' -c:a pcm_f32le whole.wav");
        // The odd 101 samples make the parts end within blocks. The third part begins just after
        // ten seconds, so it alone goes beyond full scale; it is a little shorter than the others.
        const int length = 5 * rate + 101;
        for (int part = 0; part < 3; ++part)
            outputOf(ffmpeg +
                     "-i whole.wav -af atrim=start_sample=" + std::to_string(part * length) +
                     ":end_sample=" + std::to_string((part + 1) * length) + " -c:a " +
                     (part == 0 ? "pcm_s16le " : "pcm_f32le ") + std::to_string(part) + ".wav");
    };
    // Puts the tracks one behind the other into an array for the whole disc. This works as these
    // sheets have no pauses, so used() is the sum of the lengths.
    const auto soundOf = [&](ImageFile& image) {
        std::vector<StereoSample> sound(std::size_t{image.disc().used()} * kSamplesPerCdFrame);
        std::uint32_t block = 0;
        for (const Track& track : image.disc().tracks) {
            const auto part =
                std::span(sound).subspan(std::size_t{block} * kSamplesPerCdFrame,
                                         std::size_t{track.length} * kSamplesPerCdFrame);
            image.read(track, track.start, std::as_writable_bytes(part));
            block += track.length;
        }
        return sound;
    };
    const std::string songs =
        "FILE 0.wav WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
        "FILE 1.wav WAVE\nTRACK 02 AUDIO\nINDEX 01 00:00:00\n"
        "FILE 2.wav WAVE\nTRACK 03 AUDIO\nINDEX 01 00:00:00\n";
    for (const int rate : {44'100, 48'000, 96'000}) {
        SCOPED_TRACE(rate);
        cut(rate);
        Progress progress;
        ImageFile image = open(songs);
        // Done before anything is read, so that the songs are turned down from the first block on.
        image.turnDown(progress);
        const std::vector<StereoSample> album = soundOf(image);

        const std::u16string loudest = folder.path(u"cd/2.wav");
        AudioReader reader = openSound(AudioCodecs(), loudest);
        // The factor that brings the loudest peak of the album to full scale. It is then given to
        // each of the three songs, so that their loudness relative to one another is kept.
        const double gain = 1 / findPeaks(reader, loudest, progress).plain;
        // The reference: the same songs recorded as an audio project with this gain, each going on
        // from the one before.
        AudioProject project;
        project.begin({});
        for (const char16_t* const song : {u"cd/0.wav", u"cd/1.wav", u"cd/2.wav"})
            project.add({.path = folder.path(song), .pregap = 0, .volume = {gain}, .goesOn = true});
        std::vector<StereoSample> disc(album.size());
        std::size_t at = 0;
        // The recording is declared in the loop's head so that it outlives the loop; a range taken
        // from a temporary could be gone before the first track is read.
        for (Recording recording = project.recording(Progress());
             NewTrack & each : recording.tracks) {
            const std::size_t length = std::size_t{each.total()} * kSamplesPerCdFrame;
            each.blocks->read(std::as_writable_bytes(std::span(disc).subspan(at, length)));
            at += length;
        }
        // The two ways of scaling may round differently, so a difference of one step is allowed in
        // each channel.
        const auto isNear = [](StereoSample a, StereoSample b) {
            return std::abs(a.left - b.left) < 2 && std::abs(a.right - b.right) < 2;
        };
        EXPECT_TRUE(std::ranges::equal(album, disc, isNear));

        // What is read twice is the same, wherever that begins.
        std::minstd_rand random;
        // One track over the whole disc, so that a read may cross from one song into the next.
        const Track whole{.audio = true, .length = image.disc().used()};
        std::vector<StereoSample> again(std::size_t{20} * kSamplesPerCdFrame);
        for (int i = 0; i < 50; ++i) {
            // Stays 20 blocks clear of the end, which keeps the whole read on the disc.
            const std::uint32_t block = random() % (whole.length - 20);
            image.read(whole, block, std::as_writable_bytes(std::span(again)));
            EXPECT_TRUE(std::ranges::equal(
                again,
                std::span(album).subspan(std::size_t{block} * kSamplesPerCdFrame, again.size())))
                << block;
        }
        // Without turnDown(): check() has to bring the songs to the same level by itself. The
        // sound must be equal to the last bit, not just near.
        ImageFile checked = open(songs);
        checked.check(progress);
        EXPECT_TRUE(soundOf(checked) == album);

        // The uncut recording must be turned down like its three parts were together.
        ImageFile file = open(oneTrack("whole.wav", "WAVE"));
        file.turnDown(progress);
        const std::vector<StereoSample> recording = soundOf(file);
        EXPECT_TRUE(std::ranges::equal(std::span(album).first(14 * kSamplesPerSecond),
                                       std::span(recording).first(14 * kSamplesPerSecond), isNear));
        // The peak comes close to full scale, yet few samples sit at the very top. Clipping a
        // recording that is too loud for five seconds would leave far more of them there.
        EXPECT_GT(std::ranges::max(recording, {}, &StereoSample::left).left, 32'700);
        EXPECT_LT(std::ranges::count(recording, 32'767, &StereoSample::left), 1000);
    }
}

TEST_F(Images, DamageCostsOnlyTheTrackInWhichItLies) {
    for (const std::string file : {"b.flac", "b.mp3", "b.ogg", "b.wma"}) {
        SCOPED_TRACE(file);
        outputOf("cd " + folder.host().native() +
                 "/cd; ffmpeg -v error -y -f s16le -ar 44100 -ac 2 -i a.bin " + file);
        // The tracks begin at 0, 226 and 526 blocks, so the middle of the recording, at 375, lies
        // in the second.
        const std::string sheet = oneTrack(file, "WAVE") +
                                  "TRACK 02 AUDIO\nINDEX 01 00:03:01\n"
                                  "TRACK 03 AUDIO\nINDEX 01 00:07:01\n";
        const auto soundOf = [&](ImageFile& image, std::size_t track) {
            return bytesOf(image, image.disc().tracks[track]);
        };
        ImageFile whole = open(sheet);
        // The second track is left empty, as it is not compared.
        const std::string intact[] = {soundOf(whole, 0), {}, soundOf(whole, 2)};

        const std::string bytes = folder.read("cd/" + file);
        // Overwrites 900 bytes at the middle without changing the file's length. In these formats
        // that is near the middle of the sound too.
        folder.write("cd/" + file, std::string(bytes).replace(bytes.size() / 2, 900, 900, 'x'));
        // Opening still succeeds, because the damage shows only when the sound is decoded.
        ImageFile image = open(sheet);
        EXPECT_TRUE(soundOf(image, 0) == intact[0]);
        EXPECT_EQ(resultOf([&] { soundOf(image, 1); }), Result::fileDamaged);
        // Read after the failure, so the decoder must find its way again behind the damage.
        EXPECT_TRUE(soundOf(image, 2) == intact[2]);
    }
}

TEST_F(Images, TellDamageFromChangesAndNameTheFile) {
    const std::string flac = "cd " + folder.host().native() +
                             "/cd; ffmpeg -v error -y -f s16le -ar 44100 -ac 2 -i a.bin b.flac";
    // Does the same damage in both runs; only the moment differs. Before the image is opened it
    // belongs to the file, afterwards it means that somebody wrote to the file in use.
    const auto readDamaged = [&](bool meanwhile) {
        // Makes a whole file again, since the previous run left a damaged one.
        outputOf(flac);
        const auto damage = [&] {
            std::string bytes = folder.read("cd/b.flac");
            folder.write("cd/b.flac", bytes.replace(bytes.size() / 2, 3000, 3000, 'x'));
        };
        if (!meanwhile) damage();
        ImageFile image = open(first + "FILE b.flac WAVE\nTRACK 02 AUDIO\nINDEX 01 00:00:00\n");
        if (meanwhile) damage();
        try {
            bytesOf(image, image.disc().tracks[1]);
        } catch (const Failure& failure) {
            EXPECT_EQ(failure.file.filename(), "b.flac");
            return failure.result;
        }
        return Result::done;
    };
    EXPECT_EQ(readDamaged(false), Result::fileDamaged);
    EXPECT_EQ(readDamaged(true), Result::imageChanged);
}

TEST_F(Images, ThatAreCutOffAreRefused) {
    const std::string whole = TinyVolume().bytes();
    const std::string sheet = "FILE a.iso BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n";
    folder.write("cd/a.iso", whole);
    // Shows that the whole volume is accepted, so the refusals below are due to the cut.
    EXPECT_EQ(open(sheet).disc().files.label, u"TINY");
    // Of 40 blocks, the first cut leaves 30. The second takes a single byte, so the size still
    // rounds up to 40 blocks.
    for (const std::size_t size : {30 * kDataBlock, whole.size() - 1}) {
        const auto path = folder.write("cd/a.iso", whole.substr(0, size));
        // Unknown::taken is no way round this: a volume was recognised, and it tells that more
        // should be there.
        EXPECT_EQ(resultOf([&] { ImageFile(path, ImageFile::Unknown::taken); }), Result::imageCut);
        EXPECT_EQ(layoutOf(sheet), "refused");
    }
}

TEST_F(Images, OfSeveralTracksThatAreCutOffAreRefused) {
    const std::string sound = "FILE a.bin BINARY\nTRACK 02 AUDIO\nINDEX 01 00:00:00\n";
    // Its addresses count from the beginning of the disc. A first session of 40 blocks puts the
    // second at 40 + 11,400.
    const std::string newer = TinyVolume{.start = 11'440}.bytes();
    // As on a Video CD: the film lies in the next track, which the volume does not count.
    std::string film = TinyVolume{.blocks = 90}.bytes();
    // Byte 80 of the volume descriptor in block 16 begins the size of the volume, stored in both
    // byte orders. These are the lowest bytes of the two copies. The volume now claims 23 blocks
    // of the 90 in the file, and the second track starts at frame 23.
    film[16 * kDataBlock + 80] = film[16 * kDataBlock + 87] = 23;
    folder.write("cd/data.iso", TinyVolume().bytes());
    // A sheet and the whole content of b.iso for it. The second and third differ in whether a
    // pause follows the data.
    const std::pair<std::string, std::string> cases[] = {
        {dataTrack(1) + "REM SESSION 02\n" + dataTrack(2, "b.iso"), newer},
        {dataTrack(1, "b.iso") + sound, TinyVolume().bytes()},
        {dataTrack(1, "b.iso") + "POSTGAP 00:02:00\n" + sound, TinyVolume().bytes()},
        {dataTrack(1, "b.iso") + "TRACK 02 MODE1/2048\nINDEX 01 00:00:23\n", film}};
    for (const auto& [sheet, whole] : cases) {
        folder.write("cd/b.iso", whole);
        EXPECT_NE(layoutOf(sheet), "refused") << sheet;
        // One block less, and so little that not even the folders remain.
        for (const std::size_t size : {whole.size() - kDataBlock, 20 * kDataBlock}) {
            folder.write("cd/b.iso", whole.substr(0, size));
            EXPECT_EQ(layoutOf(sheet), "refused") << sheet << size;
        }
    }
}

/// Block by block from the root on, the entries of folders.
std::string volumeOfFolders(const std::vector<std::vector<std::string>>& folders) {
    // Adds a block for each folder to the usual 40, so that the volume is long enough for what is
    // written into it.
    const TinyVolume volume{.blocks = 40 + static_cast<std::uint32_t>(folders.size())};
    std::string image = volume.bytes();
    std::uint32_t block = 18 + volume.gap;
    for (const auto& entries : folders) {
        // A folder begins with an entry for itself and one for its parent. The parent is given as
        // the root for all of them.
        std::string content = volume.entry({'\0'}, block, kDataBlock, 2) +
                              volume.entry("\1", 18 + volume.gap, kDataBlock, 2);
        for (const std::string& each : entries) content += each;
        // Fills the folder's block up with zeros. Entries that do not fit into 2048 bytes would be
        // cut off here.
        content.resize(kDataBlock);
        image.replace(block++ * kDataBlock, kDataBlock, content);
    }
    return image;
}

TEST_F(Images, WithFoldersWithoutEndAreRefusedBeforeTheyTakeAllMemory) {
    const TinyVolume volume;
    const std::uint32_t root = 18 + volume.gap;
    // Each folder holds one named A that lies in the next block. The last folder is empty and ends
    // the chain.
    const auto nested = [&](std::uint32_t levels) {
        std::vector<std::vector<std::string>> folders;
        for (std::uint32_t block = root; folders.size() < levels;)
            folders.push_back({volume.entry("A", ++block, kDataBlock, 2)});
        folders.push_back({});
        return volumeOfFolders(folders);
    };
    // The root has several names for one and the same folder, which holds a file of one byte.
    // Walking it once for each name would multiply its content.
    const auto shared = [&](char owners) {
        std::vector<std::vector<std::string>> folders(2);
        for (char name = 'A'; name < 'A' + owners; ++name)
            folders[0].push_back(volume.entry({name}, root + 1, kDataBlock, 2));
        folders[1].push_back(volume.entry("F.TXT;1", 39, 1, 0));
        return volumeOfFolders(folders);
    };
    // 100 levels and a folder with one owner are taken. 20,000 levels, or 20 names for one folder,
    // are refused.
    const std::pair<std::string, bool> cases[] = {
        {nested(100), true}, {nested(20'000), false}, {shared(1), true}, {shared(20), false}};
    for (const auto& [image, isTaken] : cases) {
        folder.write("cd/b.iso", image);
        // The track of sound is needed: openSheet() goes through the files of a volume only if the
        // disc has several tracks.
        const std::string sheet =
            dataTrack(1, "b.iso") + "FILE a.bin BINARY\nTRACK 02 AUDIO\nINDEX 01 00:00:00\n";
        EXPECT_EQ(layoutOf(sheet) != "refused", isTaken) << image.size();
    }
}

TEST_F(Images, WithoutAllOfAnAppendedPartitionAreRefused) {
    folder.write("tree/a", "a");
    // Once with the default partition table and once with GPT.
    for (const std::string table : {"", "-appended_part_as_gpt"}) {
        outputOf("cd " + folder.host().native() + "; xorriso -as mkisofs -o a.iso " + table +
                 " -append_partition 2 0xef cd/a.bin tree");
        const auto path = folder.host() / "a.iso";
        EXPECT_EQ(resultOf([&] { ImageFile{path}; }), Result::done);
        // Takes 819,200 bytes off the end, less than the 1,764,000 of the partition that was
        // appended there. The files of the tree stay whole, so only the partition can show that
        // something is missing.
        std::filesystem::resize_file(path, file_size(path) - 400 * kDataBlock);
        EXPECT_EQ(resultOf([&] { ImageFile{path}; }), Result::imageCut) << table;
    }
}

TEST_F(Images, OfALaterSessionAloneAreRefused) {
    // Addresses that are off by a little, and by the usual distance between a first session and a
    // second. Neither fits a file that begins with block 0.
    for (const std::uint32_t start : {10, 11'400}) {
        const auto path = folder.write("a.iso", TinyVolume{.start = start}.bytes());
        EXPECT_EQ(resultOf([&] { ImageFile(path, ImageFile::Unknown::taken); }),
                  Result::damagedImage);
    }
}

TEST_F(Images, WithADamagedRawBlockAreRefusedBeforeTheyAreRecorded) {
    std::string whole(300 * kAudioBlock, '\0');
    const std::array<std::byte, kDataBlock> data{std::byte{1}};
    // The last two of the 300 blocks stay zeros without a header, as the run-out at the end of a
    // track may be.
    for (std::uint32_t block = 0; block < 298; ++block) {
        const auto raw = std::as_writable_bytes(std::span(whole)).subspan(block * kAudioBlock);
        encodeRawBlock(block, data, raw.first<kAudioBlock>());
    }
    // Changes bytes within block 60, far from both ends, and keeps the length of the file.
    const auto changed = [&](std::size_t at, const std::string& bytes) {
        return std::string(whole).replace(60 * kAudioBlock + at, bytes.size(), bytes);
    };
    // The second case clears the 288 bytes behind the data, from 2064 to the end of the block; a
    // block without EDC and parity is still taken. The third changes data under its EDC. The
    // fourth clears a whole block, which is allowed only in pauses and run-outs.
    const std::pair<std::string, bool> cases[] = {
        {whole, true},
        {changed(kRawHeader + kDataBlock, std::string(288, '\0')), true},
        {changed(500, "oops"), false},
        {changed(0, std::string(kAudioBlock, '\0')), false}};
    Progress progress;
    for (const auto& [bytes, isSound] : cases) {
        folder.write("cd/raw.bin", bytes);
        ImageFile image = open(dataTrack(1, "raw.bin", "MODE1/2352"));
        // check() and plain reading have to agree about the same block.
        EXPECT_EQ(resultOf([&] { image.check(progress); }),
                  isSound ? Result::done : Result::fileDamaged);
        EXPECT_EQ(resultOf([&] { bytesOf(image, image.disc().tracks[0]); }),
                  isSound ? Result::done : Result::fileDamaged);
    }
}

TEST_F(Images, AreNeverWaitedFor) {
    // Opening a pipe to read it normally waits for a writer. None ever comes here, so the test
    // would hang.
    ASSERT_EQ(::mkfifo((folder.host() / "cd/pipe").c_str(), 0600), 0);
    // The name has no extension of an image and would count as unsupported. This result shows that
    // the pipe was turned away when it was opened.
    EXPECT_EQ(resultOf([&] { ImageFile(folder.host() / "cd/pipe"); }), Result::damagedImage);
    EXPECT_EQ(layoutOf(oneTrack("pipe")), "refused");
}

TEST_F(Images, AreFilmsOnlyWithTheFolderOfOne) {
    // The name has to match as a whole: one that merely begins with VIDEO_TS does not make a film.
    const std::pair<TinyVolume, bool> cases[] = {{{.name = "VIDEO_TS", .loops = true}, true},
                                                 {{.name = "VIDEO_TS_OLD", .loops = true}, false},
                                                 {{.name = "VIDEO_TS"}, false},
                                                 {{.name = "VIDEO_TS NOTES.TXT;1"}, false}};
    for (const auto& [volume, isFilm] : cases)
        EXPECT_EQ(ImageFile(folder.write("a.iso", volume.bytes())).disc().files.video, isFilm)
            << volume.name;
}

TEST_F(Images, OnAFailingDiskAreNotCalledDamaged) {
    // Its root is in block 22. A smaller file might be a cue sheet, and is read to its end.
    const auto image = folder.write("a.iso", TinyVolume{.blocks = 600}.bytes());
    for (const std::uint32_t block : {16, 17, 22}) {
        // The temporary thread is joined at the end of this statement, so its filter is gone
        // before the next block is tried.
        std::jthread([&] {
            if (!scratchDisk(block * kDataBlock)) GTEST_SKIP() << "no seccomp filters here";
            // Content that could not be read must not pass for unknown content, so Unknown::taken
            // has to fail as well.
            for (const auto unknown : {ImageFile::Unknown::refused, ImageFile::Unknown::taken})
                EXPECT_EQ(resultOf([&] { ImageFile(image, unknown); }), Result::readFailed)
                    << block;
        });
    }
}

TEST_F(Images, WhoseDiskIsUnpluggedBlameNeitherTheDiskNorTheFile) {
    const SecondDisk stick(folder.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    const auto path = folder.host() / "Stick/a.iso";
    folder.write("Stick/a.iso", TinyVolume{.blocks = 600}.bytes());
    ImageFile image(path);
    // The image stays open from here on. Its next read must find the disk missing.
    stick.unplug();
    // What is open could still be read else.
    std::filesystem::resize_file(stick.content() / "a.iso", 100 * kDataBlock);
    try {
        bytesOf(image, image.disc().tracks[0]);
        ADD_FAILURE() << "it was read";
    } catch (const Failure& failure) {
        // Without the check for the disk, this would look like a failed read or a file that ends
        // too early.
        EXPECT_EQ(failure.result, Result::diskGone);
        EXPECT_EQ(failure.file, path);
    }
}

/// From now on this thread finds what FAT has: no hard links, and no files without a name.
bool refuseLinks() {
    // The filter first loads the number of the system call, which the rules below compare.
    std::vector<sock_filter> rules{BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr))};
    const auto refuse = [&](std::uint32_t call) {
        // If the number matches, the next rule returns the error. If not, that rule is skipped.
        rules.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1));
        rules.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM));
    };
    refuse(SYS_linkat);
#ifdef SYS_link
    // Some architectures have only linkat.
    refuse(SYS_link);
#endif
    // For calls other than openat the first rule jumps over three to the last, which allows them.
    // The flags are the third argument. O_TMPFILE contains the bit of O_DIRECTORY, and the test
    // matches on a single common bit, so without the mask plain opening of folders would fail too.
    rules.insert(rules.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_openat, 0, 3),
                               BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, args[2])),
                               BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, O_TMPFILE & ~O_DIRECTORY, 0, 1),
                               BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EOPNOTSUPP),
                               BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)});
    const sock_fprog program{static_cast<unsigned short>(rules.size()), rules.data()};
    // An unprivileged process may install a filter only after it has given up gaining privileges.
    // The filter can't be removed again and holds for the calling thread, hence the threads in the
    // tests.
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
           prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
}

TEST_F(Images, GetTheirNamesOnAFileSystemWithoutHardLinks) {
    const std::filesystem::path image = folder.host() / "cd/a.iso";
    // Writes a new file and returns whether it got its name. That a name is taken is no failure,
    // so the result must be `done` in either case.
    const auto save = [&](std::string_view text, bool replace) {
        bool named = false;
        EXPECT_EQ(resultOf([&] {
                      NewFile file(image.parent_path());
                      file.file().write(0, std::as_bytes(std::span(text)));
                      named = file.finish(image, replace);
                  }),
                  Result::done);
        return named;
    };
    std::jthread([&] {
        if (!refuseLinks()) GTEST_SKIP() << "no seccomp filters here";
        // Lies in the folder in which the new files are made, so that saving them has something to
        // clear away.
        folder.write(unfinishedCopyOfKilled("cd"), "left by a killed process");
        EXPECT_TRUE(save("first", false));
        // The name is taken and must not be replaced, so the first text has to survive.
        EXPECT_FALSE(save("second", false));
        EXPECT_EQ(folder.read("cd/a.iso"), "first");
        EXPECT_TRUE(save("third", true));
        EXPECT_EQ(folder.read("cd/a.iso"), "third");
        // Only a.bin from the fixture and a.iso are left: neither the killed process's copy nor a
        // temporary file of these three attempts.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(image.parent_path()), {}), 2);
    });
}

TEST_F(Images, OfAKilledWriterMakeRoomForTheNext) {
    const auto left = folder.write(unfinishedCopyOfKilled("cd"), "whole, but not yet named");
    // Writing a file to the same folder is enough to clear away what the killed process left.
    writeText(left.parent_path() / "a.iso", "new");
    EXPECT_FALSE(exists(left));
}

TEST_F(Images, ThatAreMutatedAreRefusedOrCanBeReadToTheirEnds) {
    folder.write("cd/data.iso", TinyVolume().bytes());
    // Uses many commands at once, among them pauses before and after tracks and several indexes,
    // so that a random change has many places to hit.
    const std::string sheet = "CATALOG 0123456789012\nTITLE \"Tide\"\n" + dataTrack(1) +
                              "FILE a.bin BINARY\nTRACK 02 AUDIO\nFLAGS DCP\nPREGAP 00:02:00\n"
                              "INDEX 01 00:00:00\nINDEX 02 00:01:00\nTRACK 03 AUDIO\n"
                              "INDEX 00 00:04:00\nINDEX 01 00:05:00\nPOSTGAP 00:00:10\n";
    const Disc disc = open(sheet).disc();
    // Not seeded, so that the number of a failed round leads to the same mutation again.
    std::mt19937 random;
    int taken = 0;
    // Being refused on opening counts as done, and so does being read without a failure. What must
    // not happen is that an image opens and then cannot give the last blocks of its tracks.
    const auto tryOut = [&](const std::filesystem::path& path) {
        std::optional<ImageFile> image;
        if (resultOf([&] { image.emplace(path); }) != Result::done) return Result::done;
        ++taken;
        return resultOf([&] {
            for (const Track& track : image->disc().tracks) {
                std::vector<std::byte> block(blockSize(track.audio));
                // An empty track has no last block; end() - 1 would lie before it.
                if (track.length > 0) image->read(track, track.end() - 1, block);
            }
        });
    };
    for (int round = 0; round < 1000; ++round) {
        ASSERT_EQ(tryOut(folder.write("cd/a.cue", mutated(sheet, random))), Result::done) << round;
        // The first line stays whole, so that the mutated description is really parsed as that of
        // a .gi image.
        const auto gi =
            folder.write("a.gi", std::string(kGiMagic) + mutated(describe(disc), random));
        // Gives the file room for the blocks of the unchanged disc. A description that asks for
        // more must be refused as cut.
        resize_file(gi, kGiBlocksAt + disc.used() * kAudioBlock);
        ASSERT_EQ(tryOut(gi), Result::done) << round;
    }
    // Otherwise the test would pass without reading a block if everything were refused.
    EXPECT_GT(taken, 0);
}

}  // namespace
}  // namespace tovan::recorder
