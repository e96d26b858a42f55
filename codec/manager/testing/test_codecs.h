#pragma once

#include "platform/base/guid.h"

/// The codecs of "TestCodecs.dll". Their decoders name themselves by their formats.
namespace tovan::test_codecs {

inline constexpr GUID kFirst = "{7E57C0DE-0001-4000-8000-000000000001}"_guid;
inline constexpr GUID kSecond = "{7E57C0DE-0002-4000-8000-000000000001}"_guid;
inline constexpr GUID kNamed = "{7E57C0DE-0003-4000-8000-000000000001}"_guid;
inline constexpr GUID kHandler = "{7E57C0DE-0004-4000-8000-000000000001}"_guid;
inline constexpr GUID kThrowsWhenUsed = "{7E57C0DE-0005-4000-8000-000000000001}"_guid;
inline constexpr GUID kThrowsWhenMade = "{7E57C0DE-0006-4000-8000-000000000001}"_guid;

/// A component reports this event to its callback when it makes a decoder.
inline constexpr unsigned kDecoderMade = 42;

}  // namespace tovan::test_codecs
