#pragma once

#include <gmock/gmock.h>

#include "outside/recorder/testing/loaded_library.h"
#include "platform/testing/temporary_folder.h"
#include "tools/drive_rig/model_drive.h"

namespace tovan::recorder {

inline void PrintTo(Result result, std::ostream* out) {
    *out << "Result " << static_cast<int>(result);
}

inline constexpr WriteOptions kLeftOpen{.flags = kLeaveOpen | kDiscAtOnce | kSurviveUnderruns};

/// The same bytes for the same seed.
std::string noise(std::size_t size, unsigned seed);

/// The recording library with /dev/sr0. What starts a job waits for its end, unless it is named
/// `begin...`.
class RealDrive : public testing::Test {
  protected:
    RealDrive();
    void TearDown() override;

    /// Starts the library anew, as another run of the program would.
    void restart();
    template <class Function, class... Arguments>
    auto call(const Entry<Function>& entry, Arguments&&... arguments) {
        return (*library_)(entry)(std::forward<Arguments>(arguments)...);
    }
    /// Waits for the job that a call has started, and leaves its last state in `state`.
    Result finish(Result started = Result::done);

    /// A session with one file of noise; it continues those that the disc has.
    Result beginFile(const std::string& name, const WriteOptions& options = {},
                     std::size_t size = 1'500'000);
    Result recordFile(const std::string& name, const WriteOptions& options = {},
                      std::size_t size = 1'500'000) {
        return finish(beginFile(name, options, size));
    }
    /// Returns once the drive has stalled in the middle of the recording.
    void beginAndStall();
    Result verify();
    Result erase(bool quick = true) {
        return finish(call(library::erase, job, unit, disc(), quick));
    }
    /// For a recording that has the disc erased which is in now.
    WriteOptions erasing();
    Result closeDisc();
    Result move(MoveDisc move);
    Disc disc();

    /// Has the kernel mount the disc, which it does only after a reload.
    [[nodiscard]] bool reloadAndMount();
    /// Whether the kernel finds these files on the disc, as they were recorded.
    void expectMountable(const std::vector<std::string>& names);
    /// After trouble: a new disc is recorded and verified.
    void expectStillWorking();

    const ModelDrive model{0};
    const TemporaryFolder folder;
    Unit unit{};
    Job job{};
    JobState state;
    /// Of the sessions that are recorded.
    DataOptions data{.label = u"TEST"};

  private:
    std::optional<LoadedLibrary> library_;
};

}  // namespace tovan::recorder
