/*
 * Checks copies from end to end: noise is recorded on simulated drives that keep their discs as
 * files in a temporary folder, copied through images, and compared with the original. Other tests
 * change or cut those files between the steps and expect the copy to follow them or to be refused.
 * Where no recorded disc is needed, UnreadableEnd plays a reader that fails, or adaptToCd() works
 * on a recording alone. Noise can be repeated from its seed, so expected sound is made anew and
 * not kept.
 */
#include "outside/recorder/jobs/copy.h"

#include <gmock/gmock.h>

#include <cstring>
#include <random>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/drives/cd_rules.h"
#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/images/image_file.h"
#include "outside/recorder/images/text_packs.h"
#include "outside/recorder/jobs/recorder.h"
#include "outside/recorder/jobs/save.h"
#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

// Bytes that depend on the seed alone. Each takes one draw, so it does not matter how the reads
// are divided.
class Noise : public BlockSource {
  public:
    explicit Noise(unsigned seed) : random_(seed) {}
    void read(std::span<std::byte> into) override {
        for (std::byte& each : into) each = static_cast<std::byte>(random_());
    }

  private:
    std::minstd_rand random_;
};

/// One track whose last block cannot be read.
struct UnreadableEnd : DiscReader {
    Disc disc() override { return {.medium = medium, .tracks = {{.length = blocks}}}; }
    TrackForm formOf(const Track&) override { return {.mode2 = mode2}; }
    void read(const Track&, std::uint32_t block, std::span<std::byte> into) override {
        // Looks at the end of the request, so a read of several blocks fails once it touches the
        // last one. Of 42 blocks, reading 39 and 40 works, but 40 and 41 fails.
        failAtEnd(block + into.size() / kDataBlock);
        std::memcpy(into.data(), &data[block * kDataBlock], into.size());
    }
    void readRaw(std::uint32_t block, std::span<std::byte> into) override {
        failAtEnd(block + into.size() / kAudioBlock);
    }
    void failAtEnd(std::size_t end) const {
        if (end >= blocks) throw Failure::whileReading(Result::readFailed);
    }

    Medium medium = Medium::cdR;
    bool mode2 = false;
    // To be set by the test: with 0, every read fails.
    std::uint32_t blocks = 0;
    /// Its file ends with block 39.
    const std::string data = TinyVolume{.blocks = 40}.bytes() + std::string(2 * kDataBlock, '\0');
};

class Copies : public testing::Test {
  protected:
    // Each name gets a folder of its own, so a test can have several drives. The files of recorded
    // discs appear there, where some tests change them.
    std::shared_ptr<SimulatedDrive> newDrive(const std::string& name, Medium medium = Medium::cdR) {
        auto drive = std::make_shared<SimulatedDrive>(
            folder.host() / name, folder.host() / name / ".discs", SimulatedUnit());
        drive->insertBlank(medium, 1, 0);
        return drive;
    }

    static NewTrack noise(bool audio, std::uint32_t pregap, std::uint32_t length, int session = 1) {
        NewTrack track;
        track.track = {.session = session, .audio = audio, .length = length, .pregap = pregap};
        // The length is the seed: tracks of equal length hold the same bytes, and a test can make
        // them again with Noise(length).
        track.blocks = std::make_unique<Noise>(length);
        return track;
    }

    void record(const std::shared_ptr<Drive>& drive, std::vector<NewTrack> tracks) {
        Recording recording;
        recording.title = u"Noise";
        recording.tracks = std::move(tracks);
        drive->write(recording, {}, progress);
    }

    static void expectSame(DiscReader& a, DiscReader& b) {
        const Disc disc = a.disc();
        const Disc copy = b.disc();
        // Leaves this function if it fails, so that the loop cannot run past the shorter list.
        ASSERT_EQ(disc.tracks.size(), copy.tracks.size());
        for (std::size_t i = 0; i < disc.tracks.size(); ++i) {
            const Track& track = disc.tracks[i];
            EXPECT_EQ(track, copy.tracks[i]) << i;
            // The pause lies before `start` and may hold sound, so it is compared too.
            std::vector<std::byte> blocks((track.pregap + track.length) * blockSize(track.audio));
            std::vector<std::byte> copied(blocks.size());
            a.read(track, track.start - track.pregap, blocks);
            b.read(track, track.start - track.pregap, copied);
            EXPECT_TRUE(blocks == copied) << i;
        }
    }

