#pragma once

#include <stop_token>
#include <string>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// What is on a disc, as HTML: folder by folder, each file with its size and the day when it was
/// written. Cut short on a request to stop.
std::string fileListing(const FileList& files, const std::stop_token& stop);

/// A page for browsers, in UTF-8, around a listing.
std::string fileReport(std::string_view listing, std::u16string_view title);

}  // namespace tovan::engine
