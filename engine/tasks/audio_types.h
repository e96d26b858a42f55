#pragma once

#include <algorithm>

#include "engine/interfaces/engine_types.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"

/// Kinds of audio files by their extensions. Files and encoders have the same numbers.
namespace tovan::engine {

inline constexpr std::pair<std::u16string_view, AudioFileType> kAudioExtensions[] = {
    {u".mp3", AFT_MP3},
    {u".wav", AFT_WAV},
    {u".wma", AFT_WMA},
    {u".m4a", AFT_M4A},
    {u".mp4", AFT_M4A},
    {u".ogg", AFT_OGG},
    {u".aac", AFT_AAC},
    {u".ac3", AFT_AC3},
    {u".flac", AFT_FLAC},
    // No number is their own: they get that of their container, or of other plain samples.
    {u".oga", AFT_OGG},
    {u".opus", AFT_OGG},
    {u".aiff", AFT_WAV},
    {u".aif", AFT_WAV},
    {u".mpa", AFT_MP3},
    {u".mpga", AFT_MP3},
};

inline AudioFileType audioTypeOf(std::u16string_view path) {
    for (const auto& [known, type] : kAudioExtensions) {
        if (hasExtension(path, known)) return type;
    }
    return AFT_Unknown;
}

inline std::u16string_view extensionFor(EncoderType encoder) {
    for (const auto& [extension, type] : kAudioExtensions) {
        if (static_cast<LONG>(type) == encoder) return extension;
    }
    return u".mp3";
}

}  // namespace tovan::engine