    TemporaryFolder folder;
    Progress progress;
};

/// A disc with everything: data, music that begins in its pause, and data in a session of its own.
TEST_F(Copies, KeepEveryBlockOfAMixedDisc) {
    const auto original = newDrive("original");
    std::vector<NewTrack> tracks;
    tracks.push_back(noise(false, 0, 700));
    tracks.push_back(noise(true, 150, 1200));
    tracks.push_back(noise(true, 10, 333));
    tracks.push_back(noise(false, 0, 400, 2));
    record(original, std::move(tracks));
    const Disc disc = original->disc();
    ASSERT_EQ(disc.sessions(), 2);

    for (const auto& [type, name] :
         {std::pair(ImageType::gi, "image.gi"), std::pair(ImageType::cue, "image.cue")}) {
        SCOPED_TRACE(name);
        saveDisc(original, folder.host() / name, type, progress);
        const auto image = std::make_shared<ImageFile>(folder.host() / name);
        EXPECT_EQ(image->type(), type);
        expectSame(*original, *image);

        const auto copy = newDrive(std::string("copy of ") + name);
        // Made from the image and not from the original, so that a loss in either step shows.
        Recorder(copy).record(copyOf(image), {}, progress);
        expectSame(*original, *copy);
    }
    // This type has no place for sound, and the refusal must leave no file behind.
    EXPECT_THROW(saveDisc(original, folder.host() / "image.iso", ImageType::iso, progress),
                 Failure);
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "image.iso"));
}

/// Another sheet for as much sound may have come under the name of a disc that was recorded here.
TEST_F(Copies, HaveTheTracksOfTheSheetThatIsThereToday) {
    using Path = std::filesystem::path;
    const auto corrected = [&](const Path& sheet) {
        std::string text = readText(sheet).value();
        // The times are minutes, seconds and frames, 75 to a second: 300 blocks become 450. If a
        // text is not found, replace() throws, so a change cannot be missed unnoticed.
        for (const auto& [was, is] : {std::pair("00:04:00", "00:06:00"), {"Dusk", "Night"}})
            text.replace(text.find(was), std::strlen(was), is);
        return text;
    };
    const std::pair<const char*, std::function<void(const Path&)>> ways[] = {
        {"corrected in an editor",
         [&](const Path& sheet) {
             folder.write(relative(sheet, folder.host()), corrected(sheet));
         }},
        {"an older one put back",
         [&](const Path& sheet) {
             // The time has to be read before the old sheet is replaced. The new one then seems a
             // day older, so a search for later times only would overlook it.
             const auto time = last_write_time(sheet) - std::chrono::hours(24);
             rename(folder.write("older", corrected(sheet)), sheet);
             last_write_time(sheet, time);
         }},
        {"that of another image renamed",
         [&](const Path& sheet) {
             std::string text = corrected(sheet);
             // Nine is the length of the name that is replaced. The sound is copied under the new
             // name, so that the sheet still leads to as much of it.
             text.replace(text.find("Noise.bin"), 9, "Other.bin");
             copy_file(Path(sheet).replace_extension(".bin"), sheet.parent_path() / "Other.bin");
             rename(folder.write("other", text), sheet);
         }},
    };
    for (const auto& [what, change] : ways) {
        SCOPED_TRACE(what);
        const auto original = newDrive(what);
        std::vector<NewTrack> tracks;
        for (const char16_t* title : {u"Größe", u"Dusk"}) {
            tracks.push_back(noise(true, 0, 300));
            tracks.back().track.text.title = title;
            tracks.back().track.japanese.title = u"日";
        }
        record(original, std::move(tracks));
        // The drive has recorded the disc itself, so what it may remember of the tracks is now out
        // of date.
        change(original->imagePath());

        const Recording copy = copyOf(original);
        ASSERT_EQ(copy.tracks.size(), 2u);
        // The second track now begins at block 450 of 600, which leaves it 150.
        EXPECT_EQ(copy.tracks[0].track.length, 450u);
        EXPECT_EQ(copy.tracks[0].track.text.title, u"Größe");
        EXPECT_EQ(copy.tracks[1].track.length, 150u);
        EXPECT_EQ(copy.tracks[1].track.text.title, u"Night");
    }
}

