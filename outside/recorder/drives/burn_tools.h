#pragma once

#include "outside/recorder/disc.h"
#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/device.h"

/// What is done to the disc in a grabbed unit, other than recording it.
namespace tovan::recorder {

/// New discs of some kinds cannot be written before they are formatted, nor a DVD+RW whose format
/// was ended halfway. Whether this was one.
bool formatIfNeeded(burn::burn_drive* drive, Device& device, BurnTurn& turn);
void eraseDisc(burn::burn_drive* drive, Device& device, const Disc& disc, bool quick,
               BurnTurn& turn);
/// Ends the disc as it is.
void closeDisc(burn::burn_drive* drive, const Disc& disc, BurnTurn& turn);

}  // namespace tovan::recorder
