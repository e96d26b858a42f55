#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/burn_target.h"
#include "outside/recorder/drives/drive.h"

namespace tovan::recorder {

class SoundReader;

/// A real unit. libburn describes and changes its discs; all else goes through its Device. Other
/// programs are kept off only while the disc is changed, or somebody has reserved the unit.
class BurnDrive : public Drive {
  public:
    /// The address as openDevice() takes it. Does not touch the disc, and succeeds whoever uses it.
    explicit BurnDrive(const std::string& address);
    ~BurnDrive() override;

    UnitIdentity identity() const override { return traits_.identity; }
    std::uint32_t writes() const override { return traits_.writes; }
    std::uint32_t features() const override;
    int bufferKilobytes() const override { return traits_.bufferKilobytes; }
    std::vector<int> writeSpeeds(Medium medium) const override;

    UnitStatus status() override;
    std::uint64_t discStamp() override;
    std::uint64_t discNumber() override { return device_->discNumber(); }
    TrayState tray() override;
    void move(MoveDisc move) override;
    void lock(bool locked) override { device_->lockTray(locked); }
    void reserve(bool reserved) override { reserved ? device_->claim() : device_->release(); }

    Disc disc() override;
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override {
        readUntilStopped(track, block, into, {});
    }
    void readUntilStopped(const Track& track, std::uint32_t block, std::span<std::byte> into,
                          const std::stop_token& stop) override;
    TrackForm formOf(const Track& track) override;
    void readRaw(std::uint32_t block, std::span<std::byte> into) override;
    void adapt(Recording& recording, WriteOptions& options, const Disc& target) override;
    void write(Recording& recording, const WriteOptions& options, Progress& progress) override;
    std::shared_ptr<const void> awaitTurn(Progress& progress) override;
    void erase(const Disc& meant, bool quick, Progress& progress) override;
    void close(Progress& progress) override;
    bool reload(const Progress& progress) override;

  private:
    class UnitLock;
    class Changing;
    using Change = std::function<void(BurnTarget&, BurnTurn&)>;

    struct KnownDisc {
        std::uint64_t number = 0;
        /// Which reading this is, from 1: a disc keeps its number when it is recorded.
        std::uint64_t reading = 0;
        Disc disc;
        std::vector<int> speeds;
    };

    Disc readAnew();
    void change(Progress& progress, const Change& work);
    void record(BurnTarget& target, Recording& recording, const WriteOptions& options,
                BurnTurn& turn);
    bool isUsedByOthers();
    void letGo();
    void letGoWhenIdle(const std::stop_token& stop);

    const std::string address_;
    const std::unique_ptr<Device> device_;
    const UnitTraits traits_;

    /// Reading a disc's description takes a while, and units are asked for it again and again, also
    /// while they write.
    std::atomic<std::shared_ptr<const KnownDisc>> known_;
    std::atomic<bool> changing_ = false;

    /// One thing at a time; a long recording keeps it. Guards what follows.
    std::recursive_timed_mutex working_;
    std::uint64_t readings_ = 0;
    /// Letting go stops the spindle, so that waits until the unit has been idle for a while.
    std::optional<Grab> grab_;
    std::unique_ptr<SoundReader> sound_;
    std::chrono::steady_clock::time_point lastUse_;
    std::jthread idleWatch_;
};

}  // namespace tovan::recorder
