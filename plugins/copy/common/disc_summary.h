#pragma once

#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// What a new disc has to take.
struct SpaceNeeded {
    LONG kilobytes = 0;
    /// How the launcher's gauge measures it, with the kind of disc where only one will do.
    LONG style = BBST_RecordByte;
};
void showInGauge(const TaskHost& host, const Drive& recorder, const SpaceNeeded& space);
/// Why that drive, if it makes images, can make none so large: none is larger than a disc of its
/// kind. Of a real drive the disc tells.
std::optional<Failure> tooLargeForImage(const plugin::PluginHost& host, const Drive& recorder,
                                        const SpaceNeeded& space);

/// What a drive holds, in words.
struct DiscSummary {
    /// "Audio CD".
    std::u16string title;
    /// Its name, and below that how much is on it.
    std::u16string text;
    /// All in one line.
    std::u16string line;
    /// The path of a disc that is one.
    std::u16string image;
    /// Why that cannot be used, and what its user can do. Then there are no other words for it.
    std::u16string problem;
    /// Whether there is something to copy.
    bool hasContent = false;
    bool fitsIso = true;
    /// How much of a usual blank disc its copy fills.
    LONG percent = 0;
    SpaceNeeded space;

    /// For pages on which the path stands nowhere else.
    std::u16string lineWithImage() const;
};

/// What is on a disc, or in an image that nobody has put into a drive.
struct DiscContent {
    MediaLogicalType type = MLT_NoMedia;
    bool incomplete = false;
    /// "DVD"; empty for an image that does not name one.
    std::u16string_view medium;
    std::u16string name;
    LONG tracks = 0;
    LONG kilobytes = 0;
};
/// All in one line: "Audio CD, Second summer, 12 tracks, 48:10".
std::u16string describeContent(const plugin::PluginHost& host, const DiscContent& content);

/// Empty without a drive. Of a disc with which another task works, it tells only that.
DiscSummary summarize(const TaskHost& host, const Drive& drive);
DiscSummary summarize(const plugin::PluginHost& host, const Disc& disc);
/// In the one place that a page has for what an original holds, or for why it cannot be used.
void showContent(const TaskHost& host, std::u16string_view contentId, std::u16string_view problemId,
                 const std::u16string& content, const std::u16string& problem);
/// Whether a disc is measured by its time.
constexpr bool isMostlySound(MediaLogicalType content) {
    return content == MLT_Audio || content == MLT_CDExtra;
}
/// The engine gives the size of discs as if their blocks of sound held data.
LONG secondsOfSound(LONG kilobytes);
/// "48:10" or "120 MB"; empty where nothing tells it.
std::u16string describeSize(const plugin::PluginHost& host, MediaLogicalType content,
                            LONG kilobytes);
/// Where the disc goes that is recorded as an image.
std::u16string describeNewImage(const plugin::PluginHost& host);
/// The line below a recorder's box.
std::u16string describeTarget(const TaskHost& host, const Drive& recorder);

}  // namespace tovan::caddeck