TEST_F(Copies, KeepWhatTheSheetOfAnImageCannotSpell) {
    // A sheet has fewer letters beside a file whose name needs them.
    for (const char16_t* const name : {u"Noise", u"Łódź"}) {
        Recording recording;
        recording.title = name;
        recording.text = {u"Größe \"7\"", u"宇多田ヒカル", u"Дорога"};
        recording.japanese.performer = recording.text.performer;
        for (const char16_t* const title : {u"Bjørk – 25°", u"我们 live", u"Who?", u""}) {
            recording.tracks.push_back(noise(true, 0, 300));
            recording.tracks.back().track.text.title = title;
        }
        const auto original = newDrive(toUtf8(name));
        original->write(recording, {}, progress);
        Disc expected = original->disc();
        // Cleared, so that the texts expected of the tracks have gone through the packs of
        // CD-Text. The sheet has to keep as much as those do.
        for (Track& track : expected.tracks) track.text = {};
        readTextPacks(writeTextPacks(original->disc()), expected);

        // Opened by its path, without the drive, so that only what the files say counts.
        const Disc image = ImageFile(original->imagePath()).disc();
        EXPECT_EQ(image.text, expected.text);
        EXPECT_EQ(image.japanese, expected.japanese);
        for (std::size_t i = 0; i < image.tracks.size(); ++i)
            EXPECT_EQ(image.tracks[i].text, expected.tracks[i].text);
    }
}

TEST_F(Copies, MayLackOnlyTheRunOutOfACd) {
    // The volume ends with block 39, and the last block of the source fails. Of 42 blocks that is
    // block 41, behind the volume, which a CD may lack. Of 40 it is block 39, which belongs to the
    // volume and must not be lost in silence.
    for (const auto& [what, medium, mode2, blocks, expected] : {
             std::tuple("run-out", Medium::cdR, false, 42, Result::done),
             {"run-out of mode 2", Medium::cdR, true, 42, Result::done},
             {"the end of a file", Medium::cdR, false, 40, Result::readFailed},
             {"a DVD has none", Medium::dvdPlusR, false, 42, Result::readFailed},
         }) {
        const auto source = std::make_shared<UnreadableEnd>();
        source->medium = medium;
        source->mode2 = mode2;
        source->blocks = blocks;
        // Mode 2 is copied raw and the others as one track of data, so both ways of reading are
        // tried.
        const Recording copy = copyOf(source);
        const NewTrack& track = copy.tracks.at(0);
        std::vector<std::byte> all(track.total() * track.bytesPerBlock());
        EXPECT_EQ(resultOf([&] { track.blocks->read(all); }), expected) << what;
    }
}

/// Its file system would point at the wrong blocks, and verifying could not tell.
TEST_F(Copies, NeverMoveTheDataOfALaterSession) {
    for (const auto& [what, sound, flags, expected] : {
             std::tuple("as it was", 400u, kDiscAtOnce, Result::done),
             {"behind a run-out", 400u, kTrackAtOnce, Result::notPossible},
             {"behind a padded track", 100u, kDiscAtOnce, Result::notPossible},
         }) {
        Recording recording;
        recording.tracks.push_back(noise(true, 0, sound));
        recording.tracks.push_back(noise(false, 0, 400, 2));
        // The place that the data was made for: block 11,800 behind 400 blocks of sound.
        // adaptToCd() has to refuse where something in front would grow and push the session back.
        recording.tracks.back().track.start = sound + 11'400;
        const Disc blank = newDrive(what)->disc();
        WriteOptions options{.flags = flags};
        EXPECT_EQ(resultOf([&] { adaptToCd(recording, options, blank, true); }), expected) << what;
    }
}

