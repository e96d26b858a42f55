#pragma once

#include "codec/codecs.h"
#include "outside/codecs/formats.h"

namespace tovan::codecs {

/// The installed codec of a format.
ComPtr<ICodecComponent> makeCodec(const Format& format);

}  // namespace tovan::codecs
