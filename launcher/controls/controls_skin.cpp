#include "launcher/controls/controls_skin.h"

#include <algorithm>

#include "launcher/controls/button.h"
#include "launcher/controls/buttons/compound_button.h"
#include "launcher/controls/buttons/gdiplus_button.h"
#include "launcher/controls/buttons/icon_button.h"
#include "launcher/controls/buttons/menu_button.h"
#include "launcher/controls/buttons/toggle_button.h"
#include "launcher/controls/containers/containers.h"
#include "launcher/controls/containers/property_sheet.h"
#include "launcher/controls/containers/stepped_splitter.h"
#include "launcher/controls/gradient_panel.h"
#include "launcher/controls/knob.h"
#include "launcher/controls/labels/link_control.h"
#include "launcher/controls/labels/multi_image.h"
#include "launcher/controls/lists/color_sets_combo_box.h"
#include "launcher/controls/lists/image_list_box.h"
#include "launcher/controls/lists/recent_combo_box.h"
#include "launcher/controls/lists/tree.h"
#include "launcher/controls/multi_font_text.h"
#include "launcher/controls/sliders/slider.h"
#include "launcher/controls/splitter.h"
#include "launcher/controls/static_image.h"
#include "launcher/controls/static_text.h"
#include "launcher/controls/system_control.h"
#include "launcher/controls/timecode/timecode_text.h"
#include "launcher/controls/toolbar.h"
#include "launcher/controls/track_bar.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/controls/control_styles.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {
namespace {

struct Element {
    UIControlsSkin& skin;
    XMLWindow& parent;
    const XMLNode& node;
    int id;
};

template <class Control>
ref_ptr<XMLWindow> make(const Element& element) {
    const auto control = std::make_shared<Control>();
    control->SetSkin(&element.skin);
    const bool made = control->CreateFromXML(element.node, element.parent, element.id);
    return made ? control : nullptr;
}

template <class Control>
Control* GetDlgItemObject(HWND parent, int id) {
    return CWindowImpl::of<Control>(GetDlgItem(parent, id));
}

/// The control that a dialog has made with this id, out of the care of its window; else a new one.
template <class Control>
ref_ptr<XMLWindow> adoptOrMake(const Element& element) {
    auto* const control = GetDlgItemObject<Control>(element.parent, element.id);
    if (!control || !control->takeFromWindow()) return make<Control>(element);
    ref_ptr<XMLWindowImpl> adopted(control);
    adopted->SetSkin(&element.skin);
    adopted->Attach(element.node, element.parent);
    return adopted;
}

ref_ptr<XMLWindow> makeOfAnyClass(const Element& element) {
    const auto control = std::make_shared<XMLControl>();
    control->SetSkin(&element.skin);
    const HWND made = element.skin.CreateChild(element.parent, element.node, element.id, *control);
    return made ? control : nullptr;
}

struct ControlTag {
    std::u16string_view tag;
    ref_ptr<XMLWindow> (*make)(const Element&);
};

constexpr ControlTag kControls[] = {
    {u"GDIPlusButton", adoptOrMake<TovanGDIPlusButton>},
    {u"GDIPlusStaticText", adoptOrMake<GDIPlusStaticText>},
    {u"ListBoxCtrl", make<TovanListBox>},
    {u"SimplePaneToolbar", make<SimplePaneToolbar>},
    {u"SimpleToolbar", make<SimpleToolbar>},
    {u"SteppedVertSplitter", make<SteppedVertSplitter>},
    {u"TovanSlider", make<TovanSlider>},
    {u"XPPanel", make<CXPPanel>},
    {u"checkBox", adoptOrMake<TovanCheckBox>},
    {u"comboBoxColorSets", make<CComboBoxColorSets>},
    {u"comboBoxMRU", make<CComboBoxMRU>},
    {u"control", makeOfAnyClass},
    {u"dlgCtrlContainer", make<DialogCtrlContainer>},
    {u"fontButton", adoptOrMake<FontButton>},
    {u"hsplitter", make<TovanSplitterT<false>>},
    {u"iconButton", make<TovanIconButton>},
    {u"iconMenuButton", make<TovanIconMenuButton>},
    {u"knob", make<Knob>},
    {u"menuButton", adoptOrMake<MenuButton>},
    {u"multiButton", make<TovanCompoundButton>},
    {u"pushButton", adoptOrMake<TovanButton>},
    {u"staticImage", adoptOrMake<TovanStaticImage>},
    {u"staticLinkText", adoptOrMake<TovanLinkControl>},
    {u"staticMultiFontText", adoptOrMake<TovanStaticMultiFontText>},
    {u"staticMultiImage", adoptOrMake<TovanStaticMultiImage>},
    {u"staticText", adoptOrMake<TovanStaticText>},
    {u"tabPane", make<TovanTabPane>},
    {u"textButton", adoptOrMake<TovanButton>},
    {u"timecodeStaticText", adoptOrMake<TovanTimecodeStaticText>},
    {u"toggleButton", adoptOrMake<TovanToggleBttn>},
    {u"trackBar", make<TovanXMLTrackBar>},
    {u"tree", make<XMLTree>},
    {u"vsplitter", make<TovanSplitterT<true>>},
    {u"workspace", make<TovanWorkspaceContainer>},
};

}  // namespace

ref_ptr<XMLWindow> UIControlsSkin::CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) {
    const auto* found = std::ranges::find(kControls, node.name(), &ControlTag::tag);
    if (found == std::end(kControls)) return XMLSkin::CreateXMLWindow(parent, node, id);
    return found->make({*this, parent, node, id});
}

HWND UIControlsSkin::CreateChild(XMLWindow& parent, const XMLNode& node, int id,
                                 XMLControl& control) {
    const XMLAttributeParser attributes(node);
    const std::u16string className = attributes.GetString(u"class");
    const DWORD style = attributes.getStyle(u"style") | WS_CHILD | WS_VISIBLE;
    const XMLSkin* const current = GetCurrentSkin();
    if (const int command = current ? current->GetCommandId(node) : 0) id = command;

    const HWND window = CreateWindowEx({.className = className,
                                        .style = style,
                                        .exStyle = attributes.getStyle(u"exStyle"),
                                        .parent = parent,
                                        .id = id});
    if (!control.subclass(window)) return {};
    control.Attach(node, parent);
    MoveWindow(window, control.CalcRect(GetClientRect(parent)));
    if (className == u"button" && style & BS_DEFPUSHBUTTON) {
        SendMessage(parent, DM_SETDEFID, static_cast<WPARAM>(id));
    }
    if (!attributes.GetBool(u"visible", true)) ShowWindow(window, Show::hide);
    return window;
}

}  // namespace tovan::launcher
