#include "launcher/skin/xml_window.h"

#include <algorithm>

#include "launcher/foundation/text_size.h"
#include "launcher/skin/skin_app.h"
#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/text_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/resources/resources.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

/// For children whose id is no command. Commands begin far above.
int nextId() {
    static int last = 100;
    return ++last;
}

}  // namespace

XMLWindow::~XMLWindow() {
    // Children may still send this window something when they end.
    const auto ending = std::exchange(children_, {});
}

const MessageMap& XMLWindow::messages() const {
    static const MessageMap map{
        on<WM_CREATE>(&XMLWindow::OnCreate),
        on<WM_SIZE>(&XMLWindow::OnSize),
        on<WM_MOVE>(&XMLWindow::OnMove),
        on<WM_ENABLE>(&XMLWindow::OnEnable),
        on<WM_PAINT>(&XMLWindow::OnPaint),
        on<WM_ERASEBKGND>(&XMLWindow::OnEraseBackground),
        on<WM_KEYDOWN>(&XMLWindow::OnKey),
        on<WM_SYSKEYDOWN>(&XMLWindow::OnKey),
        onMessages(WM_CTLCOLORMSGBOX, WM_CTLCOLORSTATIC, &XMLWindow::OnControlColor),
    };
    return map;
}

// Creation

bool XMLWindow::CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) {
    CREATESTRUCT description = describe(node, parent, id);
    if (parent.dialogMode_) AdjustCreateStyle(description.style);
    if (!create(description)) return false;
    if (!startsVisible()) ShowWindow(hwnd(), Show::hide);
    return true;
}

CREATESTRUCT XMLWindow::describe(const XMLNode& node, XMLWindow& parent, int id) {
    Attach(node, parent);
    const XMLAttributeParser attributes(node);
    const RECT place = CalcRect(parent.clientArea());
    return {.style = attributes.GetStyle(u"style"),
            .exStyle = attributes.GetStyle(u"exStyle"),
            .x = place.left,
            .y = place.top,
            .cx = place.width(),
            .cy = place.height(),
            .parent = parent,
            .id = id};
}

bool XMLWindow::startsVisible() const {
    return XMLAttributeParser(node_).GetBool(u"visible", true);
}

void XMLWindow::Attach(const XMLNode& node, XMLWindow& parent) {
    parent_ = &parent;
    SetXMLNode(node);
    if (IsWindow(hwnd())) keepPlace(GetPlace(hwnd()));
}

void XMLWindow::SetXMLNode(const XMLNode& node) {
    node_ = node;
    ReadAttributes(XMLAttributeParser(node));
}

void XMLWindow::ReadAttributes(const XMLAttributeParser& attributes) {
    SkinUIObject::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    bkgndColor_ = skin.ReadColor(attributes, u"bkgndColor");
    toolTipText_ = attributes.GetString(u"toolTipText");
    if (const auto id = attributes.GetValue(u"toolTipID"); id && toolTipText_.empty()) {
        toolTipText_ = LoadString(static_cast<UINT>(skin.GetStringID(*id)));
    }
    allowSizeWindowToSizeSmaller_ = attributes.GetBool(u"allowSizeWindowToSizeSmaller");
    minAutoSize_ = attributes.GetInt(u"minAutoSize", -1);
}

// Children

LRESULT XMLWindow::OnCreate() {
    const LRESULT result = callReplaced();
    if (!parent_) {
        // Marks of the focus appear once the keyboard is used.
        SendMessage(hwnd(), WM_CHANGEUISTATE, MAKELONG(UIS_SET, UISF_HIDEFOCUS));
    }
    CreateChildWindows();
    return result;
}

void XMLWindow::CreateChildWindows() {
    for (const XMLNode& node : node_.children()) {
        if (node.type() != XMLNodeType::element) continue;
        try {
            createChild(node);
        } catch (...) {
            // One damaged element costs the window only that piece.
            GetSkin()->LogError(u"%s: Unable to create %s",
                                node.name() + u" " + node.attribute(u"id").value_or(u""));
        }
    }
}

