#include "outside/recorder/sound/audio_project.h"

#include <gtest/gtest.h>

#include <chrono>

#include "codec/testing/installed_codecs.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

TEST(AudioProjects, TakeOneVersionOfASongThatIsSavedAnewMeanwhile) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    const auto tone = [&](const std::string& name, int pitch) {
        const std::filesystem::path file = folder.host() / name;
        outputOf("ffmpeg -y -f lavfi -i sine=frequency=" + std::to_string(pitch) +
                 ":sample_rate=44100:duration=10 -ac 2 " + file.native());
        // Within the same tick of the clock a new version would look like the old one.
        std::filesystem::last_write_time(
            file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    };
    // The sound of the second track, whose song is saved anew once the recording has opened it.
    const auto record = [&](const std::string& song, const auto& saveAnew) {
        AudioProject project;
        project.begin({});
        project.add({.path = folder.path(u"first.wav")});
        project.add({.path = folder.path(fromUtf8(song)), .pregap = 0});
        Recording recording = project.recording();
        saveAnew(folder.host() / song);
        std::string sound;
        for (NewTrack& each : recording.tracks) {
            sound.resize(each.total() * each.bytesPerBlock());
            each.blocks->read(std::as_writable_bytes(std::span(sound)));
        }
        return sound;
    };
    tone("first.wav", 440);
    for (const std::string song : {"song.wav", "song.mp3"}) {
        SCOPED_TRACE(song);
        tone(song, 440);
        tone("new-" + song, 660);
        const std::string old = record(song, [](const auto&) {});
        EXPECT_TRUE(record(song,
                           [&](const auto& file) {
                               std::filesystem::rename(folder.host() / ("new-" + song), file);
                           }) == old)
            << "the old file stays whole when another takes its name";

        tone("new-" + song, 880);
        const std::string anew = folder.read("new-" + song);
        try {
            record(song, [&](const auto&) { folder.write(song, anew); });
            ADD_FAILURE() << "a mixture is no success";
        } catch (const Failure& failure) {
            EXPECT_EQ(failure.result, Result::imageChanged);
            EXPECT_TRUE(failure.reading);
            EXPECT_EQ(failure.track, 2u);
        }
    }
}

}  // namespace
}  // namespace tovan::recorder
