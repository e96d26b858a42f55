#include "platform/base/debug.h"

#include <cstdio>

#include "platform/base/text.h"

namespace tovan {

void OutputDebugString(std::u16string_view text) {
    std::fputs(toUtf8(text).c_str(), stderr);
}

void AllocConsole() {
    std::setvbuf(stdout, nullptr, _IONBF, 0);
}

}  // namespace tovan
