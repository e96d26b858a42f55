#pragma once

#include <optional>

#include "outside/packet_writing/packet_writing.h"
#include "platform/system/modules.h"

namespace tovan::engine {

/// An entry of the packet-writing component; null when that is missing.
template <class Function>
Function* packetWriting(const char* name) {
    return entry<Function>(LoadLibrary(u"gvxwapi.dll"), name);
}

/// Whether the disc in a drive was formatted to take files one by one; nothing when it cannot be
/// read. Reads a block of it.
inline std::optional<bool> takesFiles(char16_t letter) {
    auto* const status = packetWriting<packet_writing::GvxStatusEntry>("GvxStatus");
    std::uint32_t first = 0;
    std::uint32_t second = 0;
    if (!status || !status(letter, first, second)) return std::nullopt;
    return (first & packet_writing::kTakesFiles) != 0;
}

}  // namespace tovan::engine
