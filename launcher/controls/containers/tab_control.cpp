#include "launcher/controls/containers/tab_control.h"

#include <algorithm>

#include "launcher/foundation/texts.h"
#include "launcher/skin/automatic_ids.h"
#include "launcher/skin/skin_document.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/controls/tab_control.h"

namespace tovan::launcher {
namespace {

const XMLWindowFactoryImpl<TovanTabCtrl> tovanTabCtrlFactory(u"tabctrl");

}  // namespace

WNDCLASSEX& TovanTabCtrl::windowClass() const {
    static WNDCLASSEX kind = superclass(u"TovanTabCtrl", u"SysTabControl32");
    return kind;
}

const MessageMap& TovanTabCtrl::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanTabCtrl::OnCreate),
            onReflectedNotify(TCN_SELCHANGE, &TovanTabCtrl::OnSelChange),
        },
        XMLControl::messages());
    return map;
}

XMLWindow* TovanTabCtrl::CreateChildElement(std::u16string_view tag, const XMLNode& node, int id) {
    if (tag != u"tab") return XMLControl::CreateChildElement(tag, node, id);
    const auto path = node.attribute(u"attachTo");
    if (!path) return nullptr;
    std::u16string text = *path;
    if (const auto name = node.attribute(u"stringID")) {
        text = LoadResString(GetSkin()->GetStringID(*name));
        if (text.empty()) text = *name;
    }
    tabs_.push_back({*path});
    TabControl(hwnd()).insertItem(-1, {text});
    return nullptr;
}

LRESULT TovanTabCtrl::OnCreate() {
    const LRESULT result = XMLControl::OnCreate();
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    const auto first =
        std::ranges::find(tabs_, GetXMLNode().attribute(u"defaultTab").value_or(u""), &Tab::path);
    TabControl(hwnd()).select(first == tabs_.end() ? 0 : static_cast<int>(first - tabs_.begin()));
    OnSelChange();
    return result;
}

void TovanTabCtrl::OnSelChange() {
    for (const Tab& tab : tabs_) ShowWindow(tab.page, Show::hide);
    const auto chosen = static_cast<std::size_t>(TabControl(hwnd()).selection());
    if (chosen >= tabs_.size()) return;
    Tab& tab = tabs_[chosen];
    const XMLNode node = tab.page ? XMLNode() : findPage(GetXMLNode(), tab.path);
    if (node) {
        const int id = nextAutomaticId(hwnd(), *GetSkin());
        if (const XMLWindow* page = AddChildFromNode(node, id)) tab.page = *page;
        RepositionChildren();
    }
    ShowWindow(tab.page, Show::show);
}

}  // namespace tovan::launcher
