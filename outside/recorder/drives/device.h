#pragma once

#include <memory>

#include "outside/recorder/drives/mmc.h"

namespace tovan::recorder {

/// Writes to a disc on which any block can be written again.
class BlockWriter {
  public:
    virtual ~BlockWriter() = default;
    /// False as long as the unit has no room for them. Throws `discGone` for the first blocks after
    /// another disc has come in, and writes none of them.
    virtual bool write(std::uint32_t block, std::span<const std::byte> blocks) = 0;
    /// Returns once all of them are on the disc.
    virtual void flush() = 0;
};

/// A unit as the host offers it: all that needs no libburn. Any thread may ask it anything.
class Device {
  public:
    virtual ~Device() = default;

    /// Throws `notReady` when the unit does not answer.
    virtual UnitTraits traits() const = 0;
    virtual UnitStatus status() const = 0;
    /// Another number for every disc that is put in, whoever else has noticed it.
    virtual std::uint64_t discNumber() = 0;

    /// Counted; keeps other programs off. A mounted disc does that too, and stays mounted. Throws
    /// `busy` or `noPermission`.
    virtual void claim() = 0;
    virtual void release() noexcept = 0;
    virtual bool isClaimed() const = 0;
    /// While it is claimed. Throws `mounted` when the disc stays so.
    virtual void unmount() = 0;

    virtual void lockTray(bool locked) = 0;
    /// While the disc is changed the tray is locked, whatever is wished. libburn locks and unlocks
    /// trays unasked; this also sets that right.
    virtual void keepShut(bool changing) noexcept = 0;
    virtual void moveTray(MoveDisc move) = 0;
    /// Out and in again, after which it is locked as before. False, and the disc stays in, when
    /// only a person could close the tray.
    virtual bool cycleTray() = 0;

    virtual void readData(std::uint32_t block, std::span<std::byte> into) = 0;
    virtual void readRaw(std::uint32_t block, std::span<std::byte> into) = 0;
    /// Of a pressed DVD; false where the unit does not tell.
    virtual bool isCopyProtected() = 0;
    /// Of a track of sound: where index 2 and those after it begin, in blocks from its start.
    virtual std::vector<std::uint32_t> indexesOf(const Track& track) = 0;
    /// Adds what a CD's table of contents does not tell: UPC, ISRC and pauses.
    virtual void readSubChannel(Disc& disc) = 0;
    /// For commands that change the disc.
    virtual Mmc recorder() = 0;
    /// With `fast`, a Blu-ray disc is not checked while it is written, but for its beginning.
    virtual std::unique_ptr<BlockWriter> writer(bool fast = false) = 0;
};

/// "/dev/sr0", or "stdio:" and the path of a file that is to be used like a disc.
std::unique_ptr<Device> openDevice(const std::string& address);

}  // namespace tovan::recorder
