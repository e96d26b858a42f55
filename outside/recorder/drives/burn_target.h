#pragma once

#include <memory>
#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/drives/device.h"

namespace burn {
struct burn_drive;
}

namespace tovan::recorder {

/// The first blocks that a disc has got from a recording, by which it is told from any other.
class Beginning {
  public:
    /// Fills up while the recording is read. None where nobody can tell where it will begin.
    static std::shared_ptr<const Beginning> of(Recording& recording, const Disc& before);
    Beginning(std::uint32_t block, std::span<const std::byte> data)
        : block_(block), bytes_(data.begin(), data.end()) {}

    /// What lies in its place on the disc that is in. Silence, zeros and what cannot be read prove
    /// nothing, nor does other sound: old units do not find the same block twice.
    enum class Found { nothing, itself, other };
    Found lookFor(Device& device) const;

  private:
    class Source;
    Beginning(std::uint32_t block, const NewTrack& track)
        : block_(block), isAudio_(track.track.audio), isRaw_(isAudio_ || track.form.mode2) {}

    bool isSound(std::span<const std::byte> found) const;
    bool isData(std::vector<std::byte> found) const;

    const std::uint32_t block_;
    const bool isAudio_ = false;
    const bool isRaw_ = false;
    std::vector<std::byte> bytes_;
};

/// The disc that a change is about, in the grabbed unit that had it when the work began. A tray can
/// be forced open, and a unit that hangs meanwhile tells of it late, or tells somebody else. So all
/// that erases, formats, writes or closes after any wait gets its way to the disc from here, and no
/// other disc is touched.
class BurnTarget {
  public:
    /// `before` is what `reader` has just found, and `number` the disc's number right before that.
    BurnTarget(burn::burn_drive* drive, Device& device, DiscReader& reader, const Disc& before,
               std::uint64_t number)
        : drive(drive), device(device), reader(reader), before(before), number_(number) {}

    /// Both throw `discGone` when another disc is in, and so does the first command after a change.
    Mmc unit();
    std::unique_ptr<BlockWriter> writer(bool fast = false);
    void refuseOther();
    /// Right before the first block, once the job's owner agrees. From then on the disc is no
    /// longer the one from before, but that which begins so.
    void beginWriting(std::shared_ptr<const Beginning> beginning, Progress& progress);

    /// Looks at the disc anew, however little the unit tells: whether it is the one from before.
    bool isAsBefore();
    void setWritten(std::shared_ptr<const Beginning> written) { written_ = std::move(written); }
    /// Whether this, which is in now, must be another disc.
    bool isOther(const Disc& now) const;

    burn::burn_drive* const drive;
    Device& device;
    DiscReader& reader;
    const Disc& before;

  private:
    void findWritten();

    std::uint64_t number_;
    std::shared_ptr<const Beginning> written_;
};

}  // namespace tovan::recorder
