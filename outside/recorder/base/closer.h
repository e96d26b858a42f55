#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/system/pending_answer.h"

namespace tovan::recorder {

/// Ends what nobody uses any more, each on a thread of its own: a unit that hangs takes its time to
/// be closed, and whoever happens to use it last may be a window.
class Closer : public std::enable_shared_from_this<Closer> {
  public:
    template <class Object>
    std::shared_ptr<Object> own(std::unique_ptr<Object> object) {
        return {object.release(), [closer = shared_from_this()](Object* unused) {
                    closer->close([unused] { delete unused; });
                }};
    }
    /// Whether all of that has ended within the time.
    bool await(std::chrono::milliseconds timeout);

  private:
    void close(std::function<void()> end);

    std::mutex changing_;
    std::vector<PendingAnswer<void>> closing_;
};

}  // namespace tovan::recorder
