#pragma once

#include <QMimeData>

#include "platform/display/last_words.h"

namespace tovan {

/// The files and folders that another program offers, by the suite's paths.
std::vector<std::u16string> filesOf(const QMimeData& data);

/// Keeps the program informed about what was copied last.
class Clipboard {
  public:
    explicit Clipboard(LastWords& words);

    void setText(const std::u16string& text);

  private:
    /// Reading takes the time of the program that has copied, so it waits until somebody may paste.
    void read();

    LastWords& words_;
    bool news_ = true;
    QObject listener_;
};

}  // namespace tovan
