#pragma once

#include <initializer_list>
#include <vector>

#include "platform/window/window.h"

namespace tovan::launcher {

/// Moves and stretches the controls of a dialog that the user can make larger than its template. On
/// a small screen it becomes smaller.
class AnchoredControls {
  public:
    enum class Follow { stay, move, stretch, center };
    struct Anchor {
        int id;
        Follow across;
        Follow down;
    };

    /// While the dialog has its first size.
    AnchoredControls(HWND dialog, std::initializer_list<Anchor> anchors);

    POINT minimumSize() const { return minimum_; }
    /// Before the dialog is shown.
    void fitScreen() const;
    /// For WM_SIZE.
    void follow() const;

  private:
    struct Control {
        Anchor anchor;
        RECT place;
    };

    HWND dialog_;
    SIZE client_;
    POINT minimum_;
    std::vector<Control> controls_;
};

}  // namespace tovan::launcher
