#pragma once

#include <string_view>

#include "platform/drawing/font.h"
#include "platform/window/window.h"

/// Windows that are as large as their texts need it.
namespace tovan::launcher {

/// The width of one line in the font, or else in the window's own.
int MeasureTextWidth(HWND window, std::u16string_view text, const Font& font = {});

/// What a list of files needs for its columns.
struct FileColumnWidths {
    int size = 0;
    int time = 0;
};
FileColumnWidths measureFileColumns(HWND list);

/// Which edge of a control stays where it is when its size changes.
enum class Anchor { start, center, end };

struct TextFit {
    Anchor horizontal = Anchor::start;
    Anchor vertical = Anchor::start;
    /// Else the text is broken into lines of the control's present width.
    bool singleLine = true;
    bool mayBecomeNarrower = true;
    bool mayBecomeLower = true;
    /// On each side of the text.
    SIZE padding;
};

/// Gives a control the size of its text.
void SizeControlToText(HWND control, const TextFit& fit);

}  // namespace tovan::launcher
