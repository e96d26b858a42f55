#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "launcher/app/start_request.h"
#include "platform/system/shared_objects.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

/// One launcher runs for each user. A later start hands its request over to that one and ends.
class SingleInstance {
  public:
    static constexpr std::u16string_view kMutexName = u"Mavelin33";
    static constexpr std::u16string_view kWriterMutexName = u"Mavelin33 ShareMemory Mutex";

    enum class Outcome { first, handedOver, noAnswer, pathTooLong, onOtherDisplay };

    /// Becomes the first instance, or hands over to it. One that is still starting or already
    /// ending has no frame yet or any more; that is waited out.
    Outcome claimOrHandOver(const StartRequest& request);
    /// The first instance has started. Files have waited for that: a frame that is busy selecting
    /// its first task would drop them.
    void beginTakingFiles() { starting_ = {}; }
    /// What the other start has written; empty when that is no text.
    std::u16string handedOverFile() const;

  private:
    static constexpr std::size_t kSharedSize = 4096;

    bool IsFirstInstance();
    Outcome handOver(HWND frame, const StartRequest& request);
    Outcome sendFile(HWND frame, std::u16string_view path);

    /// Holds one UTF-16 path with its NUL.
    SharedMemory memory_{u"Local\\TovanMavelin", kSharedSize};
    std::unique_ptr<NamedMutex> claim_;
    /// Those who hand a file over take turns.
    NamedMutex writers_{kWriterMutexName};
    std::unique_lock<NamedMutex> starting_;
};

}  // namespace tovan::launcher
