/*
 * Builds a tree of windows from an element of the skin, places them and paints what lies behind
 * their content. SetXMLNode() comes first, since the functions that make children read the stored
 * node. To paint, a window uses its cached picture or else lets its parent draw the part beneath
 * it, then adds its own fill, images and texts. The cached picture thus holds a copy of what the
 * parents show, so a change in a window has to empty the caches of all windows below it.
 */
#include "launcher/skin/xml_window.h"

#include <algorithm>
#include <cmath>

#include "launcher/foundation/text_size.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/automatic_ids.h"
#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/skin_limits.h"
#include "launcher/skin/text_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/drawing/scale.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

// The references are given up when the function returns; a child that nobody else holds ends then.
void XMLWindow::endChildren() {
    // Out of the list first: what they send while they end may have it searched.
    const auto ending = std::exchange(children_, {});
}

void XMLWindow::SetXMLNode(const XMLNode& node) {
    node_ = node;
    ReadAttributes(XMLAttributeParser(node));
}

void XMLWindow::ReadAttributes(const XMLAttributeParser& attributes) {
    SkinUIObject::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    bkgndColor_ = skin.readColor(attributes, u"bkgndColor");
    toolTipText_ = attributes.GetString(u"toolTipText");
    // A literal tip wins over a numbered one: the number is not even looked up when the element
    // has both.
    if (const auto id = attributes.GetValue(u"toolTipID"); id && !attributes.has(u"toolTipText")) {
        toolTipText_ = LoadResString(skin.GetStringID(*id));
        // Some buttons do what a command of the menu does, and have its text.
        if (toolTipText_.find(u'&') != toolTipText_.npos)
            toolTipText_ = StripMenuAccelerator(toolTipText_);
    }
    allowSizeWindowToSizeSmaller_ = attributes.GetBool(u"allowSizeWindowToSizeSmaller");
    // The default of -1 sets no lower limit in SizeWindowToText().
    minAutoSize_ = attributes.getCoordinate(u"minAutoSize", -1);
}

// Children

void XMLWindow::CreateChildWindows() {
    for (const XMLNode& node : node_.children()) {
        // Comments and loose text are nodes too, but only elements describe something to create.
        if (node.type() != XMLNodeType::element) continue;
        try {
            createChild(node);
        } catch (...) {
            // One damaged element costs the window only that piece.
            GetSkin()->logError(u"%s: Unable to create %s",
                                node.name() + u" " + node.attribute(u"id").value_or(u""));
        }
    }
}

void XMLWindow::createChild(const XMLNode& node) {
    const XMLAttributeParser attributes(node);
    // What is not created in advance can be made later with CreateChildByName().
    if (!attributes.GetBool(u"preCreate", true)) return;
    if (attributes.GetBool(u"optional") && !IncludeOptionalChild(node)) return;
    const int command = GetSkin()->GetCommandId(node);
    // An "id" that stands for a command gives the window that number, so 510 stays 510. For 0 the
    // window gets the next automatic number.
    CreateChildElement(node.name(), node, command ? command : nextAutomaticId(hwnd(), *GetSkin()));
}

// Images and texts are no windows: they go into the maps that PaintBackground() draws from, and
// the result is null although all went well. A second one with the same number takes the place of
// the first.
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

// The path also serves as the tag. So only the plain paths "image" and "text" lead to a picture or
// a text; a longer one makes a window by the name of the node that it selects. The number is
// automatic even if the element has an "id".
XMLWindow* XMLWindow::CreateChildByName(std::u16string_view path) {
    return CreateChildElement(path, node_.selectSingleNode(path),
                              nextAutomaticId(hwnd(), *GetSkin()));
}

// The list keeps the child alive, so the pointer returned is good only as long as the child stays
// in it. Null means that the tag is unknown.
XMLWindow* XMLWindow::AddChildFromNode(const XMLNode& node, int id) {
    const auto child = GetSkin()->CreateXMLWindow(*this, node, id);
    if (!child) return nullptr;
    addChildWindow(child);
    child->AddToolTip();
    return child.get();
}

void XMLWindow::addChildWindow(ref_ptr<XMLWindow> child) {
    child->parent_ = this;
    // A picture made before this window became the parent lacks what this window shows beneath the
    // child.
    child->InvalidateBackground();
    children_.push_back(std::move(child));
}

