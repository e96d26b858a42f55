#pragma once

#include <string>

#include "platform/com/com_ptr.h"

namespace tovan {

/// Every task of either engine tells which file or folder keeps it waiting, because a disk sleeps
/// or is out of reach: one that its present run reads.
struct IAwaitedFileQv : IUnknown {
    virtual HRESULT get_AwaitedFile(std::u16string* path) = 0;
};
template <>
inline constexpr GUID idOf<IAwaitedFileQv> = "{91F4D3A6-7C08-4E5B-A2D9-3B6E80C1F547}"_guid;

/// Mostly empty.
inline std::u16string awaitedFile(IUnknown* task) {
    std::u16string path;
    if (const auto waiting = ComPtr(task).query<IAwaitedFileQv>()) waiting->get_AwaitedFile(&path);
    return path;
}

}  // namespace tovan
