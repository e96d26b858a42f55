#pragma once

#include <cstdint>
#include <optional>

#include "platform/base/text_boundaries.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {

/// Makes a text field hold one integer: subclass() the field. Only digits can be typed, the
/// arrow keys count up and down, and what would leave the range is refused with a sound. While it
/// is being written the field may be empty, and the number too small; that is corrected when the
/// user leaves the field. Digits of full width, as East Asian input methods write them, count as
/// digits.
class DigitEdit : public CWindowImpl {
  public:
    explicit DigitEdit(bool hasRange) : hasRange_(hasRange) {}

    /// The number in the field.
    int GetValue() const;
    /// A number outside the range becomes the nearest one in it.
    void SetValue(std::int64_t value);
    virtual void ResetValue() { SetValue(0); }
    void SetRange(int minimum, int maximum);
    /// 0 for a text that is no number, or the nearest in the range.
    int ValueFromText(std::u16string_view text) const;

  protected:
    const MessageMap& messages() const override;

  private:
    int limited(std::int64_t value) const;
    void show(std::u16string_view text, std::size_t caret);
    /// Shows the number that is left without that part of the text.
    void remove(TextRange part);
    void type(char16_t digit);

    Answer OnKillFocus();
    Answer OnKeyDown(int key, LPARAM details);
    void OnChar(char16_t character);
    void OnContextMenu() {}

    const bool hasRange_;
    int minimum_ = 0;
    int maximum_ = 99'999'999;
};

}  // namespace tovan::launcher
