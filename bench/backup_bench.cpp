#include "bench/comparison.h"
#include "bench/home_folder.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"
#include "plugins/archive/testing/backup_scene.h"

namespace tovan::bench {
namespace {

using ferrow::BackupScene;
using namespace std::chrono_literals;

/// One backup of the home folder, at the pace of the real clock, with a person who looks at it
/// every few milliseconds and cancels it: after some time, or else once blocks are written.
class WatchedBackup {
  public:
    explicit WatchedBackup(BackupScene& scene, Clock::duration cancelAfter = 1min)
        : scene_(scene), cancelAfter_(cancelAfter) {
        look();
        scene.go();
        MessageLoop::runUntil([&] { return scene.pane() != DLG_Progress && hasBegun_; });
        ended_ = Clock::now();
    }

    bool wasCancelled() const { return cancelled_ && scene_.pane() == DLG_None; }
    bool hasWritten() const { return hasWritten_; }
    Clock::duration timeUntilCancelled() const { return cancelled_.value_or(ended_) - began_; }
    Clock::duration timeToCancel() const { return ended_ - cancelled_.value_or(ended_); }
    /// For which the window took no message.
    Clock::duration longestSilence() const { return std::max(silence_, ended_ - looked_); }

  private:
    /// The simulated recorder's image has no name until it is whole.
    static bool isWriting() {
        const std::string folder = discImageFolder();
        for (const auto& open : std::filesystem::directory_iterator("/proc/self/fd")) {
            std::error_code failed;
            if (!read_symlink(open, failed).native().starts_with(folder + "/#")) continue;
            if (open.file_size(failed) >= recorder::kDataBlock && !failed) return true;
        }
        return false;
    }

    void look() {
        constexpr DWORD kInterval = 5;
        silence_ = std::max(silence_, Clock::now() - looked_);
        keepPace();
        looked_ = Clock::now();
        person_.later(kInterval, [this] { look(); });
        hasBegun_ |= scene_.pane() != DLG_None;
        if (cancelled_ || scene_.pane() != DLG_Progress) return;
        hasWritten_ = isWriting();
        if (!hasWritten_ && looked_ - began_ < cancelAfter_) return;
        cancelled_ = Clock::now();
        scene_.cancel();
    }

    /// The scene's clock skips every wait, which would hide what pauses between polls cost.
    void keepPace() const {
        using Steps = std::chrono::duration<FILETIME, std::ratio<1, 10'000'000>>;
        std::this_thread::sleep_until(began_ + Steps(GetSystemTimeAsFileTime() - beganInScene_));
        setTestTime(beganInScene_ + std::chrono::ceil<Steps>(Clock::now() - began_).count());
    }

    BackupScene& scene_;
    const Clock::duration cancelAfter_;
    const FILETIME beganInScene_ = GetSystemTimeAsFileTime();
    const Clock::time_point began_ = Clock::now();
    Clock::time_point looked_ = began_;
    std::optional<Clock::time_point> cancelled_;
    Clock::time_point ended_;
    Clock::duration silence_{};
    bool hasBegun_ = false;
    bool hasWritten_ = false;
    MessageWindow person_;
};

struct HomeScene : BackupScene {
    HomeScene() {
        chooseSource(home());
        // So that no recording is over before it is cancelled.
        setFaults({.stallsAfter = 10'000});
    }
};

void reachFirstBlock(Laps& laps) {
    while (laps.next()) {
        HomeScene scene;
        const WatchedBackup backup(scene);
        require(backup.hasWritten(), "no block was written");
        laps.tell(backup.timeUntilCancelled());
    }
}

void keepAnswering(Laps& laps) {
    while (laps.next()) {
        HomeScene scene;
        const WatchedBackup backup(scene);
        require(backup.hasWritten(), "no block was written");
        laps.tell(backup.longestSilence());
    }
}

/// Later each time, until it comes too late to keep the first block from being written.
void cancelInEveryPhase(Laps& laps) {
    while (laps.next()) {
        Clock::duration longest{};
        bool hasWritten = false;
        for (auto after = 50ms; !hasWritten; after += 200ms) {
            HomeScene scene;
            const WatchedBackup backup(scene, after);
            require(backup.wasCancelled(), "it was not cancelled");
            longest = std::max(longest, backup.timeToCancel());
            hasWritten = backup.hasWritten();
        }
        laps.tell(longest);
    }
}

void find(Laps& laps) {
    const std::string command = "find " + home() + " -printf '%s %T@ %p\\n' > /dev/null";
    while (laps.next()) {
        require(std::system(command.c_str()) == 0, "no find");
    }
}

const Row firstBlock{"backup of 200,000 files: from Start to the first block",
                     Contest{reachFirstBlock, find, "find", 3.0}};
const Row answering{"backup of 200,000 files: longest silence of the window",
                    Limit{keepAnswering, 100ms}};
const Row cancel{"backup of 200,000 files: slowest Cancel up to the first block",
                 Limit{cancelInEveryPhase, 500ms}};

}  // namespace
}  // namespace tovan::bench
