/*
 * Measures how long a music disc task takes to list dropped songs, and for how long its thread
 * leaves messages waiting meanwhile. A scene fills its folder with hard links to a few encoded
 * originals, drops them, and checks the list before emptying it for the next lap. The listing rows
 * keep that check off the clock, while the silence rows replace the clock's reading with what a
 * second thread's messages have found.
 */
#include "bench/comparison.h"
#include "platform/window/message_window.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::bench {
namespace {

using namespace brantor;
using namespace std::chrono_literals;

/// Of three minutes each, in three formats; encoded by the first row that needs them.
const std::vector<std::filesystem::path>& originals() {
    static const TemporaryFolder folder;
    static const auto songs = [] {
        std::vector<std::filesystem::path> made;
        for (const char* name : {"a.flac", "a.mp3", "a.m4a"})
            made.push_back(toHostPath(makeSong(folder, name, 180, "Title", "Artist")));
        return made;
    }();
    return songs;
}

/// Of the thread, which a colleague keeps sending messages to. Timers would not do: the scene's
/// clock stands still while there are messages.
class Silence {
  public:
    Clock::duration longest() const { return longest_; }

  private:
    void callEveryFewMilliseconds(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            // The message carries the time of its posting, so its age when it runs is how long the
            // thread kept it waiting. A silence that begins just after one message is seen only
            // from the next, up to about 5 ms later.
            thread_.post([this, sent = Clock::now()] {
                longest_ = std::max(longest_, Clock::now() - sent);
            });
            std::this_thread::sleep_for(5ms);
        }
    }

    Clock::duration longest_{};
    MessageWindow thread_;
    // Declared last, so that the thread starts once the members it uses exist, and is stopped and
    // joined before they are destroyed.
    std::jthread colleague_{
        [this](const std::stop_token& stop) { callEveryFewMilliseconds(stop); }};
};

struct Scene : MusicScene {
    Scene(const GUID& task, int count) : MusicScene(task) {
        for (int number = 0; number < count; ++number) {
            const std::filesystem::path& original = originals()[number % originals().size()];
            auto song = music.host() / std::to_string(number);
            // The extension is changed in place, so the path stored next has it too: number 4
            // takes original 4 % 3 = 1 and becomes 4.mp3. A hard link needs both folders on one
            // file system, or this throws.
            create_hard_link(original, song.replace_extension(original.extension()));
            songs.push_back(fromHostPath(song.native()));
        }
    }

    /// They are dropped as one folder.
    void gather() { songs = {fromHostPath(music.host().native())}; }

    void checkAndClear() {
        // After gather() there is one path in songs, so the folder must be listed as a single
        // item.
        require(list().itemCount() == std::ssize(songs), "not all songs are listed");
        // Without this the next lap would add to the list: 99 songs would become 198 and fail the
        // check.
        launcher.tasks().sendCommand(CT_New);
    }

    std::vector<std::u16string> songs;
};

/// From the drop until the task is at rest again.
void dropSongs(Laps& laps, const GUID& task, int count, bool asFolder = false) {
    Scene scene(task, count);
    if (asFolder) scene.gather();
    while (laps.next()) {
        scene.drop(scene.songs);
        laps.aside([&] { scene.checkAndClear(); });
    }
}

constexpr int kLibrary = 20'000;

void keepAnswering(Laps& laps, bool asFolder) {
    Scene scene(kJukeboxCDTaskClass, kLibrary);
    if (asFolder) scene.gather();
    while (laps.next()) {
        // New for each lap, so that a long silence in one does not count for the next.
        Silence silence;
        scene.drop(scene.songs);
        laps.tell(silence.longest());
        scene.checkAndClear();
    }
}

void fillAudioCd(Laps& laps) {
    dropSongs(laps, kAudioCDTaskClass, 99);
}

void fillJukebox(Laps& laps) {
    dropSongs(laps, kJukeboxCDTaskClass, kLibrary);
}

void fillJukeboxFromFolder(Laps& laps) {
    dropSongs(laps, kJukeboxCDTaskClass, kLibrary, true);
}

void answerWhileSongsCome(Laps& laps) {
    keepAnswering(laps, false);
}

void answerWhileFolderComes(Laps& laps) {
    keepAnswering(laps, true);
}

const Row audioCd{"list 99 songs dropped on an audio CD", Limit{fillAudioCd, 1s}};
const Row jukebox{"list 20,000 songs dropped on a jukebox disc", Limit{fillJukebox, 8s}};
const Row answering{"longest silence of the window while they are listed",
                    Limit{answerWhileSongsCome, 100ms}};
const Row folder{"add a folder of 20,000 songs to a jukebox disc",
                 Limit{fillJukeboxFromFolder, 2s}};
const Row answeringFolder{"longest silence of the window while that folder is added",
                          Limit{answerWhileFolderComes, 100ms}};

}  // namespace
}  // namespace tovan::bench
