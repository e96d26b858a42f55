#pragma once

#include "platform/dialogs/dialog.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// A page of the CD's properties.
class EditPage : public CDialogImpl {
  public:
    /// False when the user has to look again at what was typed; he has been told.
    virtual bool mayApply() = 0;
    /// Where the keyboard should be after that.
    HWND faultyField() const { return faulty_; }

  protected:
    EditPage(const plugin::TaskHost& host, int dialogId, bool doubleByteCdText);

    /// The skin's.
    std::u16string skinText(std::u16string_view id) const { return host_.skinText(id); }
    /// Without white space around it.
    std::u16string field(int id) const;
    /// Without the hyphens and blanks either, with which such codes are printed.
    std::u16string code(int id) const;
    /// Tells that text of the skin; always false.
    bool refuse(int id, std::u16string_view message);
    /// Asks first where one of these fields has letters that the disc's CD-Text cannot hold.
    bool mayKeepLetters(std::initializer_list<int> ids);

  private:
    const plugin::TaskHost& host_;
    const bool doubleByteCdText_;
    HWND faulty_;
};

}  // namespace tovan::brantor
