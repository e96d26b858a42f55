#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/device.h"

/// What is done to the disc in a grabbed unit, other than recording it.
namespace tovan::recorder {

/// A grabbed unit and what was in it when the work began.
struct BurnTarget {
    burn::burn_drive* drive = nullptr;
    Device& device;
    DiscReader& reader;
    const Disc& before;
};

/// The first blocks of a medium that is written anywhere.
void writeHead(burn::burn_drive* drive, std::span<const std::byte> head, BurnTurn& turn);
/// New discs of some kinds cannot be written before they are formatted, nor a DVD+RW whose format
/// was ended halfway. Whether this was one. Throws `notBlank` when another disc has come in
/// meanwhile. `ifBrokenOff` is what a used disc counts as from then on.
bool formatIfNeeded(const BurnTarget& target, BurnTurn& turn, DiscFate ifBrokenOff);
void eraseDisc(const BurnTarget& target, bool quick, BurnTurn& turn);
/// For a CD-RW that was blank until its recording was broken off: makes it blank again. A table of
/// contents that came first lists all the files, and behind the break lies whatever was there
/// before, which nobody could tell from them. A disc that was taken away stays as it is.
void withdrawTracks(Device& device, Progress& progress);
/// Ends the disc as it is.
void closeDisc(burn::burn_drive* drive, const Disc& disc, BurnTurn& turn);

}  // namespace tovan::recorder
