#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "launcher/app/start_request.h"
#include "launcher/core/home_claim.h"
#include "platform/system/shared_objects.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

/// One launcher runs for each user. A later start hands its request over to that one and ends. It
/// keeps its file until that one takes it, which may have a question open, and takes its place if
/// it ends instead. One in a session that shares only the home cannot be reached, and keeps that to
/// itself.
class SingleInstance {
  public:
    static constexpr std::u16string_view kMutexName = u"Mavelin33";
    static constexpr std::u16string_view kWriterMutexName = u"Mavelin33 ShareMemory Mutex";

    /// The last one is for a session that has ended meanwhile.
    enum class Outcome { first, handedOver, noAnswer, pathTooLong, onOtherDisplay, ended };

    /// Becomes the first instance, or hands over to it. One that is still starting or already
    /// ending has no frame yet or any more; that is waited out.
    Outcome claimOrHandOver(const StartRequest& request);
    /// What the other start has written; empty when that is no text. From then on the file is this
    /// instance's affair.
    std::u16string takeFile();

  private:
    static constexpr std::size_t kSharedSize = 4096;

    Outcome untilClaimedOrHandedOver(const StartRequest& request);
    Outcome untilHomeIsClaimed();
    bool IsFirstInstance();
    /// Nothing when the frame cannot take the file yet.
    std::optional<Outcome> handOver(HWND frame, const StartRequest& request);
    std::optional<Outcome> sendFile(HWND frame, std::u16string_view path);

    /// Holds one UTF-16 path with its NUL.
    SharedMemory memory_{u"Local\\TovanMavelin", kSharedSize};
    std::unique_ptr<NamedMutex> claim_;
    /// Is given up first, so whoever has the other finds it free.
    HomeClaim home_;
    /// Whoever hands a file over keeps its turn until that is taken, so a later one comes later.
    NamedMutex writers_{kWriterMutexName};
    std::unique_lock<NamedMutex> turn_{writers_, std::defer_lock};
    bool hasBroughtForward_ = false;
};

}  // namespace tovan::launcher
