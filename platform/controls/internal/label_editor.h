#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/drawing/font.h"
#include "platform/window/text_entry.h"
#include "platform/window/window_object.h"

namespace tovan {

/// A text field over a label. Enter, or going elsewhere, takes over what was written; Escape leaves
/// the label as it was.
class LabelEditor final : public CWindowImpl {
  public:
    /// Gets the text, or nothing after Escape; may destroy the editor.
    using Done = std::function<void(const std::optional<std::u16string>&)>;

    /// The view places it.
    LabelEditor(HWND view, std::u16string_view text, const Font& font, Done done);
    ~LabelEditor() override;

    void finish(bool accept);

  private:
    const MessageMap& messages() const override;
    Answer pressKey(int key, LPARAM details);
    LRESULT wantedKeys();
    Answer focusLeft();

    Done done_;
    const TextEntry entry_{[this] { finish(true); }};
};

}  // namespace tovan
