/*
 * Builds discs from real files that ffmpeg makes in a temporary folder, reads the tracks' blocks
 * as a recorder would, and compares samples, lengths and failures. Some tests change a file or
 * take its disk away between opening and reading, or write to it from a second thread while it is
 * opened. The others put songs side by side and look for seams, shifts and lost samples.
 */
#include "outside/recorder/sound/audio_project.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "codec/audio.h"
#include "codec/testing/installed_codecs.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/sound/audio_file.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/testing/second_disk.h"

namespace tovan::recorder {
namespace {

using namespace std::string_literals;

// Three ways to save a song anew are tried on an opened recording: another file takes the name,
// only tags change, or the sound changes. The first two must give the old sound, the last must
// fail.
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
        const std::u16string path = folder.path(fromUtf8(song));
        AudioReader reader = openSound(AudioCodecs(), path);
        Progress progress;
        // The sum is taken from the song as it is before `saveAnew` runs, so it always stands for
        // the old sound.
        project.add(
            {.path = path, .soundSum = findPeaks(reader, path, progress).soundSum, .pregap = 0});
        Recording recording = project.recording(Progress());
        saveAnew(folder.host() / song);
        std::string sound;
        // Each track overwrites the buffer, so what remains is the second. The first is read all
        // the same, as the blocks are meant to be read in order.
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
        // After the rename, the name belongs to the 660 Hz tone, so the old song has to be made
        // again.
        tone(song, 440);
        std::string tagged = folder.read(song);
        if (song.ends_with("mp3")) {
            // The suffix keeps the zero bytes, which would otherwise end the string. An ID3v2 size
            // has seven bits to a byte, so 0x10 and 0 mean 16 * 128 = 2048, the length of the
            // padding behind the header.
            tagged.insert(0, "ID3\4\0\0\0\0\x10\0"s + std::string(2048, '\0'));
        } else {
            // Copying the stream keeps the samples as they are, and only the comment is new. It
            // goes to a second file because ffmpeg can't write to the one it reads.
            outputOf("ffmpeg -i " + (folder.host() / song).native() +
                     " -c copy -metadata comment=" + std::string(2000, 'c') + ' ' +
                     (folder.host() / "tagged.wav").native());
            tagged = folder.read("tagged.wav");
        }
        EXPECT_TRUE(record(song, [&](const auto&) { folder.write(song, tagged); }) == old)
            << "tags may be written";

        // The rename took the earlier file of this name away. Another pitch makes sure that the
        // sound differs.
        tone("new-" + song, 880);
        const std::string anew = folder.read("new-" + song);
        try {
            record(song, [&](const auto&) { folder.write(song, anew); });
            ADD_FAILURE() << "a mixture is no success";
        } catch (const Failure& failure) {
            EXPECT_EQ(failure.result, Result::imageChanged);
            EXPECT_TRUE(failure.reading);
            // The song is the second track, and the number is added where its decoding fails.
            EXPECT_EQ(failure.track, 2u);
        }
    }
}

