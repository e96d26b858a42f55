#pragma once

#include <functional>
#include <string_view>

#include "platform/base/handle.h"
#include "platform/drawing/bitmap.h"

namespace tovan {

class IconData;
using HICON = Handle<IconData>;
extern template class Counted<IconData>;

/// A small picture with transparency.
class Icon : public Counted<IconData> {
  public:
    using Counted::Counted;
    explicit Icon(const Bitmap& picture);
    /// Out of the content of an .ico, .png or .svg file, as sharp as the screen can show that size.
    /// Of several pictures the one that suits best is taken. None when the file is damaged.
    static Icon decode(std::span<const std::byte> file, SIZE size);
    /// The same with a file's path; none when it cannot be read.
    static Icon load(std::u16string_view path, SIZE size);

    const Bitmap& picture() const;
};

/// The pointers of the system; skins give them as numbers.
enum class SystemCursor : int {
    arrow = 32512,
    ibeam = 32513,
    wait = 32514,
    cross = 32515,
    upArrow = 32516,
    sizeNWSE = 32642,
    sizeNESW = 32643,
    sizeWE = 32644,
    sizeNS = 32645,
    sizeAll = 32646,
    no = 32648,
    hand = 32649,
    appStarting = 32650,
};

class CursorData;
using HCURSOR = Handle<CursorData>;
extern template class Counted<CursorData>;

class Cursor : public Counted<CursorData> {
  public:
    using Counted::Counted;
    /// None for a number that names no pointer.
    explicit Cursor(SystemCursor shape);

    SystemCursor shape() const;
};

/// Shows the pointer until the next mouse move asks again; returns the one before.
Cursor SetCursor(const Cursor& cursor);
/// What a display does to show a pointer. It is called on the thread that sets the pointer.
void setCursorDisplay(std::function<void(const Cursor&)> show);

}  // namespace tovan
