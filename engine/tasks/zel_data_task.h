/*
 * Lets clients prepare discs for packet writing, ask whether a disc takes files, and copy files to
 * it. A copy goes on after LaunchFileOperation has returned: clients watch get_Copying and
 * get_Percent, may call Cancel, and read the result and the lists once it has ended. These calls
 * share one Copy, which the next operation replaces.
 */
#pragma once

#include <atomic>
#include <memory>
#include <stop_token>
#include <string>
#include <vector>

#include "engine/builds.h"
#include "engine/interfaces/packet_copy.h"
#include "engine/interfaces/task_errors.h"
#include "platform/com/object.h"

namespace tovan::engine {

/// Works with discs that take files like any other drive. A component of its own prepares them.
class ZelDataTask : public ComObject<Build::ZelDataTask, IPacketCopyQv> {
  public:
    HRESULT LaunchFormat(std::u16string_view drivePath) override;
    HRESULT LaunchMakeCompatible(std::u16string_view drivePath) override;
    HRESULT LaunchFileOperation(LONG owner, const SAFEARRAY& files,
                                std::u16string_view drivePath) override;
    HRESULT TakesFiles(std::u16string_view drivePath, const std::function<bool()>& goesOn,
                       VARIANT_BOOL* takes) override;
    HRESULT get_Copying(VARIANT_BOOL* copying) override;
    HRESULT get_CopyResult(HRESULT* result) override;
    HRESULT get_LackingFiles(SAFEARRAY* paths) override;
    HRESULT get_NewNames(SAFEARRAY* names) override;
    HRESULT get_Percent(LONG* percent) override;
    HRESULT Cancel() override;

    struct Copy {
        bool isRunning = false;
        // Remains the result of an operation that ends before its work begins, as when the drive
        // is already in a task.
        HRESULT result = task_error::driveBusy;
        std::vector<std::u16string> lacking;
        std::vector<std::u16string> newNames;
        // This and isWriting are atomic because the work sets them aside while the task's side
        // reads them.
        std::atomic<int> percent = 0;
        std::atomic<bool> isWriting = false;
        std::stop_source stop;
    };

  private:
    /// It may outlive the task.
    std::shared_ptr<Copy> copy_ = std::make_shared<Copy>();
};

}  // namespace tovan::engine
