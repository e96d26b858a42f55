#pragma once

#include <cstdint>

#include "platform/com/com_ptr.h"

namespace tovan {

/// Which disc an IDiscQv of either engine tells of.
struct IDiscReadingQv : IUnknown {
    /// Another one once another disc is in, or it holds something else; 0 without a disc.
    virtual HRESULT get_Reading(std::uint64_t* reading) = 0;
};
template <>
inline constexpr GUID idOf<IDiscReadingQv> = "{B2C9E0F4-5D17-4E63-9A8B-7F31D60C2E95}"_guid;

/// Whether no other disc has come in since the first of them was read.
inline bool isSameDisc(IUnknown* one, IUnknown* other) {
    const auto readingOf = [](IUnknown* disc) {
        std::uint64_t reading = 0;
        if (const auto known = ComPtr(disc).query<IDiscReadingQv>()) known->get_Reading(&reading);
        return reading;
    };
    const std::uint64_t reading = readingOf(one);
    return reading != 0 && reading == readingOf(other);
}

}  // namespace tovan
