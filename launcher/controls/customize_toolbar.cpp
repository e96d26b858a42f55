#include "launcher/controls/customize_toolbar.h"

#include "platform/controls/combo_box.h"
#include "platform/controls/control_styles.h"
#include "platform/resources/module_search.h"

namespace tovan::launcher {
namespace {

/// In the order of the dialog's list.
enum Labels { kBelow, kSomeBeside, kNone };

constexpr int kWidestButton = 47;

}  // namespace

CustomizeToolBar::CustomizeToolBar(HWND toolbar)
    : CDialogImpl(moduleWithDialog(kDialog), kDialog), toolbar_(toolbar) {}

const MessageMap& CustomizeToolBar::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&CustomizeToolBar::OnInitDialog),
        onCommand(kChoice, CBN_SELCHANGE, &CustomizeToolBar::OnSelChange),
    };
    return map;
}

bool CustomizeToolBar::OnInitDialog() {
    Labels labels = toolbar_.textRows() > 0 ? kBelow : kNone;
    if (GetWindowStyle(toolbar_) & TBSTYLE_LIST) labels = kSomeBeside;
    ComboBox(GetDlgItem(hwnd(), kChoice)).select(labels);
    return true;
}

void CustomizeToolBar::OnSelChange() {
    const int labels = ComboBox(GetDlgItem(hwnd(), kChoice)).selected();
    const bool beside = labels == kSomeBeside;
    ModifyStyle(toolbar_, TBSTYLE_LIST, beside ? TBSTYLE_LIST : 0);
    toolbar_.setExtendedStyle(beside ? TBSTYLE_EX_MIXEDBUTTONS : 0);
    toolbar_.setMaxTextRows(labels == kBelow ? 1 : 0);
    toolbar_.setButtonWidth(0, kWidestButton);
}

}  // namespace tovan::launcher
