/*
 * Takes audio discs through the library's calls on a simulated unit whose images lie in a
 * temporary folder, and checks them with ffmpeg, cd-info or by reading the disc back. Typically a
 * test makes its sources with ffmpeg, begins a disc, adds the tracks in order and records. The
 * call that starts a job tells only whether it began; how it ended comes from `finish`, which must
 * come before anything looks at the result. The fixture provides the unit, with an empty CD-R, and
 * the one job that a test uses again and again.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <cstring>

#include "codec/testing/installed_codecs.h"
#include "outside/recorder/testing/loaded_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

class AudioDiscs : public testing::Test {
  protected:
    AudioDiscs() {
        // Has to exist before the unit is given it. Recorded discs turn up here as pairs of .cue
        // and .bin, under the title of the disc or as "Disc" without one.
        std::filesystem::create_directory(folder.host() / "discs");
        call(library::addSimulatedUnit)({.folder = path("discs")}, unit);
        call(library::insertDisc)(unit, {.medium = Medium::cdR});
        call(library::openJob)(job);
    }

    std::u16string path(const std::string& name) const {
        return fromHostPath((folder.host() / name).native());
    }

    /// A file with a tone of that many samples at 44,100 a second, in the coding of its ending.
    std::u16string tone(const std::string& name, int samples, int pitch) {
        // The sine source has no end of its own, so atrim sets the length to the sample. Both
        // channels carry the same tone.
        outputOf("ffmpeg -f lavfi -i sine=frequency=" + std::to_string(pitch) +
                 ":sample_rate=44100 -af atrim=end_sample=" + std::to_string(samples) + " -ac 2 " +
                 (folder.host() / name).native());
        return path(name);
    }

    const InstalledCodecs codecs;
    TemporaryFolder folder;
    // Members are destroyed in reverse order, so the library goes before the folder that its discs
    // lie in.
    LoadedLibrary call;
    Unit unit{};
    Job job{};
};

TEST_F(AudioDiscs, PlayersFindTracksTextsAndCodes) {
    const std::u16string first = tone("first.flac", 300'000, 440);
    const std::u16string second = tone("second.wav", 400'000, 660);
    const CdText disc{u"Müller: Best of?", u"Anna Müller", u"J. S. Bach"};
    const CdText japanese{u"日本語の題", u"山田", u""};
    ASSERT_EQ(call(library::beginAudioDisc)(job, {"1234567890128", disc, japanese}), Result::done);
    ASSERT_EQ(call(library::addAudioTrack)(job, {.path = first, .isrc = "DEABC2612345"}),
              Result::done);
    // Texts name no track: they go to the one added last, so they must come before the next
    // addAudioTrack.
    call(library::setTrackText)(job, {u"One", u"Anna", u""});
    call(library::setTrackTextJapanese)(job, {u"一曲目", u"山田", u""});
    // The first track takes 300'000 / 588 samples, rounded up to 511 blocks. With 225 blocks of
    // pause the second begins at 511 + 225 = 736. Times on a disc count from 150 blocks earlier,
    // so that is 886 = 11 * 75 + 61, or 00:11:61.
    ASSERT_EQ(call(library::addAudioTrack)(job, {.path = second, .pregap = 225}), Result::done);
    call(library::setTrackText)(job, {u"Two", u"Anna", u""});
    ASSERT_EQ(call(library::recordAudioDisc)(job, unit, {}), Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    // The job still has its tracks after the first run, so it can be started again without being
    // filled anew.
    EXPECT_EQ(call(library::recordAudioDisc)(job, unit, {.flags = kVerify}), Result::done);
    EXPECT_EQ(call.finish(job), Result::done);

    // The file takes its name from the title, less the colon and the question mark, which not
    // every file system allows.
    const std::string info = outputOf("cd-info --no-device-info --cue-file='" +
                                      (folder.host() / "discs/Müller Best of.cue").native() + "'");
    EXPECT_THAT(info, HasSubstr("1234567890128"));
    EXPECT_THAT(info, HasSubstr("PERFORMER: Anna Muller"));
    EXPECT_THAT(info, HasSubstr("J. S. Bach"));
    EXPECT_THAT(info, HasSubstr("一曲目"));
    // 511 blocks of sound, then a pause of three seconds.
    EXPECT_THAT(info, ContainsRegex("2: 00:11:61  000736 audio"));

    Disc read;
    ASSERT_EQ(call(library::readDisc)(unit, read), Result::done);
    EXPECT_EQ(read.text, disc);
    EXPECT_EQ(read.japanese, japanese);
    EXPECT_EQ(read.tracks.at(0).japanese.title, u"一曲目");
    EXPECT_EQ(read.tracks.at(0).isrc, "DEABC2612345");
    EXPECT_EQ(read.tracks.at(1).pregap, 225u);
}

TEST_F(AudioDiscs, TracksComeBackAsTheyWere) {
    const std::u16string source = tone("source.wav", 223'456, 440);
    call(library::beginAudioDisc)(job, {});
    call(library::addAudioTrack)(job, {.path = source});
    call(library::addAudioTrack)(job, {.path = source, .volume = {2.0}});
    call(library::recordAudioDisc)(job, unit, {});
    ASSERT_EQ(call.finish(job), Result::done);
    for (const char16_t* name : {u"1", u"2"}) {
        // Tracks count from 1, and the digit in the name gives the number.
        call(library::saveTrack)(job, unit, name[0] - u'0', path(toUtf8(name) + ".wav"));
        ASSERT_EQ(call.finish(job), Result::done);
    }
    const auto samples = [&](const std::string& file) {
        return outputOf("ffmpeg -v error -i " + (folder.host() / file).native() + " -f s16le -");
    };
    const std::string original = samples("source.wav");
    const std::string saved = samples("1.wav");
    // A track fills whole blocks of 2352 bytes. The 223'456 samples are 893'824 bytes, or 380
    // blocks and 16 samples, so 381 blocks come back and the rest of the last one must be zeros.
    ASSERT_EQ(saved.size(), (original.size() + 2351) / 2352 * 2352);
    EXPECT_EQ(saved.substr(0, original.size()), original);
    EXPECT_EQ(saved.find_first_not_of('\0', original.size()), saved.npos);

    const std::string louder = samples("2.wav");
    std::int16_t before = 0;
    std::int16_t after = 0;
    // Byte 40'000 is the left channel of sample 10'000. The check below that it is not 0 keeps the
    // doubling from holding for mere silence.
    std::memcpy(&before, &original[40'000], 2);
    std::memcpy(&after, &louder[40'000], 2);
    EXPECT_EQ(after, 2 * before);
    EXPECT_NE(after, 0);
}

TEST_F(AudioDiscs, TakeASongWhoseNameIsWrittenInAnotherWay) {
    // The file is written with an o followed by a combining diaeresis. The loop asks for it with
    // the single letter ö and then in capitals, and both must lead to this one file.
    tone("To\u0308ne.wav", 200'000, 440);
    call(library::beginAudioDisc)(job, {});
    for (const char* name : {"T\u00F6ne.wav", "T\u00D6NE.WAV"}) {
        AudioFile file;
        EXPECT_EQ(call(library::audioFile)(path(name), file), Result::done) << name;
        // 200'000 stereo samples of 16 bits are 800'000 bytes, and the header of the WAV file
        // comes on top.
        EXPECT_GT(file.version.size, 800'000u) << name;
        call(library::addAudioTrack)(job, {.path = path(name), .version = file.version});
    }
    call(library::recordAudioDisc)(job, unit, {});
    EXPECT_EQ(call.finish(job), Result::done);
}

TEST_F(AudioDiscs, LiveRecordingsGoOnFromTrackToTrack) {
    // Only the third part ends with a block.
    const int ends[] = {0, 200'001, 400'123, 1000 * kSamplesPerCdFrame, 800'000};
    tone("whole.wav", ends[4], 440);
    const std::string whole =
        outputOf("ffmpeg -v error -i " + folder.host().native() + "/whole.wav -f s16le -");
    call(library::beginAudioDisc)(job, {});
    for (int i = 0; i < 4; ++i) {
        const std::string name = std::to_string(i) + ".flac";
        outputOf("cd " + folder.host().native() +
                 "; ffmpeg -i whole.wav -af atrim=start_sample=" + std::to_string(ends[i]) +
                 ":end_sample=" + std::to_string(ends[i + 1]) + " " + name);
        // Without a pause, a part that ends inside a block has to be filled up with the beginning
        // of the next. The first has 200'001 samples, 340 blocks and 81 samples, so silence put
        // after it would move all that follows.
        call(library::addAudioTrack)(job, {.path = path(name), .pregap = 0});
    }
    call(library::recordAudioDisc)(job, unit, {});
    ASSERT_EQ(call.finish(job), Result::done);
    // Only the beginning is compared, because 800'000 samples end inside a block and the disc goes
    // on to the end of it.
    EXPECT_TRUE(folder.read("discs/Disc.bin").starts_with(whole));
}

TEST_F(AudioDiscs, PreEmphasisGoesOnFromTrackToTrack) {
    constexpr int kBorder = 400;
    constexpr int kBlocks = 900;
    // As bright and as loud as music gets.
    const auto cut = [&](const std::string& name, int from, int to) {
        // The seed is fixed, so each file is cut from the same noise, and 1.wav and 2.wav together
        // are whole.wav.
        outputOf("cd " + folder.host().native() +
                 "; ffmpeg -f lavfi -i anoisesrc=color=pink:seed=7:amplitude=0.5:r=44100 -ac 2 -af "
                 "atrim=start_sample=" +
                 std::to_string(from * kSamplesPerCdFrame) +
                 ":end_sample=" + std::to_string(to * kSamplesPerCdFrame) + " " + name);
    };
    cut("whole.wav", 0, kBlocks);
    cut("1.wav", 0, kBorder);
    cut("2.wav", kBorder, kBlocks);
    const auto record = [&](std::initializer_list<const char*> files) {
        // Each recording gets a new disc, and so an image of its own, whose path has to be asked
        // for.
        call(library::insertDisc)(unit, {.medium = Medium::cdR});
        call(library::beginAudioDisc)(job, {.text = {.title = u"Live"}});
        for (const char* const file : files)
            call(library::addAudioTrack)(job,
                                         {.path = path(file), .pregap = 0, .preEmphasis = true});
        call(library::recordAudioDisc)(job, unit, {});
        EXPECT_EQ(call.finish(job), Result::done);
        std::u16string image;
        call(library::imagePath)(unit, image);
        return folder.read(
            std::filesystem::relative(
                std::filesystem::path(toHostPath(image)).replace_extension(".bin"), folder.host())
                .native());
    };
    const std::string whole = record({"whole.wav"});
    ASSERT_EQ(whole.size(), kBlocks * kAudioBlock);
    // The filter for pre-emphasis depends on the samples before. If it began anew with the second
    // track, the sound after the border would differ from that of the single piece.
    EXPECT_TRUE(record({"1.wav", "2.wav"}) == whole);

    // What was one piece on the disc is also read as one.
    folder.write("live.bin", whole);
    // The second track begins at 00:05:25, which is 5 * 75 + 25 = 400 blocks, the same as
    // `kBorder`.
    folder.write("live.cue",
                 "FILE live.bin BINARY\nTRACK 01 AUDIO\nFLAGS PRE\nINDEX 01 00:00:00\n"
                 "TRACK 02 AUDIO\nFLAGS PRE\nINDEX 01 00:05:25\n");
    call(library::insertDisc)(unit, {.image = path("live.cue")});
    const auto soundOf = [&](const std::string& name) {
        std::vector<StereoSample> sound((kBlocks - kBorder) * kSamplesPerCdFrame);
        EXPECT_TRUE(AudioReader(AudioCodecs(), path(name)).read(sound));
        return sound;
    };
    // The sound has been filtered twice and rounded in between, so it does not come back to the
    // bit.
    const auto isNear = [](StereoSample a, StereoSample b) {
        return std::abs(a.left - b.left) <= 2 && std::abs(a.right - b.right) <= 2;
    };
    const std::vector<StereoSample> second = soundOf("2.wav");
    call(library::saveTrack)(job, unit, 2, path("saved.wav"));
    ASSERT_EQ(call.finish(job), Result::done);
    EXPECT_TRUE(std::ranges::equal(soundOf("saved.wav"), second, isNear));
    Reader reader{};
    ASSERT_EQ(call(library::openReader)(unit, reader), Result::done);
    std::vector<StereoSample> heard(kSamplesPerCdFrame);
    // Block 0 needs the end of the first track to be filtered rightly, block 1 follows on from it,
    // and 300 is a jump to where the reader has not just been.
    for (const int block : {0, 1, 300}) {
        ASSERT_EQ(call(library::readSound)(reader, kBorder + block, heard), Result::done);
        EXPECT_TRUE(std::ranges::equal(
            heard, std::span(second).subspan(block * kSamplesPerCdFrame, heard.size()), isNear))
            << block;
    }
    call(library::closeReader)(reader);
}

TEST_F(AudioDiscs, SoundInPausesIsSavedWithATrack) {
    std::string sound(1000 * kAudioBlock, '\0');
    // As 251 is prime and does not divide the size of a block, neighbouring blocks differ, and
    // sound taken from the wrong block shows.
    for (std::size_t i = 0; i < sound.size(); ++i) sound[i] = static_cast<char>(i % 251);
    folder.write("live.bin", sound);
    folder.write("live.cue",
                 "FILE live.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:01:00\n"
                 "TRACK 02 AUDIO\nINDEX 00 00:06:00\nINDEX 01 00:08:00\n");
    ASSERT_EQ(call(library::recordImage)(job, path("live.cue"), unit, {}), Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    // A pause is saved with the track before it, and the one at the very beginning with track 1.
    // So track 1 has blocks 0 to 599: 75 of pause, its sound up to 450 and the pause of track 2,
    // which itself starts at 8 * 75 = 600.
    for (const auto& [number, first, count] : {std::tuple(1, 0, 600), std::tuple(2, 600, 400)}) {
        call(library::saveTrack)(job, unit, number, path("saved.wav"));
        ASSERT_EQ(call.finish(job), Result::done);
        EXPECT_TRUE(
            outputOf("ffmpeg -v error -i " + folder.host().native() + "/saved.wav -f s16le -") ==
            sound.substr(first * kAudioBlock, count * kAudioBlock))
            << number;
    }
}

TEST_F(AudioDiscs, HighsAreRaisedForPlayersThatLowerThem) {
    const std::u16string source = tone("source.wav", 88'200, 8'000);
    call(library::beginAudioDisc)(job, {});
    call(library::addAudioTrack)(job, {.path = source, .preEmphasis = true});
    call(library::recordAudioDisc)(job, unit, {});
    ASSERT_EQ(call.finish(job), Result::done);
    // The source lasts two seconds, but its track is filled up to four. Without the cut, the
    // silence would lower the mean volume.
    outputOf("cd " + folder.host().native() +
             "; ffmpeg -f s16le -ar 44100 -ac 2 -i discs/Disc.bin -t 2 raised.wav");
    const auto loudness = [&](const std::string& file, const std::string& filter) {
        // The filter is put right before volumedetect, so one that is given must end with a comma.
        const std::string told = outputOf("ffmpeg -i " + (folder.host() / file).native() + " -af " +
                                          filter + "volumedetect -f null -");
        return std::atof(told.substr(told.find("mean_volume:") + 12).c_str());
    };
    EXPECT_NEAR(loudness("raised.wav", "aemphasis=mode=reproduction:type=cd,"),
                loudness("source.wav", ""), 0.5);
    // The curve for CDs, with its 50 and 15 microseconds, raises 8 kHz by about 6.7 dB.
    EXPECT_GT(loudness("raised.wav", ""), loudness("source.wav", "") + 6);
}

TEST_F(AudioDiscs, FilesAreCheckedBeforeTheyBecomeTracks) {
    folder.write("text.mp3", "no music at all");
    const auto floats = [&](const std::string& name, const std::string& left,
                            const std::string& right) {
        tone("sine.wav", 88'200, 440);
        // The expressions for left and right are parted by a bar. Commas within them need a
        // backslash, or ffmpeg would take them for the start of the next filter.
        outputOf("cd " + folder.host().native() +
                 "; ffmpeg -i sine.wav -c:a pcm_f32le -af 'aeval=" + left + '|' + right + "' " +
                 name);
        return path(name);
    };
    constexpr double kPeak = 0.0884;
    struct Case {
        std::u16string path;
        Result result;
        // Stays 0 for files that are expected to fail, as these give no peaks to compare.
        double peak = 0;
    };
    // One sample of 1e25 on the left and one that is not a number on the right must not count
    // towards the peak. Sound that is too loud throughout does: scaled by 32768, its peak is about
    // 2897 and is not cut down to 1.
    const Case cases[] = {
        {tone("good.flac", 88'200, 440), Result::done, kPeak},
        {floats("broken.wav", "if(eq(n\\,500)\\,1e25\\,val(0))", "if(eq(n\\,900)\\,0/0\\,val(1))"),
         Result::done, kPeak},
        {floats("scaled.wav", "val(0)*32768", "val(1)*32768"), Result::done, kPeak * 32768},
        {path("missing.mp3"), Result::fileMissing},
        {path("text.mp3"), Result::fileDamaged}};
    for (const Case& each : cases) {
        AudioCheck check{};
        // Opening succeeds even for a file that is missing; what is wrong with it comes only as
        // the result of the check.
        ASSERT_EQ(call(library::openAudioCheck)(each.path, check), Result::done);
        Result result = Result::running;
        while (result == Result::running) result = call(library::audioCheckResult)(check);
        EXPECT_EQ(result, each.result) << toUtf8(each.path);
        AudioFile file;
        AudioPeaks peaks;
        if (call(library::audioPeaks)(check, file, peaks) == Result::done) {
            // 88'200 / 588 is exactly 150. The file is told as it is, not filled up to the 300
            // blocks that its track would take.
            EXPECT_EQ(file.blocks, 150u);
            EXPECT_NEAR(peaks.plain / each.peak, 1, 0.002);
            // Pre-emphasis raises 440 Hz by only about one percent, so both peaks are near the
            // same value, this one with more room.
            EXPECT_NEAR(peaks.emphasized / each.peak, 1, 0.1);
        }
        call(library::closeAudioCheck)(check);
    }
}

TEST_F(AudioDiscs, AreHeardAndSavedWithoutTheirPreEmphasis) {
    constexpr int kSamples = 400 * kSamplesPerCdFrame;
    // At 6 kHz pre-emphasis adds more than 5 dB, so a tone that came back with it would be far
    // from the source.
    const std::u16string source = tone("high.wav", kSamples, 6000);
    call(library::beginAudioDisc)(job, {});
    call(library::addAudioTrack)(job, {.path = source, .preEmphasis = true});
    call(library::recordAudioDisc)(job, unit, {});
    ASSERT_EQ(call.finish(job), Result::done);
    call(library::saveTrack)(job, unit, 1, path("saved.wav"));
    ASSERT_EQ(call.finish(job), Result::done);

    const auto soundOf = [&](const std::u16string& file) {
        std::vector<StereoSample> sound(kSamples);
        EXPECT_TRUE(AudioReader(AudioCodecs(), file).read(sound));
        return sound;
    };
    const auto isNear = [](StereoSample a, StereoSample b) {
        // The left channel is enough, since `tone` gives both the same.
        return std::abs(a.left - b.left) < 2;
    };
    const std::vector<StereoSample> original = soundOf(source);
    EXPECT_TRUE(std::ranges::equal(soundOf(path("saved.wav")), original, isNear));

    Reader reader{};
    ASSERT_EQ(call(library::openReader)(unit, reader), Result::done);
    std::vector<StereoSample> heard(2 * kSamplesPerCdFrame);
    ASSERT_EQ(call(library::readSound)(reader, 100, heard), Result::done);
    EXPECT_TRUE(std::ranges::equal(
        heard, std::span(original).subspan(100 * kSamplesPerCdFrame, heard.size()), isNear));
    // The disc has 400 blocks, so the two asked for from 399 on would reach one past its end, and
    // the call is refused.
    EXPECT_EQ(call(library::readSound)(reader, 399, heard), Result::invalid);
    call(library::closeReader)(reader);
}

TEST_F(AudioDiscs, HaveNoTrackUnderFourSeconds) {
    call(library::beginAudioDisc)(job, {});
    call(library::addAudioTrack)(job, {.path = tone("short.wav", 500, 440)});
    call(library::recordAudioDisc)(job, unit, {});
    ASSERT_EQ(call.finish(job), Result::done);
    Disc disc;
    call(library::readDisc)(unit, disc);
    // 500 samples are less than one block, yet the track takes 4 * 75 = 300.
    EXPECT_EQ(disc.used(), 300u);
}

TEST_F(AudioDiscs, AreNotBegunFromASheetWhoseSoundIsDamaged) {
    tone("long.flac", 2'000'000, 440);
    std::string sound = folder.read("long.flac");
    // Eight bytes are replaced by eight, nine tenths into the file, so its beginning still decodes
    // and the damage shows only when the sound is read that far.
    folder.write("long.flac", sound.replace(sound.size() * 9 / 10, 8, "damaged!"));
    folder.write("a.cue", "FILE long.flac WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    // The unit is set to fail as soon as it writes. That the job ends with fileDamaged instead
    // shows that the sound was gone through before the disc was touched.
    call(library::setFaults)(unit, {.writeErrorAfter = 0});
    ASSERT_EQ(call(library::recordImage)(job, path("a.cue"), unit, {}), Result::done);
    EXPECT_EQ(call.finish(job), Result::fileDamaged);
}

}  // namespace
}  // namespace tovan::recorder
