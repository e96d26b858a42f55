#pragma once

#include "engine/builds.h"
#include "platform/com/object.h"

namespace tovan::engine {

/// Works with discs that take files like any other drive. A component of its own prepares them.
class ZelDataTask : public ComObject<Build::ZelDataTask> {
  public:
    HRESULT LaunchFormat(std::u16string_view drivePath) override;
    HRESULT LaunchMakeCompatible(std::u16string_view drivePath) override;
    HRESULT LaunchFileOperation(LONG owner, const SAFEARRAY& files,
                                std::u16string_view drivePath) override;
};

}  // namespace tovan::engine
