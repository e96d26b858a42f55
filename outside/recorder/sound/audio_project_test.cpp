#include "outside/recorder/sound/audio_project.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "codec/audio.h"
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

TEST(AudioProjects, HaveNoSeamsWhereARecordingOfAnotherRateWasCut) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    const auto run = [&](const std::string& command) {
        outputOf("cd " + folder.host().native() + " && " + command);
    };
    const auto record = [&](const std::vector<std::string>& songs) {
        AudioProject project;
        project.begin({});
        for (const auto& song : songs)
            project.add({.path = folder.path(fromUtf8(song)), .pregap = 0});
        Recording recording = project.recording();
        std::vector<StereoSample> sound;
        for (NewTrack& each : recording.tracks) {
            const std::size_t before = sound.size();
            sound.resize(before + std::size_t{each.total()} * kSamplesPerCdFrame);
            each.blocks->read(std::as_writable_bytes(std::span(sound).subspan(before)));
        }
        return sound;
    };
    for (const int rate : {32'000, 48'000, 96'000}) {
        SCOPED_TRACE(rate);
        run("ffmpeg -y -f lavfi -i 'aevalsrc=0.5*sin(3000*t)|0.5*sin(9000*t):d=15:s=" +
            std::to_string(rate) + "' -sample_fmt s32 whole.flac");
        for (int part = 0; part < 3; ++part) {
            const int length = 5 * rate + 101;
            run("ffmpeg -y -i whole.flac -af atrim=start_sample=" + std::to_string(part * length) +
                ":end_sample=" + std::to_string((part + 1) * length) + ' ' + std::to_string(part) +
                ".flac");
        }
        const auto whole = record({"whole.flac"});
        const auto parts = record({"0.flac", "1.flac", "2.flac"});
        // Behind the end, the last block is silent.
        EXPECT_TRUE(std::ranges::equal(
            std::span(whole).first(14 * kSamplesPerSecond),
            std::span(parts).first(14 * kSamplesPerSecond), [](StereoSample a, StereoSample b) {
                return std::abs(a.left - b.left) < 2 && std::abs(a.right - b.right) < 2;
            }));
    }
    // Songs that only stand side by side are recorded all the same.
    run("ffmpeg -i 0.flac -t 0.1 -ar 48000 short.wav -ar 48000 -ac 1 mono.wav -ar 48000 a.mp3 "
        "-ar 48000 a.ogg -ar 48000 a.m4a -ar 48000 a.opus -ar 48000 -c:a adpcm_ms coded.wav");
    const std::vector<std::string> songs = {"mono.wav", "short.wav", "a.mp3",     "a.ogg",
                                            "a.m4a",    "a.opus",    "coded.wav", "mono.wav"};
    EXPECT_GT(record(songs).size(), songs.size() * 4 * kSamplesPerSecond);
}

}  // namespace
}  // namespace tovan::recorder
