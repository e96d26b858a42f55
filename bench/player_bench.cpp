/*
 * Measures how soon sound comes after PlayFile and after a seek. Both rows first set up a
 * Listening, which makes the song and the player, and then take the arrival of samples at the
 * speaker as the end of a lap. The speaker must hold no old samples when a wait begins, or they
 * would end the lap at once.
 */
#include "bench/comparison.h"
#include "launcher/player/audio_player_host.h"
#include "launcher/testing/running_launcher.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/memory_speaker.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_loop.h"

namespace tovan::bench {
namespace {

using namespace std::chrono_literals;

/// A song of the usual length and kind, and a speaker that plays in real time.
class Listening {
  public:
    Listening() {
        launcher::installSuite();
        // The ending of the name makes ffmpeg write MP3: 240 s of a sine tone in two channels.
        recorder::outputOf("ffmpeg -f lavfi -i sine=d=240 -ac 2 '" + toHostPath(song) + "'");
        player.Create();
    }

    void awaitSamples() {
        require(waitUntil([&] { return speaker_.count() > 0; }), "no sound");
    }
    void forgetSamples() { speaker_.take(); }

  private:
    const TemporaryFolder folder_;
    MemorySpeaker speaker_;

  public:
    // Stands after the folder, which it needs, and before the player, which is so destroyed ahead
    // of the speaker and the folder.
    const std::u16string song = folder_.path(u"song.mp3");
    launcher::AudioPlayerHost player;
};

void play(Laps& laps) {
    Listening scene;
    while (laps.next()) {
        scene.player.PlayFile(scene.song);
        scene.awaitSamples();
        laps.aside([&] {
            // Stops first, so that the player adds nothing once the speaker is emptied.
            scene.player.Stop(true);
            scene.forgetSamples();
        });
    }
}

void seek(Laps& laps) {
    Listening scene;
    scene.player.PlayFile(scene.song);
    const auto plays = [&] {
        MessageLoop::pump(0);
        return scene.player.GetPlayState() == PlayState::playing;
    };
    require(waitUntil(plays), "no sound");
    int second = 0;
    while (laps.next()) {
        // Goes through 97, 194, 61, 158 and so on, never past 229, so at least 10 s of the song
        // are left to play.
        scene.player.SetPosition(second = (second + 97) % 230);
        scene.forgetSamples();
        scene.awaitSamples();
    }
}

const Row firstSamples{"from Play to the first samples of an MP3 file", Limit{play, 100ms}};
const Row afterSeek{"from a seek to the first samples from there", Limit{seek, 100ms}};

}  // namespace
}  // namespace tovan::bench
