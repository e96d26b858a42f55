/*
 * Makes a native toolbar from one table that ties each command to its picture and its tip. The
 * constructor adds the buttons in the table's order, and supplyTip() finds the text in the same
 * table when a tool tip asks for it.
 */
#include "launcher/file_view/folder_toolbar.h"

#include <algorithm>

#include "launcher/foundation/texts.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/controls/control_styles.h"
#include "platform/drawing/icon.h"

namespace tovan::launcher::file_view {
namespace {

struct Button {
    int command;
    std::u16string_view picture;
    int tip;
};

constexpr Button kButtons[] = {
    {FolderToolbar::kBack, u"back.paper.ebmp", text::kTipFolderBack},
    {FolderToolbar::kUp, u"up.paper.ebmp", text::kTipFolderUp},
    {FolderToolbar::kNewFolder, u"newFolder.paper.ebmp", text::kMenuNewFolder},
    {FolderToolbar::kDelete, u"remove.paper.ebmp", text::kMenuRemove},
};
constexpr SIZE kPictureSize{20, 20};
constexpr SIZE kButtonSize{32, 30};

}  // namespace

// CCS_NORESIZE and CCS_NOPARENTALIGN keep the control from placing itself along the parent's edge,
// so the place that FolderBrowser::layOut() gives it holds.
FolderToolbar::FolderToolbar(HWND parent, int id, XMLSkin& skin)
    : Toolbar(CreateWindowEx({.className = u"ToolbarWindow32",
                              .style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN |
                                       WS_TABSTOP | TBSTYLE_FLAT | TBSTYLE_TOOLTIPS |
                                       CCS_NODIVIDER | CCS_NOPARENTALIGN | CCS_NORESIZE,
                              .parent = parent,
                              .id = id})) {
    ImageList pictures(kPictureSize);
    setImageList(pictures);
    for (const Button& button : kButtons) {
        const auto picture = skin.findBitmap(button.picture);
        // A picture that the skin lacks leaves its button without an image. New folder starts
        // enabled, as it depends on neither selection nor history; the others wait for
        // FolderBrowser::updateControls().
        addButton(
            {.image = picture ? pictures.ReplaceIcon(-1, Icon(picture->picture())) : I_IMAGENONE,
             .command = button.command,
             .state = button.command == kNewFolder ? UINT{TBSTATE_ENABLED} : 0});
    }
    setButtonSize(kButtonSize);
}

SIZE FolderToolbar::wantedSize() const {
    // Buttons are placed from the bar's left edge, so the right edge of the last one is the whole
    // width.
    const RECT last = itemRect(buttonCount() - 1);
    return {last.right, last.bottom};
}

bool FolderToolbar::supplyTip(NMTTDISPINFO& tip) {
    const auto button = std::ranges::find(kButtons, static_cast<int>(tip.idFrom), &Button::command);
    if (button == std::end(kButtons)) return false;
    // Some of the tips are menu texts, whose accelerator mark has no place in a tip.
    tip.text = StripMenuAccelerator(LoadResString(button->tip));
    return true;
}

}  // namespace tovan::launcher::file_view
