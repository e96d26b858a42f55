#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "engine/interfaces/refused_image.h"
#include "plugins/framework/run_texts.h"

/// What is said when a run fails.
namespace tovan::ferrow {

/// Nothing for the user's own decision. `destination` is named to them, `neededKB` is what did not
/// fit, and `fate` what earlier tries have made of the disc.
std::optional<plugin::Failure> startFailure(const plugin::PluginHost& host, HRESULT code,
                                            const ComPtr<Quillet::IDriveQv>& drive,
                                            std::u16string_view destination, LONG neededKB,
                                            DiscFate fate);

/// For a recording that had begun. One that adds to a loaded disc cannot be tried again. `culprit`
/// is what the engine could not use.
plugin::Failure recordingFailure(const plugin::PluginHost& host, IUnknown* drive, HRESULT code,
                                 StartDiscTaskType phase, DiscFate fate, bool isDiscLoaded,
                                 const UnusableFile& culprit);

}  // namespace tovan::ferrow