TEST_F(Copies, PlayThroughATrackThatIsTooShortForARealUnit) {
    Recording recording;
    recording.tracks.push_back(noise(true, 0, 100));
    recording.tracks.push_back(noise(true, 0, 1000));
    // The first track lacks 200 blocks and takes them from the second. The index at 150 lies in
    // the part given away and is dropped; that at 600 becomes 600 - 200 = 400.
    recording.tracks.back().form.indexes = {150, 600};
    WriteOptions options;
    adaptToCd(recording, options, newDrive("blank")->disc(), true);
    EXPECT_EQ(recording.tracks[0].track.length, 300u);
    EXPECT_EQ(recording.tracks[1].track.length, 800u);
    EXPECT_THAT(recording.tracks[1].form.indexes, testing::ElementsAre(400));
    const auto read = [](BlockSource& source, std::vector<std::byte>& sound, std::size_t blocks) {
        const std::size_t before = sound.size();
        sound.resize(before + blocks * kAudioBlock);
        // The span is made after resize(), which may move the bytes.
        source.read(std::span(sound).subspan(before));
    };
    // The same noise made again, 100 and then 1000 blocks: moving the border must neither lose nor
    // add sound.
    std::vector<std::byte> expected;
    for (const unsigned length : {100u, 1000u}) {
        Noise original(length);
        read(original, expected, length);
    }
    std::vector<std::byte> sound;
    // Read in the order of the tracks, since Noise cannot go back: the first ends with what was
    // the beginning of the second.
    for (const NewTrack& each : recording.tracks) read(*each.blocks, sound, each.total());
    EXPECT_TRUE(sound == expected);
}

TEST_F(Copies, LeaveNoSoundWithoutItsSheet) {
    const auto original = newDrive("original");
    std::vector<NewTrack> tracks;
    tracks.push_back(noise(true, 0, 300));
    record(original, std::move(tracks));
    // Puts a folder where the sheet should go, so that writing it fails. The sound must then be
    // removed as well.
    folder.write("images/music.cue/in the way");
    EXPECT_THROW(saveDisc(original, folder.host() / "images/music.cue", ImageType::cue, progress),
                 Failure);
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "images/music.bin"));
}

TEST_F(Copies, OfDamagedImagesAreRefused) {
    const auto original = newDrive("original");
    std::vector<NewTrack> tracks;
    tracks.push_back(noise(true, 0, 300));
    record(original, std::move(tracks));
    // The last name is the file that holds the sound, which for a sheet is a separate one.
    for (const auto& [type, name, data] : {std::tuple(ImageType::gi, "image.gi", "image.gi"),
                                           std::tuple(ImageType::cue, "image.cue", "image.bin")}) {
        saveDisc(original, folder.host() / name, type, progress);
        // The image is good before it is cut, so the refusal below comes from the cut.
        ASSERT_NO_THROW(ImageFile(folder.host() / name));
        std::filesystem::resize_file(folder.host() / data,
                                     std::filesystem::file_size(folder.host() / data) / 2);
        EXPECT_THROW(ImageFile(folder.host() / name), Failure);
    }
    for (const char* text : {"", "no image", "FILE \"missing.bin\" BINARY\nTRACK 01 AUDIO\n",
                             "gi disc image\nmedium 5\ntrack\nlength 99999999\n",
                             // A track of no length, and room for all the others.
                             "gi disc image\nmedium 5\ntrack\naudio 1\n"}) {
        folder.write("text", text);
        // Ends the file where the blocks would begin, so that it is refused for its tracks and not
        // for a header cut short.
        if (std::string_view(text).starts_with(kGiMagic))
            std::filesystem::resize_file(folder.host() / "text", kGiBlocksAt);
        EXPECT_THROW(ImageFile(folder.host() / "text"), Failure) << text;
    }
}

TEST_F(Copies, AreFoundOutWhenTheDiscIsNotWhatWasSent) {
    const auto drive = newDrive("drive", Medium::dvdPlusRw);
    Recorder recorder(drive);
    Recording recording;
    recording.title = u"Noise";
    recording.tracks.push_back(noise(false, 0, 3000));
    recorder.record(std::move(recording), {}, progress);
    // Without a change the disc must pass, or the failure below would prove nothing.
    EXPECT_NO_THROW(recorder.verify(progress));

    std::fstream image(folder.host() / "drive/Noise.iso",
                       std::ios::in | std::ios::out | std::ios::binary);
    // The first byte of block 2999, the last of 3000, so verify() has to read to the very end to
    // find it.
    image.seekp(2999 * 2048).put('x');
    // Brings the byte into the file before verify() reads it.
    image.close();
    EXPECT_THROW(recorder.verify(progress), Failure);
}

}  // namespace
}  // namespace tovan::recorder
