#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>

#include "platform/base/guid.h"

namespace tovan::codecs {

/// How files of a format are written.
struct Encoding {
    const char* encoder;
    const char* container;
    /// Of the container, as "name=value".
    const char* options = "";
    const char* encoderOptions = "";
    /// For each step of EncoderQuality, in bits a second. Empty for a format without a choice.
    std::array<int, 5> bitRates{};
    /// The same steps on the encoder's own scale, for a variable bit rate.
    std::optional<std::array<float, 5>> variable;
    bool alwaysVariable = false;
    /// Silence in front, in samples, that players of the format leave out.
    int leadIn = 0;
    /// Silence behind the music, in samples, without which decoders lack a part of its end.
    int leadOut = 0;
    /// A frame that players leave out leads up to the music. The encoder would take an abrupt
    /// beginning for a transient, and songs that were cut from one recording would click.
    bool runsUp = false;
    /// The container has no place for tags, so they go before all else.
    bool tagsInFront = false;
};

/// A kind of file, and the codec class that stands for it.
struct Format {
    GUID classId;
    std::u16string_view extension;
    /// The engine finds out by these words what can be read and written.
    std::u16string_view names;
    std::optional<Encoding> encoding;
};

std::span<const Format> formats();

}  // namespace tovan::codecs
