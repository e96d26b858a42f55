/*
 * Translates a codec's result into a code of last_error.h, with ERROR_INVALID_DATA for whatever
 * has no counterpart.
 */
#include "codec/result.h"

namespace tovan {

DWORD lastErrorOf(CodecResult result) {
    switch (result) {
        case CodecResult::ok:
            return ERROR_SUCCESS;
        case CodecResult::outOfMemory:
            return ERROR_NOT_ENOUGH_MEMORY;
        case CodecResult::invalidArgument:
            return ERROR_INVALID_PARAMETER;
        case CodecResult::notInstalled:
            return ERROR_MOD_NOT_FOUND;
        case CodecResult::noCodecForFile:
        case CodecResult::noNamedCodec:
            return ERROR_NOT_SUPPORTED;
        default:
            const auto code = static_cast<DWORD>(result);
            // Wrapping the low 16 bits again shows whether fileFailure made the value: 0x80070005
            // gives 5, but 0x80004002 would become 0x80074002 and doesn't match.
            return fileFailure(code & 0xFFFF) == result ? code & 0xFFFF : ERROR_INVALID_DATA;
    }
}

}  // namespace tovan
