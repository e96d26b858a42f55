#include "codec/testing/installed_codecs.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/wait_until.h"
#include "tools/drive_rig/real_drive.h"

namespace tovan::recorder {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;

constexpr std::size_t kSoundBlock = 2352;

constexpr char kOneTrack[] = "TRACK 01 AUDIO\nINDEX 01 00:00:00\n";
/// With a pause of 99 blocks, which holds sound like all the rest.
constexpr char kTwoTracks[] = R"(
TRACK 01 AUDIO
  INDEX 01 00:00:00
TRACK 02 AUDIO
  ISRC DEABC2612345
  INDEX 00 00:04:10
  INDEX 01 00:05:34
)";

auto liesAt(std::uint32_t start, std::uint32_t length, std::uint32_t pregap) {
    return AllOf(Field("start", &Track::start, start), Field("length", &Track::length, length),
                 Field("pregap", &Track::pregap, pregap));
}

class AudioCds : public RealDrive {
  protected:
    AudioCds() { model.insert("CD-R"); }

    /// A cue sheet with so many blocks of noise, which are left in `sound`.
    Result record(const std::string& tracks, unsigned blocks, const WriteOptions& options = {},
                  const std::string& head = "") {
        sound = noise(blocks * kSoundBlock, blocks);
        folder.write("source.bin", sound);
        folder.write("source.cue", head + "FILE \"source.bin\" BINARY\n" + tracks);
        return finish(call(library::recordImage, job, folder.path(u"source.cue"), unit, options));
    }
    /// The sheet is left in "saved.cue".
    std::string rip() {
        EXPECT_EQ(
            finish(call(library::saveImage, job, unit, folder.path(u"saved.cue"), ImageType::cue)),
            Result::done);
        return folder.read("saved.bin");
    }
    /// A WAV file of noise.
    std::u16string wave(const std::string& name, std::uint32_t blocks) {
        const auto words = [](std::initializer_list<std::uint32_t> values) {
            return std::string(reinterpret_cast<const char*>(values.begin()), values.size() * 4);
        };
        const std::uint32_t size = blocks * kSoundBlock;
        const std::string head = "RIFF" + words({size + 36}) + "WAVEfmt " +
                                 words({16, 1 | 2 << 16, 44'100, 176'400, 4 | 16 << 16}) + "data" +
                                 words({size});
        return fromHostPath(folder.write(name, head + noise(size, blocks)).native());
    }

    std::string sound;
};

TEST_F(AudioCds, PlayersFindTextsCodesAPauseAndAShortTrack) {
    const InstalledCodecs codecs;
    call(library::beginAudioDisc, job, AudioDisc{"1234567890128", {u"The Album", u"Anna"}});
    call(library::addAudioTrack, job, AudioTrack{.path = wave("short.wav", 150)});
    call(library::setTrackText, job, CdText{u"Short", u"Anna"});
    call(library::addAudioTrack, job,
         AudioTrack{.path = wave("long.wav", 320), .isrc = "DEABC2612345"});
    call(library::setTrackText, job, CdText{u"Long", u"Anna"});
    ASSERT_EQ(finish(call(library::recordAudioDisc, job, unit, WriteOptions())), Result::done);
    EXPECT_EQ(state.item, 2u) << "the track at work";
    EXPECT_EQ(verify(), Result::done);
    EXPECT_THAT(disc().tracks, ElementsAre(liesAt(0, 300, 0), liesAt(450, 320, 150)));
    EXPECT_EQ(heardTrack(disc(), 0).length, 300u);
    EXPECT_THAT(
        outputOf("cd-info --no-header --no-device-info --no-cddb /dev/sr0"),
        AllOf(HasSubstr("TITLE: The Album"), HasSubstr("TITLE: Long"), HasSubstr("1234567890128"),
              HasSubstr("DEABC2612345"), HasSubstr("000450 audio")));
}

TEST_F(AudioCds, CodesThatCannotBeWrittenAreRefused) {
    const InstalledCodecs codecs;
    const std::pair<const char*, const char*> cases[] = {{"", "DE-BC26-2345"}, {"12345", ""}};
    for (const auto& [upc, isrc] : cases) {
        call(library::beginAudioDisc, job, AudioDisc{upc});
        call(library::addAudioTrack, job, AudioTrack{.path = wave("a.wav", 300), .isrc = isrc});
        EXPECT_EQ(finish(call(library::recordAudioDisc, job, unit, WriteOptions())),
                  Result::notPossible);
        EXPECT_EQ(model.get("blocks_written"), 0);
    }
}

TEST_F(AudioCds, VerifyAllowsForTheOffsetOfTheDrive) {
    ASSERT_EQ(record(kTwoTracks, 720), Result::done);
    model.set("read_offset", 6);
    EXPECT_EQ(verify(), Result::done);
}

TEST_F(AudioCds, ABrokenOneIsMadeBlankAgainWhereThatCanBe) {
    model.insert("CD-RW");
    model.set("read_offset", 6);
    model.set("write_error_at", 500);
    EXPECT_EQ(record(kTwoTracks, 720), Result::writeFailed);
    EXPECT_EQ(state.fate, DiscFate::erased);
    EXPECT_TRUE(disc().blank());
    expectStillWorking();
}