void XMLWindow::createChild(const XMLNode& node) {
    const XMLAttributeParser attributes(node);
    if (!attributes.GetBool(u"preCreate", true)) return;
    if (attributes.GetBool(u"optional") && !IncludeOptionalChild(node)) return;
    const int command = GetSkin()->GetCommandId(node);
    CreateChildElement(node.name(), node, command ? command : nextId());
}

XMLWindow* XMLWindow::CreateChildElement(std::u16string_view tag, const XMLNode& node, int id) {
    if (tag == u"image") {
        const auto image = GetSkin()->CreateSkinBitmapForNode(*this, node);
        images_[image->zorder()] = image;
        return nullptr;
    }
    if (tag == u"text") {
        const auto text = GetSkin()->GetTextElement(*this, node);
        texts_[text->zorder()] = text;
        return nullptr;
    }
    return AddChildFromNode(node, id);
}

XMLWindow* XMLWindow::CreateChildByName(std::u16string_view path) {
    return CreateChildElement(path, node_.selectSingleNode(path), nextId());
}

XMLWindow* XMLWindow::AddChildFromNode(const XMLNode& node, int id) {
    const auto child = GetSkin()->CreateXMLWindow(*this, node, id);
    if (!child) return nullptr;
    AddChildWindow(child);
    child->AddToolTip();
    return child.get();
}

void XMLWindow::AddChildWindow(ref_ptr<XMLWindow> child) {
    child->parent_ = this;
    child->InvalidateBackground();
    children_.push_back(std::move(child));
}

ref_ptr<XMLWindow> XMLWindow::RemoveChildWindow(const XMLWindow* child) {
    const auto found = std::ranges::find(children_, child, &ref_ptr<XMLWindow>::get);
    if (found == children_.end()) return nullptr;
    const ref_ptr<XMLWindow> removed = std::move(*found);
    children_.erase(found);
    removed->parent_ = nullptr;
    return removed;
}

namespace {

template <class Matches>
XMLWindow* findIn(const XMLWindow& window, bool recursive, const Matches& matches) {
    for (const auto& child : window.children()) {
        if (matches(*child)) return child.get();
    }
    if (!recursive) return nullptr;
    for (const auto& child : window.children()) {
        if (XMLWindow* found = findIn(*child, true, matches)) return found;
    }
    return nullptr;
}

}  // namespace

XMLWindow* XMLWindow::FindChildWindow(std::u16string_view id, bool recursive) const {
    return findIn(*this, recursive, [&](const XMLWindow& child) { return child.id() == id; });
}

XMLWindow* XMLWindow::FindChildByHandle(HWND window, bool recursive) const {
    return findIn(*this, recursive, [&](const XMLWindow& child) { return child.hwnd() == window; });
}

SkinUIObject* XMLWindow::FindWindowByName(std::u16string_view name) {
    if (!parent_ || name == u"parent") return parent_;
    return parent_->FindChildWindow(name);
}

// Tip

ToolTip GetToolTipWindow() {
    static ToolTip tip;
    if (!IsWindow(tip)) tip = ToolTip::create();
    return tip;
}

bool XMLWindow::AddToolTip() {
    if (toolTipText_.empty()) return false;
    const bool onDemand = toolTipText_ == u"LPSTR_TEXTCALLBACK";
    return GetToolTipWindow().addTool(
        TOOLINFO::of(hwnd(), onDemand ? LPSTR_TEXTCALLBACK : toolTipText_, hwnd()));
}

void XMLWindow::SetToolTipText(std::u16string text) {
    toolTipText_ = std::move(text);
    if (!AddToolTip()) GetToolTipWindow().deleteTool(TOOLINFO::of(hwnd()));
}

// Layout

RECT XMLWindow::clientArea() const {
    return GetClientRect(hwnd());
}

LRESULT XMLWindow::OnSize() {
    const LRESULT result = callReplaced();
    RepositionChildren();
    if (images_.empty() && texts_.empty()) {
        backgrounds_.clear();
    } else {
        InvalidateBackground();
        RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    }
    return result;
}

