#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/disc.h"

namespace tovan::recorder {

class Progress;

/// How many blocks are moved at once: about a megabyte.
inline constexpr std::uint32_t kChunk = 512;

/// Stands for a size that nobody knows to be smaller.
inline constexpr std::uint64_t kAll = UINT64_MAX;

/// Blocks that come one after the other, once.
class BlockSource {
  public:
    virtual ~BlockSource() = default;
    /// Fills all of `into`, which is never more than what is left. Throws a Failure when it can't.
    virtual void read(std::span<std::byte> into) = 0;
};

/// What a CD's table of contents does not tell of a track.
struct TrackForm {
    /// CD-ROM XA, as on a Video CD. Its blocks are copied raw: those of form 2 hold 2324 bytes.
    bool mode2 = false;
    /// Where index 2 and those after it begin, in blocks from the track's start.
    std::vector<std::uint32_t> indexes;
};

/// Blocks that can be asked for in any order: a disc, or an image of one.
class DiscReader {
  public:
    virtual ~DiscReader() = default;
    virtual Disc disc() = 0;
    /// Whole blocks of a track, in the size that fits its kind.
    virtual void read(const Track& track, std::uint32_t block, std::span<std::byte> into) = 0;

    /// Whether several threads may read data blocks at once. That would make a real unit seek.
    virtual bool readsInParallel() const { return false; }

    /// All that it has to read, without zeros that take no room where it lies.
    virtual std::uint64_t storedSize() const { return kAll; }

    /// Reads what shows damage only when it is decoded, and throws for it as read() does.
    virtual void check(Progress&) {}

    /// From then on, sound beyond full scale is turned down and not cut. The first time, all files
    /// that may have any are decoded for that, so only a job has the time.
    virtual void turnDown(const Progress&) {}

    virtual TrackForm formOf(const Track&) { return {}; }
    /// Throws `imageChanged` when a file was written to since it was opened, as by a download that
    /// still goes on.
    virtual void refuseChanged() {}
    /// Blocks of a mode 2 track, with all their 2352 bytes.
    virtual void readRaw(std::uint32_t, std::span<std::byte>) {
        throw Failure::whileReading(Result::notPossible, "no raw blocks");
    }
};

/// A track that shall be recorded.
struct NewTrack {
    /// Where it starts is found out when it is recorded; its session counts from the first new one.
    Track track;
    /// Gives the track's pause, then the track itself.
    std::unique_ptr<BlockSource> blocks;
    /// Nothing is lost when the unit's own pause takes the place of this one.
    bool silentPause = false;
    TrackForm form;

    std::size_t bytesPerBlock() const { return blockSize(track.audio || form.mode2); }
    std::uint32_t total() const { return track.pregap + track.length; }
};

/// What shall be recorded at one go.
struct Recording {
    /// For people: names the file of a disc that is one.
    std::u16string title;
    /// What it copies was damaged, and so is the copy, however well it is written.
    bool damaged = false;
    /// The block from which a disc must go on to take its data; 0 for a blank disc.
    std::uint32_t start = 0;
    std::vector<NewTrack> tracks;
    std::string upc;
    CdText text;
    CdText japanese;
    /// Where blocks can be written again, this takes the place of the first ones at the end: it
    /// leads those who know of no sessions to the newest.
    std::vector<std::byte> head;
    /// As DiscReader::storedSize() has it.
    std::uint64_t storedSize = kAll;
    /// The folders of a data disc come before its files, and so name also those that break while
    /// they are read. Asked once all is written, with the track as it lies on the disc: gives its
    /// first blocks anew, without those files; nothing when the folders are right.
    std::function<std::unique_ptr<Recording>(std::shared_ptr<DiscReader>, const Track&)> mended;

    std::uint32_t total() const {
        std::uint32_t blocks = 0;
        for (const NewTrack& track : tracks) blocks += track.total();
        return blocks;
    }
    bool hasAudio() const {
        for (const NewTrack& each : tracks)
            if (each.track.audio) return true;
        return false;
    }
    bool hasMode2() const {
        for (const NewTrack& each : tracks)
            if (each.form.mode2) return true;
        return false;
    }
    /// Only a CD holds such blocks.
    bool isRaw() const { return hasAudio() || hasMode2(); }
};

}  // namespace tovan::recorder
