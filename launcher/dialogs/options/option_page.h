#pragma once

#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// A page of the options dialog. It reads its values in WM_INITDIALOG and stores nothing before it
/// is closed with `save`. Its caption is its text in the tree.
class OptionPage : public CDialogImpl {
  public:
    using CDialogImpl::CDialogImpl;

    virtual void restoreDefaults() = 0;
    virtual void close(bool save) = 0;
};

}  // namespace tovan::launcher
