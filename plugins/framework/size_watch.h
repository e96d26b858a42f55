#pragma once

#include <functional>

#include "platform/window/window_object.h"

namespace tovan::plugin {

/// Calls back whenever a control has got another size. That comes only after the WM_SIZE of its
/// task's window, so nothing can be fitted to it there.
class SizeWatch final : public CWindowImpl {
  public:
    /// Without a control it does nothing.
    SizeWatch(HWND control, std::function<void()> resized) : resized_(std::move(resized)) {
        subclass(control);
    }

  private:
    const MessageMap& messages() const override {
        static const MessageMap map{on<WM_SIZE>(&SizeWatch::OnSize)};
        return map;
    }
    LRESULT OnSize() {
        const LRESULT result = callReplaced();
        resized_();
        return result;
    }

    const std::function<void()> resized_;
};

}  // namespace tovan::plugin
