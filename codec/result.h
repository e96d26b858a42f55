#pragma once

#include <new>

#include "platform/base/hresult.h"
#include "platform/base/last_error.h"

namespace tovan {

/// How a call to a codec object ended. A codec that fails on a file answers with fileFailure().
enum class CodecResult : std::uint32_t {
    ok = 0,
    failed = 1,
    outOfMemory = 2,
    unknown = 3,
    invalidArgument = 4,
    notInstalled = 6,
    badIndex = 8,
    /// A sink that leaves an event to the others.
    notHandled = 18,
    noCodecForFile = 1200,
    noNamedCodec = 1201,
    noInterface = static_cast<std::uint32_t>(E_NOINTERFACE),
    nullPointer = static_cast<std::uint32_t>(E_POINTER),
};

/// One of the codes of last_error.h as the result of a codec.
constexpr CodecResult fileFailure(DWORD code) {
    return static_cast<CodecResult>(HRESULT_FROM_WIN32(code));
}

/// What a codec's result means to who asked for a file: one of the codes of last_error.h.
DWORD lastErrorOf(CodecResult result);

/// Runs what may throw where nothing may be thrown, and answers with its result. Codecs throw
/// their result as a bare number.
template <class Function>
CodecResult guarded(Function&& function) noexcept {
    try {
        return function();
    } catch (CodecResult result) {
        return result;
    } catch (std::uint32_t code) {
        return static_cast<CodecResult>(code);
    } catch (...) {
        return CodecResult::outOfMemory;
    }
}

}  // namespace tovan
