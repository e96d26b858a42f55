#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// A disc's description as lines of text: a name, a blank and a value each. Lines with unknown
/// names are passed over, so that later versions can add some.
std::string describe(const Disc& disc, std::span<const TrackForm> forms = {});
/// Nothing when this is no such text, or tells of tracks that cannot be.
std::optional<Disc> readDescription(std::string_view text, std::vector<TrackForm>* forms = nullptr);

}  // namespace tovan::recorder
