#include "bench/comparison.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::bench {
namespace {

using namespace brantor;
using namespace std::chrono_literals;

/// From the drop until the task is at rest again.
void dropSongs(benchmark::State& state, const GUID& task, int count, bool asFolder = false) {
    MusicScene scene(task);
    std::vector<std::filesystem::path> originals;
    for (const char* name : {"a.flac", "a.mp3", "a.m4a"}) {
        originals.push_back(toHostPath(makeSong(scene.music, name, 180, "Title", "Artist")));
    }
    std::vector<std::u16string> songs;
    for (int number = 0; number < count; ++number) {
        const std::filesystem::path& original = originals[number % originals.size()];
        auto song = scene.music.host() / std::to_string(number);
        std::filesystem::create_hard_link(original, song.replace_extension(original.extension()));
        songs.push_back(fromHostPath(song.native()));
    }
    if (asFolder) songs = {fromHostPath(scene.music.host().native())};
    for (auto _ : state) {
        scene.drop(songs);
        state.PauseTiming();
        if (scene.list().itemCount() != std::ssize(songs))
            state.SkipWithError("not all songs are listed");
        scene.launcher.tasks().sendCommand(CT_New);
        state.ResumeTiming();
    }
}

void fillAudioCd(benchmark::State& state) {
    dropSongs(state, kAudioCDTaskClass, 99);
}

void fillJukebox(benchmark::State& state) {
    dropSongs(state, kJukeboxCDTaskClass, 5000);
}

void fillJukeboxFromFolder(benchmark::State& state) {
    dropSongs(state, kJukeboxCDTaskClass, 5000, true);
}

const Row audioCd{"list 99 songs dropped on an audio CD", Limit{fillAudioCd, 1s}};
const Row jukebox{"list 5,000 songs dropped on a jukebox disc", Limit{fillJukebox, 2s}};
const Row folder{"add a folder of 5,000 songs to a jukebox disc", Limit{fillJukeboxFromFolder, 2s}};

}  // namespace
}  // namespace tovan::bench
