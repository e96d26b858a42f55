#pragma once

#include <string_view>
#include <vector>

#include "outside/codecs/media.h"

/// The pages of Ogg files (RFC 3533).
namespace tovan::codecs {

/// The files that one holds. An Ogg file may be a chain of any number, one behind the other, as in
/// recorded broadcasts: each link has headers, a clock, a coding and a sampling rate of its own.
/// All other files are a single one.
std::vector<ByteRange> linksOf(std::u16string_view path);

/// Whether an Ogg file, or a link, ends too early.
bool isOggCut(const MediaFile& file, std::int64_t size);

}  // namespace tovan::codecs
