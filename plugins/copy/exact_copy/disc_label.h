#pragma once

#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "plugins/copy/common/titles.h"

namespace tovan::caddeck {

/// What the label of a copy says. It is read while the original is still in the drive.
struct DiscLabel {
    struct Track {
        Titles titles;
        LONG blocks = 0;
    };

    static DiscLabel of(const Disc& disc);
    /// Starts the label program, if there is one.
    void launch(const plugin::PluginHost& host, IHubDiscLabeler& labeler) const;

    MediaLogicalType content = MLT_None;
    std::u16string volumeLabel;
    Titles titles;
    /// Only those with sound.
    std::vector<Track> tracks;
    LONG usedBlocks = 0;
};

}  // namespace tovan::caddeck
