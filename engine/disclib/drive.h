#pragma once

#include <chrono>
#include <future>
#include <memory>
#include <optional>

#include "engine/builds.h"
#include "outside/recorder/library.h"

namespace tovan::engine {

/// None when the unit is empty, or not ready yet. Any thread may ask.
std::optional<recorder::Disc> readDisc(recorder::Unit unit);

/// A disc drive, as long as it is plugged in. All of it belongs to the user-interface thread.
class Drive {
  public:
    explicit Drive(recorder::Unit unit);
    Drive(const Drive&) = delete;
    Drive& operator=(const Drive&) = delete;

    // What it is.
    recorder::Unit unit() const { return unit_; }
    char16_t GetLetter() const { return letter_; }
    /// "D:\".
    std::u16string path() const { return std::u16string(1, letter_) + u":\\"; }
    const recorder::UnitIdentity& GetIdentityStrings() const { return identity_; }
    /// Its discs are images.
    bool isSimulated() const;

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

    /// At once: a drive that does not answer, or has not yet answered an earlier question, counts
    /// as one that is still becoming ready.
    recorder::UnitStatus status() const;
    /// Whether it answers at all, be it slowly. Whatever else is asked of it waits for it.
    bool answers() const;

    // The disc that is in.
    enum class Wait { no, untilReady };
    /// None when the drive is empty, or not ready yet.
    std::optional<recorder::Disc> GetDisc(Wait wait = Wait::untilReady) const;
    /// While a new disc starts up. Messages are dispatched meanwhile. False when there is no disc,
    /// or when it takes too long.
    bool WaitUntilReady() const;
    /// In hundredths of single speed, from the fastest on.
    std::vector<int> GetWriteSpeeds() const;
    /// The fastest of these; 0 when nobody knows.
    int GetMediumSpeed() const;

    // The tray.
    recorder::TrayState GetTrayState() const;
    /// Both return at once unless told to wait.
    HRESULT CloseTray(bool wait);
    /// Refused while the disc is in use.
    HRESULT Eject(bool wait);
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
        /// None when another program has the drive.
        static Use begin(std::shared_ptr<Drive> drive, std::u16string_view program);
        Use(Use&& other) noexcept = default;
        Use& operator=(Use&& other) noexcept {
            std::swap(drive_, other.drive_);
            return *this;
        }
        ~Use();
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
    HRESULT move(recorder::MoveDisc move, bool wait);
    bool lock(std::u16string_view program);
    void unlock();

    const recorder::Unit unit_;
    const char16_t letter_;
    const std::uint32_t abilities_;
    recorder::UnitIdentity identity_;
    /// Of a drive that takes its time, or has stopped answering.
    mutable std::future<recorder::UnitStatus> lateStatus_;
    mutable std::chrono::steady_clock::time_point asked_;
    bool trayLocked_ = false;
    bool busy_ = false;
    int uses_ = 0;
    /// Another task may want it while it does not answer.
    bool isBeingLocked_ = false;
};

}  // namespace tovan::engine
