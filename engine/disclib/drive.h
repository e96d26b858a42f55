#pragma once

#include <memory>
#include <optional>
#include <stop_token>

#include "engine/builds.h"
#include "outside/recorder/unit_state.h"

namespace tovan::engine {

/// A disc drive, which may be unplugged and come back. All of it belongs to the user-interface
/// thread, which never waits for the drive: what is known of it is told at once, and who needs more
/// waits beside the message loop.
class Drive {
  public:
    explicit Drive(recorder::Unit unit);
    Drive(const Drive&) = delete;
    Drive& operator=(const Drive&) = delete;

    // What it is.
    recorder::Unit unit() const { return unit_; }
    /// False for one that can do something else since it was plugged in anew, as when its user may
    /// use it by now.
    bool isStill(recorder::Unit unit) const;
    char16_t GetLetter() const { return letter_; }
    /// "D:\".
    std::u16string path() const { return std::u16string(1, letter_) + u":\\"; }
    const recorder::UnitIdentity& GetIdentityStrings() const { return identity_; }
    /// Vendor and model.
    std::u16string name() const {
        return identity_.vendor.empty() ? identity_.model
                                        : identity_.vendor + u' ' + identity_.model;
    }
    /// Its discs are images.
    bool isSimulated() const { return features_ & recorder::kSimulated; }
    bool testsWriting() const { return features_ & recorder::kTestsWriting; }

    // What it writes.
    bool SupportsMedia(const recorder::Disc& disc) const;
    MediaPhysicalType writableMedia() const;
    bool isRecorder() const;
    bool IsCDRecorder() const;
    bool IsDVDRecorder() const;
    /// Of DVDs with two layers.
    bool IsDVD9Recorder() const;
    bool IsDVDMinus9Recorder() const;
    bool IsDVDPlus9Recorder() const;
    bool IsBDRecorder() const;
    bool IsHDDVDRecorder() const;

    /// The drive and its disc as they were last seen.
    recorder::UnitState state() const;
    /// A disc is on its way, or not yet known.
    bool isStartingUp() const;

    /// Dispatches messages until the drive has told what is in it, and a new disc has started up.
    /// Fails with task_error::noAnswer when nothing is heard from it, and otherwise when there is
    /// no disc, when it takes too long, or once that is stopped.
    HRESULT waitForDisc(const std::stop_token& stop) const;
    /// As it is then; none when the wait has failed.
    std::optional<recorder::Disc> GetDisc(const std::stop_token& stop) const;
    /// The fastest speed for the disc, in hundredths of single speed; 0 when nobody knows.
    int GetMediumSpeed() const;

    // The tray.
    recorder::TrayState GetTrayState() const;
    /// Who waits until it has moved says what ends the wait. Without that, both return at once.
    using Wait = std::optional<std::stop_token>;
    HRESULT CloseTray(const Wait& wait = {});
    /// What lies on the open tray is not for the next task, which has to ask for a disc.
    void leaveOpen() { isLeftOpen_ = true; }
    /// Whether that was said since a task has last asked this.
    bool isLeftOpen() { return std::exchange(isLeftOpen_, false); }
    /// Refused while the disc is in use.
    HRESULT Eject(const Wait& wait = {});
    /// Keeps the disc in when somebody presses the button.
    void LockTray(bool locked);
    bool isTrayLocked() const { return trayLocked_; }

    /// Whether no other program has the drive, and else which one.
    bool IsAvailable(std::u16string* holder = nullptr) const;

    /// Keeps other programs off the drive. Several users of one engine may have it; the last lets
    /// it go.
    class Use {
      public:
        Use() = default;
        /// Throws task_error::driveBusy when another program has the drive, or noPermission.
        static Use begin(std::shared_ptr<Drive> drive, std::u16string_view program,
                         const std::stop_token& stop);
        Use(Use&& other) noexcept = default;
        Use& operator=(Use&& other) noexcept {
            std::swap(drive_, other.drive_);
            return *this;
        }
        ~Use();
        /// False for one that was never begun.
        explicit operator bool() const { return drive_ != nullptr; }

      private:
        std::shared_ptr<Drive> drive_;
    };

    /// Set while a job works on the disc.
    void setBusy(bool busy) { busy_ = busy; }
    bool isBusy() const { return busy_; }
    /// Whether a job, or another program or engine, needs the disc to stay as it is.
    bool isDiscInUse() const { return busy_ || !IsAvailable(); }

  private:
    /// Whether it has one of these WriteAbility bits.
    bool writes(std::uint32_t abilities) const { return abilities_ & abilities; }
    HRESULT move(recorder::MoveDisc move, const Wait& wait);
    void lock(std::u16string_view program, const std::stop_token& stop);
    void unlock();

    const recorder::Unit unit_;
    const char16_t letter_;
    const std::uint32_t abilities_;
    const std::uint32_t features_;
    const recorder::UnitIdentity identity_;
    bool trayLocked_ = false;
    bool isLeftOpen_ = false;
    bool busy_ = false;
    int uses_ = 0;
    /// Another task may want it while it does not answer.
    bool isBeingLocked_ = false;
};

}  // namespace tovan::engine
