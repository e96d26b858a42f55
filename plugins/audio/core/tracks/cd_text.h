#pragma once

#include "plugins/audio/core/tracks/track.h"
#include "plugins/framework/plugin_host.h"

/// Which of the two blocks of CD-Text gets what.
namespace tovan::brantor {

/// The setting, which counts only where that block can hold the user's language.
bool IsDoubleByteCDText(const plugin::PluginHost& host);

/// The one that the user reads: in the Far East the double-byte one, unless only the other has a
/// title.
CdText CdTexts::*blockForUser(const CdTexts& texts);
/// In the block that can hold it; the other one is empty.
CdTexts inFittingBlock(const CdText& text);
/// What is recorded: one block, filled up from the other as far as it can hold that, and then from
/// the defaults.
CdTexts toRecord(const CdTexts& texts, bool doubleByte, const CdText& defaults);
/// The first of the texts that is left out when the others are recorded; empty when none is. What
/// becomes of those, the engine tells.
std::u16string firstLeftOut(const CdTexts& texts, bool doubleByte);

}  // namespace tovan::brantor
