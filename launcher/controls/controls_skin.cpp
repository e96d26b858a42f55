#include "launcher/controls/controls_skin.h"

#include <algorithm>

#include "launcher/controls/button.h"
#include "launcher/controls/gradient_panel.h"
#include "launcher/controls/knob.h"
#include "launcher/controls/multi_font_text.h"
#include "launcher/controls/splitter.h"
#include "launcher/controls/static_image.h"
#include "launcher/controls/static_text.h"
#include "launcher/controls/system_control.h"
#include "launcher/controls/toolbar.h"
#include "launcher/controls/track_bar.h"

namespace tovan::launcher {
namespace {

struct Element {
    XMLSkin& skin;
    XMLWindow& parent;
    const XMLNode& node;
    int id;
};

/// The control that a dialog has made with this id, out of the care of its window.
template <class Control>
ref_ptr<XMLWindow> adopt(const Element& element) {
    auto* const control = CWindowImpl::of<Control>(GetDlgItem(element.parent, element.id));
    if (!control || !control->takeFromWindow()) return nullptr;
    ref_ptr<XMLWindow> adopted(control);
    adopted->SetSkin(&element.skin);
    adopted->Attach(element.node, element.parent);
    return adopted;
}

template <class Control>
ref_ptr<XMLWindow> make(const Element& element) {
    if (auto adopted = adopt<Control>(element)) return adopted;
    const auto control = std::make_shared<Control>();
    control->SetSkin(&element.skin);
    const bool made = control->CreateFromXML(element.node, element.parent, element.id);
    return made ? control : nullptr;
}

struct ControlTag {
    std::u16string_view tag;
    ref_ptr<XMLWindow> (*make)(const Element&);
};

constexpr ControlTag kControls[] = {
    {u"GDIPlusStaticText", make<GDIPlusStaticText>},
    {u"SimplePaneToolbar", make<SimplePaneToolbar>},
    {u"SimpleToolbar", make<SimpleToolbar>},
    {u"XPPanel", make<CXPPanel>},
    {u"control", make<XMLControl>},
    {u"hsplitter", make<TovanSplitterT<false>>},
    {u"knob", make<Knob>},
    {u"pushButton", make<TovanButton>},
    {u"staticImage", make<TovanStaticImage>},
    {u"staticMultiFontText", make<TovanStaticMultiFontText>},
    {u"staticText", make<TovanStaticText>},
    {u"textButton", make<TovanButton>},
    {u"trackBar", make<TovanXMLTrackBar>},
    {u"vsplitter", make<TovanSplitterT<true>>},
};

}  // namespace

ref_ptr<XMLWindow> UIControlsSkin::CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) {
    const auto* found = std::ranges::find(kControls, node.name(), &ControlTag::tag);
    if (found == std::end(kControls)) return XMLSkin::CreateXMLWindow(parent, node, id);
    return found->make({*this, parent, node, id});
}

}  // namespace tovan::launcher
