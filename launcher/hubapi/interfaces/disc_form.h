#pragma once

namespace tovan {

/// What stands for a disc in a drive. Without a recorder, discs are image files, and most texts
/// about discs, drives and speeds would be untrue.
enum class DiscForm { real, image };

/// In the language libraries, the words for image files have the number of those for discs, plus
/// this. In skins, ".image" stands before the end of their name.
inline constexpr int kTextOfImage = 100'000;

}  // namespace tovan
