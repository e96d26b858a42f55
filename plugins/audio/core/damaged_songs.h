#pragma once

#include <functional>
#include <string>
#include <vector>

namespace tovan::brantor {

/// Those among the songs that nothing can play, in their order: they are empty or cut off, or hold
/// no sound. What no codec here knows, and what is protected, another player may still play.
/// `goesOn` hears how far it is, and can end it. Any thread may call this.
std::vector<std::u16string> damagedAmong(const std::vector<std::u16string>& songs,
                                         const std::function<bool(int percent)>& goesOn);

}  // namespace tovan::brantor
