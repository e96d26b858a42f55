#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <stop_token>
#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// A unit that reads and writes discs. Any thread may ask it anything; what needs the disc waits
/// for its turn or fails with `busy`. Whatever cannot be done throws a Failure.
class Drive : public DiscReader {
  public:
    virtual UnitIdentity identity() const = 0;
    /// WriteAbility bits.
    virtual std::uint32_t writes() const = 0;
    /// UnitFeature bits.
    virtual std::uint32_t features() const = 0;
    virtual int bufferKilobytes() const = 0;
    /// In hundredths, from the fastest on; of the disc that is in, or for any of a kind.
    virtual std::vector<int> writeSpeeds(Medium medium) const = 0;

    virtual UnitStatus status() = 0;
    /// Stays the same as long as disc() does, and is quick; 0 when only disc() can tell.
    virtual std::uint64_t discStamp() = 0;
    /// Another number for every disc that is put in, also when one looks like the other.
    virtual std::uint64_t discNumber() = 0;
    virtual TrayState tray() = 0;
    virtual void move(MoveDisc move) = 0;
    virtual void lock(bool locked) = 0;
    /// Counted; keeps others off the unit. Releasing neither throws nor waits.
    virtual void reserve(bool reserved) = 0;

    /// The disc for a job that reads it. Throws why a disc that was there has gone, if that is
    /// known.
    virtual Disc discToRead() { return disc(); }

    /// Like read(), but fails soon after a stop is requested: damaged sound is read many times.
    virtual void readUntilStopped(const Track& track, std::uint32_t block,
                                  std::span<std::byte> into, const std::stop_token&) {
        read(track, block, into);
    }

    /// Units that cannot write or erase side by side wait for each other here. What this answers
    /// keeps the turn for several steps of one job, and is released on the thread of the call.
    virtual std::shared_ptr<const void> awaitTurn(Progress&) { return nullptr; }
    /// Makes the recording what this unit will put on such a disc, and settles the write type.
    virtual void adapt(Recording&, WriteOptions&, const Disc& /*target*/) {}
    /// Records, and with kCloseDisc ends the disc for good. Nothing of what was on it suffers.
    virtual void write(Recording& recording, const WriteOptions& options, Progress& progress) = 0;
    /// Throws `discGone` for any disc but the one that was read as `meant`.
    virtual void erase(const Disc& meant, bool quick, Progress& progress) = 0;
    virtual void close(Progress& progress) = 0;
    /// Puts the disc out and in again, so that the unit forgets what it remembers of it. False when
    /// that is of no use, or a person would have to do it.
    virtual bool reload(const Progress&) { return false; }
    /// What was written last does not hold what it should. A disc that is a file says so.
    virtual void markDamaged() {}
    /// Whether an image, which holds such a disc, is one that has said so.
    virtual bool isMarkedDamaged(const std::filesystem::path&, const Disc&) { return false; }
};

/// Whether a disc is made blank again when its recording breaks off.
inline bool isWithdrawn(const Disc& before) {
    return before.medium == Medium::cdRw && before.blank();
}

/// The disc in a unit as a recording will find it.
inline Disc targetOf(Drive& drive, const WriteOptions& options) {
    return options.erases ? onceErased(options.erases->disc) : drive.disc();
}

/// Keeps others off a unit for as long as it exists.
class Reserved {
  public:
    explicit Reserved(Drive& drive) : drive_(drive) { drive_.reserve(true); }
    Reserved(const Reserved&) = delete;
    ~Reserved() { drive_.reserve(false); }

  private:
    Drive& drive_;
};

/// For a job that has the unit at work: a real one is waited for. Throws once the job is cancelled.
inline std::optional<Progress::Hold> holdUnit(const Drive& drive, Progress* job) {
    if (job) job->throwIfCancelled();
    if (!job || (drive.features() & kSimulated)) return std::nullopt;
    return std::optional<Progress::Hold>(std::in_place, *job);
}

/// A unit's disc while it is read: nobody else gets at the unit, which stays awake meanwhile. For a
/// job it can be read no more once that is cancelled.
class OpenDisc : public DiscReader {
  public:
    explicit OpenDisc(std::shared_ptr<Drive> drive, Progress* job = nullptr)
        : drive_(std::move(drive)), job_(job), reserved_(*drive_), disc_(drive_->discToRead()) {}

    Disc disc() override { return disc_; }
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override {
        const DiskLook unit(DiskLook::kNoDisk);
        const auto hold = holdUnit(*drive_, job_);
        if (job_ && track.audio) drive_->turnDown(*job_);
        drive_->readUntilStopped(track, block, into, job_ ? job_->stopToken() : std::stop_token());
    }
    bool readsInParallel() const override { return drive_->readsInParallel(); }
    TrackForm formOf(const Track& track) override {
        const auto hold = holdUnit(*drive_, job_);
        return drive_->formOf(track);
    }
    void readRaw(std::uint32_t block, std::span<std::byte> into) override {
        const auto hold = holdUnit(*drive_, job_);
        drive_->readRaw(block, into);
    }
    void refuseChanged() override { drive_->refuseChanged(); }
    void check(Progress& progress) override { drive_->check(progress); }

  private:
    std::shared_ptr<Drive> drive_;
    Progress* job_;
    Reserved reserved_;
    Disc disc_;
};

}  // namespace tovan::recorder
