#pragma once

#include <future>
#include <vector>

#include "platform/drawing/font.h"

namespace tovan::launcher {

/// A font family, and how a list shows its name.
struct FontListEntry {
    /// The family in the size of a sample.
    LOGFONT logFont;
    /// False when it lacks glyphs for its name, which is then shown in the system's font.
    bool showsOwnName = false;
    // Of the name as it is shown
    int height = 0;
    int width = 0;
};

/// The font families that the user can choose. They are looked up and measured once, on a thread of
/// their own: fonts installed later show when the program starts again.
class FontList {
  public:
    /// The list of the process.
    static FontList& instance();

    /// Begins the work, for a window that will need the list later.
    void prepare();
    /// Sorted by the codes of their letters. Waits until all are there.
    const std::vector<FontListEntry>& GetFonts();

  private:
    std::shared_future<std::vector<FontListEntry>> entries_;
};

}  // namespace tovan::launcher
