#include "outside/recorder/jobs/copy.h"

#include <gmock/gmock.h>

#include <random>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/images/image_file.h"
#include "outside/recorder/jobs/recorder.h"
#include "outside/recorder/jobs/save.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

class Noise : public BlockSource {
  public:
    explicit Noise(unsigned seed) : random_(seed) {}
    void read(std::span<std::byte> into) override {
        for (std::byte& each : into) each = static_cast<std::byte>(random_());
    }

  private:
    std::minstd_rand random_;
};

class Copies : public testing::Test {
  protected:
    std::shared_ptr<SimulatedDrive> newDrive(const std::string& name, Medium medium = Medium::cdR) {
        auto drive = std::make_shared<SimulatedDrive>(
            folder.host() / name, folder.host() / name / ".discs", SimulatedUnit());
        drive->insertBlank(medium, 1, 0);
        return drive;
    }

    static NewTrack noise(bool audio, std::uint32_t pregap, std::uint32_t length, int session = 1) {
        NewTrack track;
        track.track = {.session = session, .audio = audio, .length = length, .pregap = pregap};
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
        ASSERT_EQ(disc.tracks.size(), copy.tracks.size());
        for (std::size_t i = 0; i < disc.tracks.size(); ++i) {
            const Track& track = disc.tracks[i];
            EXPECT_EQ(track, copy.tracks[i]) << i;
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
        Recorder(copy).record(copyOf(image), {}, progress);
        expectSame(*original, *copy);
    }
    EXPECT_THROW(saveDisc(original, folder.host() / "image.iso", ImageType::iso, progress),
                 Failure);
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "image.iso"));
}

TEST_F(Copies, LeaveNoSoundWithoutItsSheet) {
    const auto original = newDrive("original");
    std::vector<NewTrack> tracks;
    tracks.push_back(noise(true, 0, 300));
    record(original, std::move(tracks));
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
    for (const auto& [type, name, data] : {std::tuple(ImageType::gi, "image.gi", "image.gi"),
                                           std::tuple(ImageType::cue, "image.cue", "image.bin")}) {
        saveDisc(original, folder.host() / name, type, progress);
        ASSERT_NO_THROW(ImageFile(folder.host() / name));
        std::filesystem::resize_file(folder.host() / data,
                                     std::filesystem::file_size(folder.host() / data) / 2);
        EXPECT_THROW(ImageFile(folder.host() / name), Failure);
    }
    for (const char* text : {"", "no image", "FILE \"missing.bin\" BINARY\nTRACK 01 AUDIO\n",
                             "gi disc image\nmedium 5\ntrack\nlength 99999999\n"}) {
        folder.write("text", text);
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
    EXPECT_NO_THROW(recorder.verify(progress));

    std::fstream image(folder.host() / "drive/Noise.iso",
                       std::ios::in | std::ios::out | std::ios::binary);
    image.seekp(2999 * 2048).put('x');
    image.close();
    EXPECT_THROW(recorder.verify(progress), Failure);
}

}  // namespace
}  // namespace tovan::recorder
