#pragma once

namespace tovan {

/// Fonts and picture files need Qt's application object. The display makes the real one before
/// anything is drawn; programs and tests without a display get one here that has no screen.
void ensureQtApplication();

}  // namespace tovan
