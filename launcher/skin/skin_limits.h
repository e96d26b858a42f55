#pragma once

#include <cstddef>
#include <cstdint>

/// What a skin may ask for; docs/skins.md lists the same. A package comes from anybody, and must
/// not take the machine's memory or time.
namespace tovan::launcher::skin_limit {

/// In bytes. It is kept in memory.
inline constexpr std::uint64_t kPackageSize = 32 << 20;
/// In bytes: one XML file, and all included ones together.
inline constexpr std::uint32_t kXmlSize = 1 << 20;
inline constexpr int kIncludes = 500;
/// Elements inside each other.
inline constexpr int kDepth = 16;
inline constexpr int kElements = 5000;
/// The same in one view or section, and so the windows of a view.
inline constexpr int kElementsOfView = 500;
inline constexpr std::size_t kTextLength = 4096;
inline constexpr int kToolbarButtons = 64;

/// In units: of one picture, and of an image that is painted whole. Of a larger one, as of a window
/// that is larger than its frame, only what can be seen is painted.
inline constexpr std::int64_t kArea = 2048 * 2048;
/// Of all pictures together. Large files and drawings with many shapes count as more.
inline constexpr std::int64_t kPicturePixels = 32 << 20;
/// Of the image lists of all toolbars and trees, which are copies. Each image counts as some more.
inline constexpr std::int64_t kListedPixels = 8 << 20;
/// Of the outline of a picture. A more ragged one counts as its bounds.
inline constexpr std::size_t kOutlineRects = 4096;
/// Of the backgrounds that the windows of a frame keep; at least so many times the frame's own.
inline constexpr std::int64_t kCachedPixels = 32 << 20;
inline constexpr int kCachedLayers = 12;

}  // namespace tovan::launcher::skin_limit
