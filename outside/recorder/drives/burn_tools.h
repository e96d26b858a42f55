#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/burn_target.h"

/// What is done to the disc in a grabbed unit, other than recording it.
namespace tovan::recorder {

/// Waits until the unit has room, or the job shall end.
void write(BlockWriter& writer, std::uint32_t block, std::span<const std::byte> blocks,
           BurnTurn& turn);
/// The first blocks of a medium that is written anywhere.
void writeHead(BurnTarget& target, std::span<const std::byte> head, BurnTurn& turn);
/// New discs of some kinds cannot be written before they are formatted, nor a DVD+RW whose format
/// was ended halfway. Whether this was one. Throws `notBlank` when another disc has come in
/// meanwhile. `ifBrokenOff` is what a used disc counts as from then on.
bool formatIfNeeded(BurnTarget& target, BurnTurn& turn, DiscFate ifBrokenOff);
void eraseDisc(BurnTarget& target, bool quick, BurnTurn& turn);
/// For a CD-RW that was blank until its recording was broken off: makes it blank again. A table of
/// contents that came first lists all the files, and behind the break lies whatever was there
/// before, which nobody could tell from them. A disc that was taken away stays as it is, and so
/// does any other.
void withdrawTracks(BurnTarget& target, Progress& progress);
/// Ends the disc as it is. One to which files are added one by one takes no more of them.
void closeDisc(BurnTarget& target, BurnTurn& turn);

}  // namespace tovan::recorder
