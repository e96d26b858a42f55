#pragma once

#include <QRect>
#include <QTimer>
#include <functional>

#include "platform/display/display_state.h"

namespace tovan::display {

/// The screen's size and scale, and the colours that the user's desktop asks for at the start.
class Appearance {
  public:
    /// `changed` is called whenever windows have to be painted anew or may lie elsewhere.
    Appearance(DisplayState& state, std::function<void()> changed);

    // The suite's places count from the corner of the main screen, those of the desktop may not.
    POINT toSuite(QPoint place) const { return {place.x() - origin_.x(), place.y() - origin_.y()}; }
    RECT toSuite(const QRect& rect) const {
        return RECT::at(toSuite(rect.topLeft()), {rect.width(), rect.height()});
    }
    QRect toDesktop(const RECT& rect) const {
        return QRect(rect.left, rect.top, rect.width(), rect.height()).translated(origin_);
    }

  private:
    void watchScreen();
    bool readScreen();
    static void readColors();

    DisplayState& state_;
    const std::function<void()> changed_;
    QPoint origin_;
    /// Several changes often come at once.
    QTimer screenChanges_;
};

}  // namespace tovan::display