TEST_F(AudioCds, ACopyKeepsCodesPausesAndIndexes) {
    const std::string tracks = kTwoTracks + std::string("INDEX 02 00:06:00\nINDEX 03 00:08:07\n");
    ASSERT_EQ(record(tracks, 720, {}, "CATALOG 1234567890128\n"), Result::done);
    EXPECT_EQ(heardTrack(disc(), 0).length, 409u) << "with the sound of the pause";
    model.set("misread_index_at", static_cast<int>(disc().used()) - 1);
    EXPECT_TRUE(rip() == sound);
    EXPECT_THAT(folder.read("saved.cue"),
                AllOf(HasSubstr("CATALOG 1234567890128"), HasSubstr("ISRC DEABC2612345"),
                      HasSubstr("INDEX 00 00:04:10"), HasSubstr("INDEX 01 00:05:34"),
                      HasSubstr("INDEX 02 00:06:00"), HasSubstr("INDEX 03 00:08:07"),
                      testing::Not(HasSubstr("INDEX 04"))));
}

TEST_F(AudioCds, ARipAfterAChangeByTheButtonIsOfTheNewDisc) {
    ASSERT_EQ(record(kOneTrack, 500), Result::done);
    const std::string longer = sound;
    model.keep();
    model.insert("CD-R");
    ASSERT_EQ(record(kOneTrack, 300), Result::done);
    EXPECT_TRUE(rip() == sound);
    ASSERT_TRUE(model.pressButton());
    model.insertKept();
    EXPECT_TRUE(rip() == longer);
}

TEST_F(AudioCds, OneWithTheSameTracksIsNotErasedInPlaceOfAnother) {
    model.insert("CD-RW");
    ASSERT_EQ(record(kOneTrack, 500), Result::done);
    model.keep();
    model.insert("CD-RW");
    ASSERT_EQ(record(kOneTrack, 500), Result::done);
    const WriteOptions options = erasing();
    model.forceOut();
    model.insertKept();
    EXPECT_EQ(record(kOneTrack, 500, options), Result::discGone);
    EXPECT_TRUE(rip() == sound);
    EXPECT_EQ(record(kOneTrack, 300, erasing()), Result::done);
    EXPECT_TRUE(rip() == sound);
}

TEST_F(AudioCds, ADamagedBlockFailsARip) {
    ASSERT_EQ(record(kOneTrack, 300), Result::done);
    model.set("read_error_at", 200);
    EXPECT_EQ(
        finish(call(library::saveImage, job, unit, folder.path(u"saved.cue"), ImageType::cue)),
        Result::readFailed);
}

TEST_F(AudioCds, ACancelledRipLeavesAScratchAlone) {
    ASSERT_EQ(record(kOneTrack, 300), Result::done);
    model.set("scratched_at", 200);
    ASSERT_EQ(call(library::saveImage, job, unit, folder.path(u"saved.cue"), ImageType::cue),
              Result::done);
    ASSERT_TRUE(waitUntil([&] { return model.get("scratches"); }, std::chrono::minutes(2)));
    call(library::jobState, job, JobRequest::cancel, state);
    EXPECT_EQ(finish(), Result::cancelled);
    EXPECT_LT(model.get("scratches"), 5);
    model.clearFaults();
    EXPECT_TRUE(rip() == sound);
}

TEST_F(AudioCds, ASecondSessionHasThePausesOfTheDriveAlone) {
    ASSERT_EQ(record(kOneTrack, 300, kLeftOpen), Result::done);
    ASSERT_EQ(record(kTwoTracks, 720), Result::done);
    EXPECT_EQ(verify(), Result::done);
    // The first track has the sound of the pause, and two blocks of run-out.
    EXPECT_THAT(disc().tracks,
                ElementsAre(liesAt(0, 300, 0), liesAt(11'700, 411, 0), liesAt(12'261, 313, 150)));
}

TEST_F(AudioCds, TwoSessionsHaveTheTextsOfTheFirst) {
    ASSERT_EQ(record("TRACK 01 AUDIO\nTITLE One\nINDEX 01 00:00:00\nREM LEAD-OUT 00:04:00\n"
                     "REM SESSION 02\nTRACK 02 AUDIO\nTITLE Two\nINDEX 01 00:04:00\n",
                     620),
              Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(disc().sessions(), 2);
    EXPECT_EQ(disc().tracks.front().text.title, u"One");
}

TEST_F(AudioCds, DataAndSoundShareASession) {
    folder.write("data.bin", noise(450 * kDataBlock, 1));
    ASSERT_EQ(record("TRACK 02 AUDIO\nINDEX 00 00:00:00\nINDEX 01 00:02:00\n", 500, {},
                     "FILE data.bin BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n"),
              Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_THAT(disc().tracks, ElementsAre(liesAt(0, 452, 0), liesAt(602, 352, 150)));
    EXPECT_THAT(rip().find(sound.substr(150 * kSoundBlock)), testing::Ne(std::string::npos));
}

}  // namespace
}  // namespace tovan::recorder
