#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/interfaces/ostrel_lib.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::brantor {

struct SourceTrack {
    /// On the disc, from 1; data tracks count too.
    LONG number = 0;
    /// "02 - Paper moon": in the list, and as the name of its file.
    std::u16string label;
    LONG seconds = 0;
    std::vector<std::pair<TrackTagType, std::u16string>> tags;

    bool operator==(const SourceTrack&) const = default;
};

/// An audio CD as far as it can be converted. What it has no name for has the user's word for an
/// unknown one.
struct SourceDisc {
    std::u16string artist;
    std::u16string album;
    /// For its files. Untitled discs have different ones.
    std::u16string folder;
    /// Of its music.
    LONG seconds = 0;
    std::vector<SourceTrack> tracks;
    /// It is an image of files that are better than a CD.
    bool isFromFinerSound = false;

    bool operator==(const SourceDisc&) const = default;
};

/// Nothing without a disc, or when that has no audio.
std::optional<SourceDisc> readSourceDisc(const plugin::PluginHost& host,
                                         const ComPtr<Ostrel::IDiscQv>& disc);

}  // namespace tovan::brantor
