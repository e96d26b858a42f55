#pragma once

#include "platform/base/types.h"

/// How a person chooses an encoder. Projects and settings hold these numbers.
namespace tovan {

enum EncoderType : LONG {
    ENCODER_MP3 = 3,
    ENCODER_WAV = 4,
    ENCODER_WMA = 5,
    ENCODER_OGG = 12,
    ENCODER_ACC = 13,
    ENCODER_AC3 = 14,
    ENCODER_FLAC = 15,
    ENCODER_MP3PRO = 16,
};

/// One of five steps, with a variable bit rate or without.
enum EncoderQuality : DWORD {
    QUALITY_BEST = 0x02000000,
    QUALITY_BETTER = 0x01000000,
    QUALITY_GOOD = 0x00100000,
    QUALITY_NORMAL = 0x00200000,
    QUALITY_POOR = 0x00400000,
    QUALITY_ENABLE_VBR = 0x08000000,
};

}  // namespace tovan
