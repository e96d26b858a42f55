#pragma once

#include <QMimeData>

#include "platform/display/display_state.h"

namespace tovan::display {

/// The files and folders that another program offers, by the suite's paths.
std::vector<std::u16string> filesOf(const QMimeData& data);

/// Keeps the program informed about what was copied last.
class Clipboard {
  public:
    explicit Clipboard(DisplayState& state);

    void setText(const std::u16string& text);

  private:
    /// Reading takes the time of the program that has copied, so it waits until somebody may paste.
    void read();

    DisplayState& state_;
    bool news_ = true;
    QObject listener_;
};

}  // namespace tovan::display
