#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

#include "outside/recorder/drives/drive.h"

namespace burn {
struct burn_drive;
struct burn_drive_info;
}  // namespace burn

namespace tovan::recorder {

class SoundReader;

/// A real unit, reached through libburn. Opening it keeps every other program off, so it is open
/// only while something is read or written, or somebody has reserved it.
class BurnDrive : public Drive {
  public:
    /// "/dev/sr0", or "stdio:" and the path of a file that is to be used like a disc. Throws a
    /// Failure when there is no such unit or somebody else uses it.
    explicit BurnDrive(const std::string& address);
    ~BurnDrive() override;

    UnitIdentity identity() const override { return identity_; }
    std::uint32_t writes() const override { return writes_; }
    std::uint32_t features() const override;
    int bufferKilobytes() const override { return buffer_; }
    std::vector<int> writeSpeeds(Medium medium) const override;

    UnitStatus status() override;
    TrayState tray() override;
    void move(MoveDisc move) override;
    void lock(bool locked) override;
    void reserve(bool reserved) override;

    Disc disc() override;
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override;
    void write(Recording& recording, const WriteOptions& options, Progress& progress) override;
    void erase(bool quick, Progress& progress) override;
    void close(Progress& progress) override;

  private:
    class Turn;

    bool isFile() const { return address_.starts_with("stdio:"); }
    void describeUnit();
    void rememberSpeeds();
    /// What changes the disc: afterwards the unit looks at it anew.
    template <class Change>
    void change(Change change);
    void format(Progress& progress);
    void blank(bool quick, Progress& progress);
    void overwriteAll(std::uint32_t blocks, Progress& progress);
    void wait(Progress& progress);

    const std::string address_;
    burn::burn_drive_info* info_ = nullptr;
    burn::burn_drive* drive_ = nullptr;
    UnitIdentity identity_;
    std::uint32_t writes_ = 0;
    int buffer_ = 0;
    std::vector<int> speeds_;

    /// One thing at a time; a long recording keeps it.
    std::recursive_timed_mutex working_;
    int reservations_ = 0;
    /// Reading a disc's description takes a while, and units are asked for it again and again, also
    /// while they write.
    std::atomic<std::shared_ptr<const Disc>> known_;
    std::atomic<bool> changing_ = false;
    std::unique_ptr<SoundReader> sound_;
};

}  // namespace tovan::recorder
