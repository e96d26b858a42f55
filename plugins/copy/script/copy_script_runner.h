#pragma once

#include <optional>
#include <string>

#include "platform/base/hresult.h"
#include "platform/script/active_script.h"
#include "platform/system/modules.h"
#include "platform/window/procedure.h"

namespace tovan::caddeck {

struct ScriptFault {
    /// From 1
    DWORD line = 0;
    std::u16string description;
};

/// One run of a copy script, on a thread of its own, while a dialog offers to cancel it.
class CopyScriptRunner {
  public:
    CopyScriptRunner(std::u16string scriptPath, std::u16string sourcePath)
        : scriptPath_(std::move(scriptPath)), sourcePath_(std::move(sourcePath)) {}

    /// Returns when the script has ended; whether it went well. `library` has the dialog.
    bool Run(HMODULE library, HWND owner);

    /// E_ABORT when it was cancelled, E_FAIL after an error while it ran.
    HRESULT result() const { return result_; }
    /// As a script that went well has left it.
    const std::u16string& sourcePath() const { return sourcePath_; }
    /// None when the failure was not the script's own.
    const std::optional<ScriptFault>& fault() const { return fault_; }

  private:
    HRESULT execute(const ComPtr<IActiveScript>& engine);

    const std::u16string scriptPath_;
    std::u16string sourcePath_;
    HRESULT result_ = S_OK;
    std::optional<ScriptFault> fault_;
};

}  // namespace tovan::caddeck