// Only direct children are found. The reference is taken out before the entry is erased, so the
// window lives on in the caller's hands, and its pointer to this parent is cleared.
ref_ptr<XMLWindow> XMLWindow::removeChildWindow(const XMLWindow* child) {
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
    // All direct children are compared before any of them is searched, so a near match wins over
    // one deeper in an earlier sibling. Below that, the first child's whole subtree comes before
    // the second child's.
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

// A name is looked for among the children of the parent, so a window can find its siblings and
// itself. Without a parent the result is null for every name.
SkinUIObject* XMLWindow::FindWindowByName(std::u16string_view name) {
    if (!parent_ || name == u"parent") return parent_;
    return parent_->FindChildWindow(name);
}

XMLWindow* GetDlgItemObject(HWND window, int id) {
    return CWindowImpl::of<XMLWindow>(GetDlgItem(window, id));
}

// Tip

ToolTip GetToolTipWindow() {
    // All windows share one tip window. It is made at first use, and again when it has been
    // destroyed in the meantime.
    static ToolTip tip;
    if (!IsWindow(tip)) {
        tip = ToolTip::create();
        tip.setMaxWidth(ToolTip::kReadableWidth);
    }
    return tip;
}

bool XMLWindow::AddToolTip() {
    if (toolTipText_.empty()) return false;
    // This word in a skin is not shown: it makes the tip ask for its text each time it is needed.
    const bool onDemand = toolTipText_ == u"LPSTR_TEXTCALLBACK";
    return GetToolTipWindow().addTool(
        TOOLINFO::of(hwnd(), onDemand ? LPSTR_TEXTCALLBACK : toolTipText_, hwnd()));
}

void XMLWindow::SetToolTipText(std::u16string text) {
    toolTipText_ = std::move(text);
    // An empty text adds no tool, so the one from an earlier text has to be removed.
    if (!AddToolTip()) GetToolTipWindow().deleteTool(TOOLINFO::of(hwnd()));
}

// Layout

RECT XMLWindow::clientArea() const {
    return GetClientRect(hwnd());
}

// A plain fill looks the same at any size, so only this window's own pictures are dropped. Images
// and texts may move with the size, and the children have copies of them: then everything below is
// emptied and painted again.
void XMLWindow::fitToSize() {
    RepositionChildren();
    if (images_.empty() && texts_.empty()) return backgrounds_.clear();
    InvalidateBackground();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void XMLWindow::RepositionChildren() {
    DeferredPositions positions;
    for (const auto& child : children_) {
        if (!IsWindow(*child)) continue;
        // Its picture has nothing of this window where it stood outside.
        if (child->IsClipped()) child->InvalidateBackground();
        child->Reposition(positions);
    }
}

void XMLWindow::Reposition(DeferredPositions& positions) {
    const RECT room = GetClientRect(GetParent(hwnd()));
    const RECT place = CalcRect(room);
    // A child from 80 to 120 in a room of 100 is cut to 80 to 100, which differs from its place,
    // so it is not fully visible. RepositionChildren() needs to know this at the next move.
    fullyVisible_ = place.intersected(room) == place;
    positions.place(hwnd(), {}, place, SWP_NOACTIVATE | SWP_NOZORDER);
}

// Grows to fit the text, but shrinks only if the skin allows it. With a width of 100 and 60
// wanted, it stays at 100, or becomes 80 if shrinking is allowed and the minimum is 80. The window
// itself is not moved here.
void XMLWindow::SizeWindowToText(std::u16string_view text, int padding, const Font& font) {
    const LONG wanted = MeasureTextWidth(hwnd(), text, font) + padding;
    if (width_ < wanted || allowSizeWindowToSizeSmaller_) width_ = std::max(wanted, minAutoSize_);
}

// Painting

namespace {

std::int64_t areaOf(HWND window) {
    const SIZE size = GetClientRect(window).size();
    // Widened before the multiplication: 60,000 x 60,000 is more than 32 bits with a sign can
    // hold.
    return std::int64_t{size.cx} * size.cy;
}

std::int64_t cachedPixels(const XMLWindow& window) {
    std::int64_t pixels = std::ssize(window.GetBackgroundBitmap().pixels());
    for (const auto& child : window.children()) pixels += cachedPixels(*child);
    return pixels;
}

/// Empties the cache of all windows of the frame when it is full. False for a window that is
/// larger than its frame: of that only what can be seen is painted.
bool makeRoomForBackground(XMLWindow& window) {
    const std::int64_t frame = areaOf(GetTopLevelWindow(window));
    if (areaOf(window) > frame) return false;
    XMLWindow* root = &window;
    while (root->parent()) root = root->parent();
    // Pictures have the pixels of the screen, not the units of the layout. At a scale of 1.5 an
    // area of 10,000 takes 22,500 pixels.
    const auto pixels = [](std::int64_t area) {
        return std::llround(static_cast<double>(area) * screenScale() * screenScale());
    };
    const auto room = std::max<std::int64_t>(skin_limit::kCachedPixels,
                                             skin_limit::kCachedLayers * pixels(frame));
    // The whole tree is emptied from its root, not just the oldest pictures; windows build theirs
    // again when they are next painted.
    if (cachedPixels(*root) + pixels(areaOf(window)) > room) root->InvalidateBackground();
    return true;
}

}  // namespace

// Null takes the image away. The children have copies of it in their pictures, so they are emptied
// and redrawn too.
void XMLWindow::setImage(int zorder, ref_ptr<SkinBitmap> image) {
    if (image) {
        images_[zorder] = std::move(image);
    } else {
        images_.erase(zorder);
    }
    InvalidateBackground();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void XMLWindow::InvalidateBackground() {
    backgrounds_.clear();
    for (const auto& child : children_) child->InvalidateBackground();
}

/// What the window is filled with; nothing lets the parent show through.
Brush XMLWindow::ground() const {
    // The window's own colour comes first. After that a child stays unfilled unless it is a
    // dialog; a dialog or a window without a parent takes the brush of its class, or a system
    // colour if that has none.
    if (const auto color = GetBackgroundColor()) return Brush(*color);
    if (parent_ && !dialogMode_) return {};
    const auto kind = GetClassInfoEx(GetClassName(hwnd()));
    if (kind && !kind->background.fillsNothing()) return kind->background;
    return Brush(dialogMode_ ? SysColor::buttonFace : SysColor::window);
}

void XMLWindow::PaintBackground(DC& dc) {
    if (const Brush brush = ground()) dc.FillRect(GetClientRect(hwnd()), brush);
    // Skins put aside what is not to be seen, with a number of 0 or beyond the others.
    const auto draw = [&](const auto& elements) {
        // With images numbered 1, 2 and 9 the size is 3, so 1 and 2 are drawn and 9 is not. A map
        // that isn't empty has a size of at least 1, so the end never lies before the start.
        const auto last = elements.upper_bound(static_cast<int>(elements.size()));
        for (auto each = elements.lower_bound(1); each != last; ++each) each->second->Draw(dc);
    };
    draw(images_);
    draw(texts_);
}

// There is one picture for each drawing state; an empty one means that this state has not been
// built.
Bitmap XMLWindow::GetCachedBackground(int state) const {
    const auto found = backgrounds_.find(state);
    return found == backgrounds_.end() ? Bitmap() : found->second;
}

void XMLWindow::setCachedBackground(int state, Bitmap picture) {
    backgrounds_[state] = std::move(picture);
}

void XMLWindow::BuildBackground() {
    // Painting may change the state and empty the cache, so the picture gets there only afterwards.
    const int state = drawingState();
    const RECT client = GetClientRect(hwnd());
    MemoryDC dc(client.size());
    // The parent's part has to be there first, because PaintBackground() may fill nothing and only
    // draw on top of it.
    if (parent_) parent_->DrawBackgroundForChild(hwnd(), dc, client);
    PaintBackground(dc);
    setCachedBackground(state, dc.bitmap());
}

void XMLWindow::DrawBackground(DC& dc, const RECT& area) {
    // Room is made only when a picture is to be built, as this can empty the caches of the whole
    // frame.
    if (NeedsBackground() && makeRoomForBackground(*this)) BuildBackground();
    const Bitmap picture = GetBackgroundBitmap();
    // The picture covers the whole client area, so the same coordinates hold in source and target.
    if (picture) return dc.BitBlt(area, MemoryDC(picture), area.origin());
    const auto saved = dc.save();
    // PaintBackground() always paints the full client area; the clipping keeps it within the part
    // that was asked for.
    dc.IntersectClipRect(area.intersected(GetClientRect(hwnd())));
    if (parent_) parent_->DrawBackgroundForChild(hwnd(), dc, area);
    PaintBackground(dc);
}

void XMLWindow::DrawBackgroundForChild(HWND child, DC& dc, const RECT& area) {
    // For a child at (30, 40) the origin is shifted so that this window's point (30, 40) falls on
    // the child's (0, 0), and an area from (0, 0) to (10, 10) is asked for as (30, 40) to (40,
    // 50). DrawBackground() may turn to this window's own parent in the same way, so the shifts
    // add up until a picture is found or no parent is left.
    const POINT corner = MapWindowPoint(child, hwnd(), {});
    const auto saved = dc.save();
    dc.OffsetOrigin(POINT() - corner);
    DrawBackground(dc, area.movedBy(corner));
}

}  // namespace tovan::launcher
