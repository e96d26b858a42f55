#pragma once

#include <deque>
#include <functional>
#include <map>
#include <mutex>

#include "platform/window/window_object.h"

namespace tovan {

/// A hidden window that brings work to the thread that made it, from other threads or for later.
/// Each piece runs on a stack of its own, so it may open dialogs and wait without holding up
/// others, and it may destroy whoever has asked for it.
class MessageWindow : public CWindowImpl {
  public:
    using Work = std::function<void()>;

    MessageWindow();

    /// From any thread.
    void post(Work work);
    /// Once, after so many milliseconds.
    void later(DWORD milliseconds, Work work);

  private:
    DWORD defaultStyle() const override { return WS_POPUP; }
    const MessageMap& messages() const override;
    void runPosted();
    void tick(WPARAM timer);

    std::mutex changing_;
    std::deque<Work> posted_;
    std::map<WPARAM, Work> timed_;
    WPARAM lastTimer_ = 0;
};

}  // namespace tovan