TEST(AudioProjects, BlameTheDiskThatWasUnpluggedForItsSongsAlone) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    const SecondDisk stick(folder.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    AudioProject project;
    project.begin({});
    // One song lies on each disk, so only the second track may suffer.
    for (const std::string song : {"own.wav", "Stick/a.wav"}) {
        outputOf("ffmpeg -f lavfi -i sine=sample_rate=44100:duration=10 -ac 2 " +
                 (folder.host() / song).native());
        project.add({.path = fromHostPath((folder.host() / song).native())});
    }
    Recording recording = project.recording(Progress());
    // The songs are open by now. Of some 1,764,000 bytes for ten seconds, 20,000 remain, about a
    // ninth of a second.
    stick.unplug();
    // What is open could still be read else.
    std::filesystem::resize_file(stick.content() / "a.wav", 20'000);
    const auto read = [](NewTrack& track) {
        std::vector<std::byte> sound(std::size_t{track.total()} * kAudioBlock);
        track.blocks->read(sound);
    };
    EXPECT_NO_THROW(read(recording.tracks[0]));
    try {
        read(recording.tracks[1]);
        ADD_FAILURE() << "it was read";
    } catch (const Failure& failure) {
        EXPECT_EQ(failure.result, Result::diskGone);
        EXPECT_EQ(failure.track, 2u);
    }
}

// An editor that writes a file anew leaves it incomplete for a while. Given the version from
// before, the recording must come out with the whole song; without it, the change must be noticed
// when the track is read.
TEST(AudioProjects, HaveASongWholeWhoseTagsAreWrittenWhileItIsOpened) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    // Nothing in it tells its length, and each frame has 384 bytes.
    const std::filesystem::path file = folder.host() / "song.mp3";
    outputOf(
        "ffmpeg -f lavfi -i sine=sample_rate=48000:duration=20 -ac 2 -b:a 128k -write_xing 0"
        " -id3v2_version 0 " +
        file.native());
    const std::u16string path = folder.path(u"song.mp3");
    const std::string song = folder.read("song.mp3");
    // Half of the song, rounded down to whole frames of 384 bytes. Of 320,000 bytes, 416 * 384 =
    // 159,744 are there at first, so the cut falls between two frames and the half looks like a
    // complete file.
    const std::size_t written = song.size() / 768 * 384;
    // At 128 kbit/s this is one second of sound. The ten or so that are missing follow in steps of
    // 50 ms, thus in about half a second.
    constexpr std::size_t kWrittenAtOnce = 16'000;
    const FileVersion version = HostFile::open(file).version();
    AudioReader reader = openSound(AudioCodecs(), path);
    Progress progress;
    const std::uint64_t sum = findPeaks(reader, path, progress).soundSum;

    const auto lengthOf = [&](std::optional<FileVersion> checked, const Progress& job) {
        folder.write("song.mp3", song.substr(0, written));
        // Joins when the function is left, also by an exception, so the next call doesn't rewrite
        // the file while a thread still appends to it.
        std::jthread editor;
        const auto goOn = [&] {
            std::ofstream end(file, std::ios::app | std::ios::binary);
            for (std::size_t at = written; at < song.size(); at += kWrittenAtOnce) {
                // Sleeps before the first write too, so that the opening finds only half of the
                // song.
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                end << std::string_view(song).substr(at, kWrittenAtOnce) << std::flush;
            }
        };
        if (checked) editor = std::jthread(goOn);
        AudioProject project;
        project.begin({});
        project.add({.path = path, .version = checked, .soundSum = sum});
        Recording recording = project.recording(job);
        // Nobody knows that half of it is missing until it goes on.
        if (!checked) editor = std::jthread(goOn);
        NewTrack& track = recording.tracks.front();
        // Long enough for the editor to finish, so the read below meets the file in its final
        // state.
        std::this_thread::sleep_for(std::chrono::seconds(1));
        std::vector<std::byte> sound(std::size_t{track.total()} * kAudioBlock);
        track.blocks->read(sound);
        return track.track.length;
    };
    // At 75 frames a second, the whole song has 1500, and the half that is there at first has
    // about 750.
    EXPECT_GE(lengthOf(version, Progress()), 20u * 75);
    const auto resultOf = [&](std::optional<FileVersion> checked, const Progress& job) {
        try {
            lengthOf(checked, job);
        } catch (const Failure& failure) {
            return failure.result;
        }
        return Result::done;
    };
    EXPECT_EQ(resultOf(std::nullopt, Progress()), Result::imageChanged)
        << "the disc has room for half a song";
    // Cancelled before the file is even opened: the job must end as cancelled and not go on until
    // the song is whole.
    progress.cancel();
    EXPECT_EQ(resultOf(version, progress), Result::cancelled);
}

/// The sound of a disc on which these songs are parts of one recording.
std::vector<StereoSample> record(const TemporaryFolder& folder,
                                 const std::vector<std::string>& songs) {
    // No pauses, and each song goes on from the one before. The first has none before it, so there
    // the flag has no effect.
    AudioProject project;
    project.begin({});
    for (const auto& song : songs)
        project.add({.path = folder.path(fromUtf8(song)), .pregap = 0, .goesOn = true});
    Recording recording = project.recording(Progress());
    std::vector<StereoSample> sound;
    for (NewTrack& each : recording.tracks) {
        const std::size_t before = sound.size();
        // The blocks give whole CD frames, so the room is counted in frames and not by the length
        // of the song.
        sound.resize(before + std::size_t{each.total()} * kSamplesPerCdFrame);
        each.blocks->read(std::as_writable_bytes(std::span(sound).subspan(before)));
    }
    return sound;
}