Answer XMLWindow::OnMove() {
    // Something else shows through now.
    if (parent_) InvalidateBackground();
    return passOn();
}

void XMLWindow::RepositionChildren() {
    DeferredPositions positions;
    for (const auto& child : children_) {
        if (IsWindow(*child)) child->Reposition(positions);
    }
}

void XMLWindow::Reposition(DeferredPositions& positions) {
    const RECT place = CalcRect(GetClientRect(GetParent(hwnd())));
    positions.place(hwnd(), {}, place, SWP_NOACTIVATE | SWP_NOZORDER);
}

void XMLWindow::SizeWindowToText(std::u16string_view text, int padding, const Font& font) {
    const LONG wanted = MeasureTextWidth(hwnd(), text, font) + padding;
    if (width_ < wanted || allowSizeWindowToSizeSmaller_) width_ = std::max(wanted, minAutoSize_);
}

// Painting

void XMLWindow::SetImage(int zorder, ref_ptr<SkinBitmap> image) {
    if (image) {
        images_[zorder] = std::move(image);
    } else {
        images_.erase(zorder);
    }
    InvalidateBackground();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void XMLWindow::OnEnable() {
    RedrawWindow(hwnd(), nullptr, RDW_UPDATENOW | RDW_ERASE | RDW_INVALIDATE);
}

void XMLWindow::OnPaint(DC* given) {
    const RECT client = GetClientRect(hwnd());
    if (given) return PaintDoubleBuffered(*given, client.intersected(given->GetClipBox()));
    PaintDC dc(hwnd());
    PaintDoubleBuffered(dc, dc.updateRect().empty() ? client : dc.updateRect());
}

void XMLWindow::InvalidateBackground() {
    backgrounds_.clear();
    for (const auto& child : children_) child->InvalidateBackground();
}

/// What the window is filled with; nothing lets the parent show through.
Brush XMLWindow::ground() const {
    if (bkgndColor_) return Brush(*bkgndColor_);
    if (parent_ && !dialogMode_) return {};
    const auto kind = GetClassInfoEx(GetClassName(hwnd()));
    if (kind && !kind->background.fillsNothing()) return kind->background;
    return Brush(dialogMode_ ? SysColor::buttonFace : SysColor::window);
}

void XMLWindow::PaintBackground(DC& dc) {
    if (const Brush brush = ground()) dc.FillRect(GetClientRect(hwnd()), brush);
    // Skins put aside what is not to be seen, with a number of 0 or beyond the others.
    const auto draw = [&](const auto& elements) {
        const auto last = elements.upper_bound(static_cast<int>(elements.size()));
        for (auto each = elements.lower_bound(1); each != last; ++each) each->second->Draw(dc);
    };
    draw(images_);
    draw(texts_);
}

const Bitmap& XMLWindow::background() {
    Bitmap& picture = backgrounds_[drawingState()];
    if (!picture) {
        const RECT client = GetClientRect(hwnd());
        MemoryDC dc(client.size());
        if (parent_) parent_->DrawBackgroundForChild(hwnd(), dc, client);
        PaintBackground(dc);
        picture = dc.bitmap();
    }
    return picture;
}

void XMLWindow::DrawBackground(DC& dc, const RECT& area) {
    dc.BitBlt(area, MemoryDC(background()), area.origin());
}

void XMLWindow::DrawBackgroundForChild(HWND child, DC& dc, const RECT& area) {
    const POINT corner = MapWindowPoint(child, hwnd(), {});
    const auto saved = dc.save();
    dc.OffsetOrigin(POINT() - corner);
    DrawBackground(dc, area.movedBy(corner));
}

Answer XMLWindow::OnControlColor(const MSG& message) {
    const HWND control = reflectionTarget(message);
    if (!control || control == hwnd()) return passOn();
    return SendMessage(control, message.message + OCM_BASE, message.wparam, message.lparam);
}

// Keyboard

Answer XMLWindow::OnKey() {
    return GetSkinApp().PreTranslateKey(currentMessage()) ? Answer(0) : passOn();
}

}  // namespace tovan::launcher
