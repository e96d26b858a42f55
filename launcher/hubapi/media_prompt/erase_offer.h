#pragma once

#include <string>

#include "engine/interfaces/disc_fate.h"

namespace tovan::launcher {

/// The task that has the drive has found a disc there and asks about it: all that is on the screen
/// then speaks of that disc.
void showDiscIn(std::u16string_view drive);

struct EraseOffer {
    /// A quick erase will not do.
    bool fully = false;
    /// The task erases the disc itself.
    bool onlyAsks = false;
    /// What the user should know of the disc before they decide.
    std::u16string note;
};

/// Names what is on the disc in a drive, an IDriveQv of either engine, and asks whether it may be
/// erased; whatever speaks against it is told, as when the disc would still be too small. The tray
/// is locked before the question, and only the disc that was in it then is erased: by the task that
/// asks for it, once nothing else can stop its recording, and at once where there is none. After a
/// yes the tray stays locked. Throws E_INVALIDARG for what is no drive.
bool offerErase(IUnknown* drive, const EraseOffer& offer = {});

struct DiscContents {
    /// May be empty.
    std::u16string name;
    std::u16string medium;
    int sessions = 1;
    /// Also 0 where recordings were broken off or left open: nothing tells how much they take.
    int kilobytes = 0;
    /// Only a full erase is offered for such a disc.
    bool isBlank = false;
};
/// "“Holiday 2019”, 3 sessions, 640 MB"
std::u16string describe(const DiscContents& contents);

/// Which program has a drive, if that is known.
struct DriveUse {
    std::u16string drive;
    std::u16string program;
};
/// Why a disc was not erased, and whether it still has its content. It is to blame only where the
/// drive has tried.
std::u16string eraseFailure(HRESULT result, DiscFate fate, const DriveUse& use);

}  // namespace tovan::launcher
