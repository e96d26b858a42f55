#pragma once

#include <stdexcept>

#include "platform/window/window_object.h"

namespace tovan::bench {

/// A window that leaves everything to the default procedure.
class PlainWindow : public CWindowImpl {
  public:
    /// Throws when there is no window: an empty measurement would look fast.
    explicit PlainWindow(const CREATESTRUCT& description, DWORD style = WS_CHILD | WS_VISIBLE)
        : style_(style) {
        if (!create(description)) throw std::runtime_error("no window");
    }

  protected:
    DWORD defaultStyle() const override { return style_; }
    const MessageMap& messages() const override {
        static const MessageMap map{};
        return map;
    }

  private:
    DWORD style_;
};

}  // namespace tovan::bench
