#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/drives/burn_library.h"
#include "outside/recorder/drives/burn_target.h"

/// Session-at-once by MMC-5's own commands (SEND CUE SHEET, 6.33), for the CDs that libburn cannot
/// write: it knows no mode 2, and breaks off at the last official block.
namespace tovan::recorder {

/// Writes all sessions to a CD that is not closed. The recording has been through adaptToCd().
void masterCd(BurnTarget& target, Recording& recording, const WriteOptions& options,
              BurnTurn& turn);

}  // namespace tovan::recorder
