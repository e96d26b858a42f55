#pragma once

#include "platform/controls/edit.h"

namespace tovan {

/// Why a text in the field of a combo box is finished.
enum class EditEnd : int { killFocus = 1, enter = 2, escape = 3, dropDown = 4 };

/// The text field in a combo box that can be written in. Keys that concern the list go to the box.
class ComboEdit final : public CWindowImpl {
  public:
    explicit ComboEdit(HWND comboBox);

  private:
    const MessageMap& messages() const override;

    Answer pressKey(const MSG& key);
    LRESULT dialogCode(const MSG& question);

    const HWND comboBox_;
};

}  // namespace tovan
