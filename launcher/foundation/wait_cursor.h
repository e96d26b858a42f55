#pragma once

#include "platform/drawing/icon.h"

namespace tovan::launcher {

/// Shows the wait cursor as long as it exists.
class CWaitCursor {
  public:
    CWaitCursor() : before_(SetCursor(Cursor(SystemCursor::wait))) {}
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
    ~CWaitCursor() { SetCursor(before_ ? before_ : Cursor(SystemCursor::arrow)); }

  private:
    Cursor before_;
};

}  // namespace tovan::launcher
