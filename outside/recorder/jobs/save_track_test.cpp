/*
 * Saves tracks of simulated CDs to sound files with the installed codecs. One test stops the job
 * after its last block and looks at what lies in the folder; the other compares the loudness of a
 * saved track with that of the same track as a player reads it.
 */
#include "outside/recorder/jobs/save_track.h"

#include <gmock/gmock.h>

#include "codec/testing/installed_codecs.h"
#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

/// Its user changes their mind once the whole track is read.
struct DriveOfAHesitant : SimulatedDrive {
    using SimulatedDrive::SimulatedDrive;
    // saveTrack() calls this after the last block and before the encoder finishes, which makes it
    // the latest point at which the reading side can bring in a stop.
    void refuseChanged() override {
        if (stops) progress->cancel();
    }

    const std::shared_ptr<Progress> progress = std::make_shared<Progress>();
    bool stops = true;
};

TEST(SavedTrack, ReplacesNothingOnceItsJobIsStopped) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    folder.write("cd.bin", std::string(std::size_t{300} * kAudioBlock, '\x11'));
    const std::string cd =
        folder.write("cd.cue", "FILE cd.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    folder.write("music/old.mp3", "old");
    // The stopped round comes first, since the other one replaces old.mp3 and would leave nothing
    // to protect.
    for (const bool stops : {true, false}) {
        SCOPED_TRACE(stops);
        for (const char16_t* name : {u"music\\old.mp3", u"music\\new.mp3"}) {
            const auto drive = std::make_shared<DriveOfAHesitant>(
                folder.host() / "discs", folder.host() / "notes", SimulatedUnit());
            drive->insertImage(cd);
            drive->stops = stops;
            Result result = Result::done;
            try {
                saveTrack(drive, 1, {}, {folder.path(name), true, {}, {}}, *drive->progress);
            } catch (const Failure& failure) {
                result = failure.result;
            }
            EXPECT_EQ(result, stops ? Result::cancelled : Result::done);
        }
        // True on both sides or on neither: the old text survives exactly when the job was
        // stopped.
        EXPECT_EQ(folder.read("music/old.mp3") == "old", stops);
        // Stopped jobs leave old.mp3 alone, with no half-written file beside it; finished ones add
        // new.mp3.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.host() / "music"), {}),
                  stops ? 1 : 2);
    }
}

TEST(SavedTrack, IsAsLoudAsItsRecordingNeedsAndAPlayerDoesNotWaitForThat) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    std::string sheet;
    for (const int number : {1, 2}) {
        const std::string song = std::to_string(number) + ".wav";
        // The songs have peaks of 1 and 2 on the left and silence on the right. Float samples are
        // needed to keep the 2, which is beyond full scale.
        outputOf("ffmpeg -f lavfi -i 'aevalsrc=" + std::to_string(number) +
                 "*sin(3000*t)|0:d=5:s=44100' -c:a pcm_f32le " + (folder.host() / song).native());
        sheet += "FILE " + song + " WAVE\nTRACK 0" + std::to_string(number) +
                 " AUDIO\nINDEX 01 00:00:00\n";
    }
    const auto drive = std::make_shared<SimulatedDrive>(folder.host() / "discs",
                                                        folder.host() / "notes", SimulatedUnit());
    drive->insertImage(folder.write("cd.cue", sheet));
    const auto loudest = [](const std::vector<StereoSample>& sound) {
        return std::ranges::max(sound, {}, &StereoSample::left).left;
    };
    // 100 frames of 588 samples are 1.3 seconds, enough for hundreds of peaks of this tone.
    std::vector<StereoSample> sound(std::size_t{100} * kSamplesPerCdFrame);

    OpenDisc player(drive);
    player.read(player.disc().tracks[0], 0, std::as_writable_bytes(std::span(sound)));
    EXPECT_GT(loudest(sound), 32'000) << "as a player has the file";

    Progress progress;
    saveTrack(drive, 1, {}, {folder.path(u"saved.wav"), true, {ENCODER_WAV}, {}}, progress);
    ASSERT_TRUE(AudioReader(AudioCodecs(), folder.path(u"saved.wav")).read(sound));
    // Both songs are scaled by the loudest of the recording, so that its 2 fits: the first gets
    // 32,768 / 2 = 16,384. The player above got it at full level, as it does not wait for the
    // second to be measured.
    EXPECT_NEAR(loudest(sound), 16'384, 50) << "the next song is twice as loud";
}

}  // namespace
}  // namespace tovan::recorder
