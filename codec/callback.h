#pragma once

#include "codec/properties.h"

namespace tovan {

/// Hears what codecs report. A sink that leaves an event to others answers notHandled.
struct ICodecCallback : ICodecObject {
    virtual CodecResult CallbackFirst(DWORD event, ICodecProperties* details) = 0;
    virtual CodecResult CallbackSecond(DWORD event, ICodecProperties* details) = 0;
};
template <>
inline constexpr GUID idOf<ICodecCallback> = "{42133CDB-B7CF-42B3-9A96-9D07F6A40698}"_guid;

/// What an event's details tell afterwards.
inline constexpr DWORD kSinksThatHandled = 0x020000E8;
inline constexpr DWORD kLastSinkResult = 0x020000E9;

}  // namespace tovan
