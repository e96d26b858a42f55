#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "outside/recorder/values.h"
#include "platform/system/descriptor.h"

namespace tovan::recorder {

/// What a unit tells of itself, with any disc or none.
struct UnitTraits {
    UnitIdentity identity;
    /// WriteAbility bits.
    std::uint32_t writes = 0;
    bool testsWriting = false;
    bool writesSessionAtOnce = false;
    /// Reading sound begins exactly at the block that was asked for. Only old units lack that.
    bool readsSoundExactly = false;
    int bufferKilobytes = 0;
    /// In kB/s; not told while another kind of disc is in.
    std::vector<int> cdSpeeds;
};

/// Of the write parameters mode page.
struct SessionParameters {
    bool tests = false;
    bool survivesUnderruns = false;
    bool leavesOpen = false;
    /// CD-ROM XA: the session has mode 2.
    bool isXa = false;
};

/// Commands of MMC-5, sent through Linux's SG_IO: those that libburn lacks, or sends only to a unit
/// that it has grabbed, locked and spun up. What a unit refuses is thrown with its sense code.
///
/// Once a unit may have got another disc, the next command that would change it is not carried out,
/// and throws.
class Mmc {
  public:
    explicit Mmc(Descriptor device) : device_(std::move(device)) {}

    /// All but vendor, model and revision; the key is the serial number, if there is one.
    UnitTraits traits() const;

    void preventRemoval(bool prevented) const;
    void moveTray(MoveDisc move) const;
    /// False for the trays of laptops, which people push in. Old units do not tell, and most can.
    bool closesTray() const;
    void readData(std::uint32_t block, std::span<std::byte> into) const;
    /// All 2352 bytes of a CD's blocks.
    void readRaw(std::uint32_t block, std::span<std::byte> into) const;
    /// Of a pressed DVD. False where the unit does not tell.
    bool isCopyProtected() const;

    // Of a CD's Q sub-channel. Empty or false where the unit does not tell.
    std::string upc() const;
    /// Tracks count from 1.
    std::string isrc(int track) const;
    /// Where the block stands in its track: index 0 is the pause before it. 1 where the unit does
    /// not tell.
    int indexOf(std::uint32_t block) const;

    /// The kind of the disc that is in, also while it is written.
    Medium medium() const;
    /// Whether a session was begun and not closed. Other units may not read such a disc.
    bool hasOpenSession() const;

    /// Begins to erase a CD-RW or DVD-RW. A quick erase takes only what leads to the tracks.
    void blank(bool quick) const;
    /// A unit formats a DVD+RW in its idle moments, until somebody ends that.
    enum class BackgroundFormat { none, ended, running, complete };
    BackgroundFormat backgroundFormat() const;
    /// Begins to format a new DVD-RAM, DVD+RW or BD-RE, or goes on with a DVD+RW. All others get so
    /// many blocks.
    void format(Medium medium, std::uint32_t blocks) const;
    /// How much of what the unit still works at is done, from 0 to 1, as far as it tells; nothing
    /// once that is over. Throws `discGone` or `writeFailed`.
    std::optional<double> shareOfWork() const;
    /// Other drives cannot read a DVD+RW while its format is running.
    void endBackgroundFormat() const;

    // Session-at-once on a CD, whose blocks before the first track have negative numbers. Up to the
    // cue sheet a refusal is `notPossible` and leaves the disc as it was.
    /// In kB/s; 0 for the fastest.
    void setWriteSpeed(int kilobytes) const;
    void selectSessionAtOnce(const SessionParameters& parameters) const;
    std::int32_t leadInStart() const;
    std::int32_t nextWritable() const;
    void sendCueSheet(std::span<const std::byte> sheet) const;
    void write(std::int32_t block, std::uint32_t count, std::span<const std::byte> bytes) const;
    /// Returns when the lead-out is written.
    void synchronizeCache() const;

    /// On a disc that takes blocks anywhere; `fast` does without the unit's own check of them.
    /// False as long as the unit has no room for them.
    bool tryToWrite(std::uint32_t block, std::span<const std::byte> blocks, bool fast) const;

  private:
    using Cdb = std::initializer_list<std::uint32_t>;
    using Bytes = std::vector<std::uint8_t>;
    /// Without data when the unit lacks it.
    struct Feature {
        int version = 0;
        Bytes data;
    };

    /// Nothing when the command succeeds. Who does not wait hears that a unit is not ready yet.
    std::optional<Sense> send(Cdb cdb, std::span<std::byte> into = {},
                              std::span<const std::byte> from = {}, bool waits = true) const;
    void order(Result failure, Cdb cdb, std::span<const std::byte> from = {}) const;
    /// Zeros where the unit has no answer.
    Bytes ask(Cdb cdb, std::size_t size) const;
    Feature feature(std::uint32_t number) const;
    Bytes discInformation() const;
    std::string code(std::uint32_t format, int track, std::size_t length) const;

    Descriptor device_;
};

}  // namespace tovan::recorder
