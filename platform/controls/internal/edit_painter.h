#pragma once

#include "platform/controls/internal/edit_layout.h"
#include "platform/drawing/dc.h"

namespace tovan {

/// Draws the lines that can be seen, in the DC's text colour. (0, 0) is the text's corner.
void paintText(DC& dc, const EditLayout& layout, const TextRange& selection);
/// In place of a text that is empty.
void paintCue(DC& dc, const RECT& area, std::u16string_view cue);
/// The caret stands between two characters, at the point of the one behind it.
RECT caretAt(const EditLayout& layout, std::size_t place);

}  // namespace tovan
