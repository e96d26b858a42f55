#pragma once

#include <memory>

#include "engine/builds.h"
#include "engine/interfaces/packet_copy.h"
#include "platform/com/object.h"

namespace tovan::engine {

/// Works with discs that take files like any other drive. A component of its own prepares them.
class ZelDataTask : public ComObject<Build::ZelDataTask, IPacketCopyQv> {
  public:
    HRESULT LaunchFormat(std::u16string_view drivePath) override;
    HRESULT LaunchMakeCompatible(std::u16string_view drivePath) override;
    HRESULT LaunchFileOperation(LONG owner, const SAFEARRAY& files,
                                std::u16string_view drivePath) override;
    HRESULT get_CopyResult(HRESULT* result) override;

  private:
    /// The copy may outlive the task.
    std::shared_ptr<HRESULT> copyResult_ = std::make_shared<HRESULT>(S_OK);
};

}  // namespace tovan::engine
