#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The library "gvxwapi.dll": rewritable discs to which files are added one by one, as to a folder.
/// Such a disc is an ordinary data disc that any computer reads at any time; whatever is added
/// makes it grow. Its entries have names.
namespace tovan::packet_writing {

/// "GvxCommand" carries out "FORMAT D:", which makes the disc empty and ready for files, or
/// "MAKECOMPATIBLE D:", after which it is an ordinary data disc. Returns when it is done; 0 when it
/// cannot be.
using GvxCommandEntry = int(std::u16string_view command);

/// First word: the disc takes files this way.
inline constexpr std::uint32_t kTakesFiles = 0x800;

/// "GvxStatus" tells how a disc was prepared; false when there is none. The second word would hold
/// what keeps a disc from taking files, and no disc of ours has such trouble.
using GvxStatusEntry = bool(char16_t letter, std::uint32_t& first, std::uint32_t& second);

/// "GvxAdd" puts files and whole folders into the root of the disc. A name that is taken there gets
/// a number, so nothing is replaced. Returns when it is done, or stopped: until all is written, the
/// disc shows nothing of it.
enum class Added : int {
    /// It could not be written, or there was nothing to be had, so the disc is as it was.
    nothing = 0,
    /// But for those that are lacking.
    all = 1,
    /// There is no room for all.
    tooMuch = 2,
    stopped = 3,
    /// The disk of a disc that is an image.
    diskFull = 4,
};
/// Called now and then; false stops the work. There is no total until writing has begun.
using GoesOn = std::function<bool(std::uint32_t done, std::uint32_t total)>;
/// `lacking` are the files that are not on the disc since they were gone, changed or unreadable
/// when their turn came. They keep no others from it. `newNames` are those with a number.
using GvxAddEntry = Added(char16_t letter, std::span<const std::u16string> paths,
                          const GoesOn& goesOn, std::vector<std::u16string>& lacking,
                          std::vector<std::u16string>& newNames);

}  // namespace tovan::packet_writing