// One recording is put on a disc whole and in three parts, and both must sound the same although
// the rate has to be converted.
TEST(AudioProjects, HaveNoSeamsWhereARecordingOfAnotherRateWasCut) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    const auto run = [&](const std::string& command) {
        outputOf("cd " + folder.host().native() + " && " + command);
    };
    for (const int rate : {32'000, 48'000, 96'000}) {
        SCOPED_TRACE(rate);
        run("ffmpeg -y -f lavfi -i 'aevalsrc=0.5*sin(3000*t)|0.5*sin(9000*t):d=15:s=" +
            std::to_string(rate) + "' -sample_fmt s32 whole.flac");
        for (int part = 0; part < 3; ++part) {
            // The odd 101 samples keep the cuts off the grid of the disc. At 48,000 Hz a part has
            // 220,592.79 samples of 44,100 Hz, so the next one begins between two. The third part
            // is shorter, as it ends with the file.
            const int length = 5 * rate + 101;
            run("ffmpeg -y -i whole.flac -af atrim=start_sample=" + std::to_string(part * length) +
                ":end_sample=" + std::to_string((part + 1) * length) + ' ' + std::to_string(part) +
                ".flac");
        }
        const auto whole = record(folder, {"whole.flac"});
        const auto parts = record(folder, {"0.flac", "1.flac", "2.flac"});
        // Behind the end, the last block is silent.
        EXPECT_TRUE(std::ranges::equal(
            std::span(whole).first(14 * kSamplesPerSecond),
            std::span(parts).first(14 * kSamplesPerSecond), [](StereoSample a, StereoSample b) {
                // Allows a difference of one step, as from rounding.
                return std::abs(a.left - b.left) < 2 && std::abs(a.right - b.right) < 2;
            }));
    }
}

TEST(AudioProjects, HaveEachSongWholeWhoeverLiesBesideIt) {
    const InstalledCodecs codecs;
    const TemporaryFolder folder;
    const auto run = [&](const std::string& command) {
        outputOf("cd " + folder.host().native() + " && " + command);
    };
    // The tones rise steadily, so a shift in time shows as a difference. At 5.03 seconds a song
    // has 377.25 CD frames and ends within a block, which the next song has to fill up. The short
    // one has only 7.5 frames.
    run("ffmpeg -f lavfi -i 'aevalsrc=0.25*sin(200*t+20*t*t)|0.2*sin(300*t+15*t*t):d=5.03:s=48000'"
        " a.wma a.flac a.mp3 a.ogg a.m4a a.opus -c:a adpcm_ms coded.wav -ac 1 mono.wav -ac 6 a.ac3"
        " -ar 44100 cd.flac -t 0.1 short.wav");
    std::string sound = folder.read("a.m4a");
    // The damage ends four bytes before the name, which spares the size of that box. As many bytes
    // go in as come out, so all offsets in the file still hold.
    folder.write("broken.m4a", sound.replace(sound.rfind("moov") - 104, 100, 100, '\xff'));

    // Formats, rates and channel counts alternate, some songs follow themselves, and broken and
    // very short ones lie between whole ones.
    const std::vector<std::string> songs = {
        "short.wav",  "a.wma", "a.flac", "broken.m4a", "a.flac",   "a.m4a",  "a.m4a",
        "a.ogg",      "a.mp3", "a.mp3",  "coded.wav",  "mono.wav", "a.opus", "broken.m4a",
        "broken.m4a", "a.ac3", "a.wma",  "a.wma",      "cd.flac",  "a.flac", "short.wav"};
    const std::vector<StereoSample> disc = record(folder, songs);
    const auto isLike = [](StereoSample a, StereoSample b) {
        // Where the sampling rates don't meet between two songs, the next is shifted by a part of a
        // sample.
        return std::abs(a.left - b.left) < 600 && std::abs(a.right - b.right) < 600;
    };
    std::size_t begin = 0;
    for (const std::string& song : songs) {
        SCOPED_TRACE(song + " at " + std::to_string(begin));
        // Each song is also decoded on its own, as the measure for its part of the disc.
        std::vector<StereoSample> alone(
            AudioReader(AudioCodecs(), folder.path(fromUtf8(song))).properties().samples);
        ASSERT_TRUE(AudioReader(AudioCodecs(), folder.path(fromUtf8(song))).read(alone));
        // A converter takes what lies around a sudden end into account.
        std::size_t unlike = 0;
        for (std::size_t i = 0; i < alone.size(); ++i) unlike += !isLike(alone[i], disc[begin + i]);
        EXPECT_LT(unlike, 10u);
        // Songs lie end to end, so one that was too long or too short would also shift those
        // behind it and make them unlike.
        begin += alone.size();
    }
}

}  // namespace
}  // namespace tovan::recorder
