#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/base/guid.h"
#include "platform/base/hresult.h"

namespace tovan {
class File;
}

namespace tovan::launcher {

/// A saved project (".zembo", formerly ".tovan"): the plug-in's own file behind a header of 24
/// bytes, which are the magic 0xBB00BB00, the version 1 and the task's GUID, all little-endian.
class TaskFile {
  public:
    static constexpr std::size_t kHeaderSize = 24;

    // Failures. GetLastError() has the reason for all but the last.
    static constexpr HRESULT kCannotOpenSource = static_cast<HRESULT>(0xE0000001);
    static constexpr HRESULT kCannotCreate = static_cast<HRESULT>(0xE0000002);
    static constexpr HRESULT kCannotCopy = static_cast<HRESULT>(0xE0000003);
    static constexpr HRESULT kCannotOpen = static_cast<HRESULT>(0xE0000011);
    static constexpr HRESULT kCannotCreateTemporary = static_cast<HRESULT>(0xE0000012);
    static constexpr HRESULT kNoTaskFile = static_cast<HRESULT>(0xE0000013);

    /// Whether a file is one, whatever it is called.
    static bool isOne(std::u16string_view path);
    /// Wraps the plug-in's file. After a failure the destination is as it was, also when it is not
    /// wanted any more once it is written.
    [[nodiscard]] static HRESULT Save(const GUID& taskId, std::u16string_view sourcePath,
                                      std::u16string_view destinationPath,
                                      const std::function<bool()>& isWanted = {});
    /// Unwraps it into a temporary file, which the caller deletes; with `headerOnly` that stays
    /// empty. A failure leaves no file and changes neither result.
    [[nodiscard]] static HRESULT Load(std::u16string_view taskFilePath, std::u16string& tempPath,
                                      GUID& taskId, bool headerOnly = false);

  private:
    static bool CopyRest(File& source, File& destination);
};

}  // namespace tovan::launcher
