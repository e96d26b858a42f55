#pragma once

#include <optional>

#include "platform/base/geometry.h"

namespace tovan::launcher {

class XMLWindow;

/// The left edge of a pane at the right of its parent, by which the user sizes it.
class WidthGrip {
  public:
    explicit WidthGrip(XMLWindow& pane) : pane_(pane) {}

    /// Points are the pane's own.
    bool contains(POINT at) const;
    void press(POINT at);
    void move(POINT at);
    void release();
    bool isDragging() const { return grabbedAt_.has_value(); }

    /// What the user has chosen, as far as it leaves the task its room.
    int width() const;
    void setWidth(int width) { wanted_ = width; }

  private:
    XMLWindow& pane_;
    int wanted_ = 0;
    /// How far from the edge.
    std::optional<int> grabbedAt_;
};

}  // namespace tovan::launcher
