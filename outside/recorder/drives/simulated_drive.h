#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <mutex>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/drives/disc_shelf.h"
#include "outside/recorder/drives/drive.h"
#include "outside/recorder/drives/faults.h"

namespace tovan::recorder {

/// A recorder for who has none, and for tests. Its discs are images; see DiscShelf.
class SimulatedDrive : public Drive {
  public:
    SimulatedDrive(const std::filesystem::path& folder, const std::filesystem::path& notes,
                   const SimulatedUnit& unit);

    /// Puts a disc in, in place of the one that is there.
    void insertBlank(Medium medium, int layers, std::uint32_t capacity);
    /// Throws `cancelled` when it is not wanted any more, once it is open.
    void insertImage(const std::filesystem::path& image,
                     const std::function<bool()>& isStillWanted = nullptr, bool isBorrowed = false);
    /// Leaves the tray as it is, and waits for no disk. False when no image is borrowed.
    bool takeOutBorrowed();
    /// Empty for a blank disc.
    std::filesystem::path imagePath() const { return shelf_.imagePath(); }
    /// False when a person has to do it.
    bool changeDisc(std::span<const Medium> media, std::uint32_t blocks);
    void setFaults(const SimulatedFaults& faults) { faults_.set(faults); }

    UnitIdentity identity() const override;
    std::uint32_t writes() const override { return unit_.writes; }
    std::uint32_t features() const override;
    int bufferKilobytes() const override { return 4096; }
    std::vector<int> writeSpeeds(Medium medium) const override;

    UnitStatus status() override;
    std::uint64_t discStamp() override;
    std::uint64_t discNumber() override { return discs_; }
    TrayState tray() override;
    void move(MoveDisc move) override;
    void lock(bool locked) override;
    void reserve(bool reserved) override;

    Disc disc() override;
    Disc discToRead() override;
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override {
        readUntilStopped(track, block, into, {});
    }
    void readUntilStopped(const Track& track, std::uint32_t block, std::span<std::byte> into,
                          const std::stop_token& stop) override;
    bool readsInParallel() const override { return true; }
    TrackForm formOf(const Track& track) override;
    void readRaw(std::uint32_t block, std::span<std::byte> into) override;
    void refuseChanged() override;
    void check(Progress& progress) override;
    void turnDown(const Progress& job) override { imageToRead()->turnDown(job); }
    std::shared_ptr<const void> awaitTurn(Progress& progress) override;
    void write(Recording& recording, const WriteOptions& options, Progress& progress) override;
    void erase(const Disc& meant, bool quick, Progress& progress) override;
    void close(Progress& progress) override;
    void markDamaged() override;
    bool isMarkedDamaged(const std::filesystem::path& image, const Disc& disc) override {
        return shelf_.isMarkedDamaged(image, disc);
    }

  private:
    class Turn;
    class FaultySource;

    void inserted();
    ShelfDisc current() const;
    std::shared_ptr<const ShelfDisc> readShelf();
    bool isYetToOpen();
    std::shared_ptr<const ShelfDisc> openedDisc();
    std::shared_ptr<ImageFile> imageToRead();

    const SimulatedUnit unit_;
    DiscShelf shelf_;
    Faults faults_;
    std::mutex changing_;
    /// Of the job that has the unit to itself. One that was stopped is in nobody's way, even while
    /// the disk of its files still keeps it.
    std::stop_token working_;
    bool trayOpen_ = false;
    bool trayLocked_ = false;
    /// While the unit is reserved it stays the one that was opened first, with its tracks, so that
    /// nobody reads half of another, and it knows when somebody writes to its files. Else there is
    /// none, or the disk of an image could not be unmounted.
    std::shared_ptr<const ShelfDisc> opened_;
    /// Changes also when the disc is written to.
    std::atomic<unsigned> insertions_ = 0;
    std::atomic<unsigned> discs_ = 0;
    /// The one that was written to last.
    std::atomic<unsigned> recorded_ = 0;
    int reservations_ = 0;
    HostFile reservation_;
};

}  // namespace tovan::recorder
