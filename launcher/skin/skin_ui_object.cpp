/*
 * Works out the rectangle of an object in a skinned window from its bindings, offsets, size and
 * alignment. ReadAttributes() stores these, and CalcRect() later turns them into a rectangle, one
 * direction after the other: placeBetween() sets the bound edges through boundTo(), then align()
 * moves the result. An edge bound to a sibling reads that sibling's stored rectangle, so siblings
 * must be laid out before the objects that refer to them.
 */
#include "launcher/skin/skin_ui_object.h"

#include <algorithm>
#include <vector>

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kParent = u"parent";

// The member pointer picks the side of a RECT, so the same code serves all four edges.
struct EdgeNames {
    LONG RECT::*place;
    std::u16string_view name;
    std::u16string_view bound;
    std::u16string_view offset;
};

/// In the order of SkinUIObject::Edge.
constexpr EdgeNames kEdges[] = {
    {&RECT::left, u"left", u"boundLeft", u"offsetLeft"},
    {&RECT::top, u"top", u"boundTop", u"offsetTop"},
    {&RECT::right, u"right", u"boundRight", u"offsetRight"},
    {&RECT::bottom, u"bottom", u"boundBottom", u"offsetBottom"},
};

// Relies on the order of the enum, in which right and bottom come last.
constexpr bool isFar(SkinUIObject::Edge edge) {
    return edge >= SkinUIObject::kRight;
}
// Opposite edges lie two apart in the enum: top is 1 and gives 3, bottom; bottom gives (3 + 2) % 4
// = 1, top again.
constexpr SkinUIObject::Edge opposite(SkinUIObject::Edge edge) {
    return static_cast<SkinUIObject::Edge>((edge + 2) % 4);
}

}  // namespace

/// One of the two directions in which an object is placed, each by itself.
struct SkinUIObject::Axis {
    Edge near;
    Edge far;
    int size;
    const std::u16string& alignment;
    const std::u16string& otherAlignment;
};

void SkinUIObject::ReadAttributes(const XMLAttributeParser& attributes) {
    for (const Edge edge : {kLeft, kTop, kRight, kBottom}) {
        bind(edge, attributes.GetString(kEdges[edge].bound),
             attributes.getCoordinate(kEdges[edge].offset));
    }
    // Has to follow the loop, as it overwrites the four names. The offsets read there stay and act
    // as margins.
    if (attributes.GetBool(u"boundToParentOnAllSides")) BindToParentOnAllSides();
    width_ = attributes.getCoordinate(u"width");
    height_ = attributes.getCoordinate(u"height");
    id_ = attributes.GetString(u"id");
    valign_ = attributes.GetString(u"valign");
    halign_ = attributes.GetString(u"halign");
    shiftIfBoundedToInvisibleWindow_ = attributes.GetBool(u"shiftIfBoundedToInvisibleWindow");

    // Gives the object a rectangle before the first layout. standsFree() needs the bindings, the
    // size and the alignments, so this comes after all of them.
    const POINT corner{bindings_.offset[kLeft], bindings_.offset[kTop]};
    rect_ = RECT::at(standsFree() ? corner : POINT(), {width_, height_});
}

void SkinUIObject::bind(Edge edge, std::u16string_view to, int offset) {
    bindings_.to[edge] = to;
    bindings_.offset[edge] = offset;
}

void SkinUIObject::BindToParentOnAllSides() {
    bindings_.to.fill(std::u16string(kParent));
}

void SkinUIObject::setLayoutSize(SIZE size) {
    width_ = size.cx;
    height_ = size.cy;
}

XMLSkin* SkinUIObject::GetSkin() const {
    return skin_ ? skin_ : GetCurrentSkin();
}

bool SkinUIObject::isBound() const {
    return !std::ranges::all_of(bindings_.to, &std::u16string::empty) || !valign_.empty() ||
           !halign_.empty();
}

/// Whether size and offsets alone say where the object is.
bool SkinUIObject::standsFree() const {
    return width_ && height_ && !isBound();
}

// Replaces the offsets too: left and top come from the place, right and bottom become 0.
// Afterwards the object stands free unless the place has no width or no height.
void SkinUIObject::keepPlace(const RECT& place) {
    if (width_ || height_ || isBound()) return;
    bindings_.offset = {place.left, place.top};
    width_ = place.width();
    height_ = place.height();
}

RECT SkinUIObject::CalcRect(const RECT& parent) {
    if (standsFree()) {
        rect_ = RECT::at({bindings_.offset[kLeft], bindings_.offset[kTop]}, {width_, height_});
        return rect_;
    }
    // Starting from the parent's rectangle means that an edge which nothing sets stays on the
    // parent's edge.
    rect_ = parent;
    // Here the swapped attributes are sorted out: valign_ serves the horizontal axis and halign_
    // the vertical one.
    const Axis across{kLeft, kRight, width_, valign_, halign_};
    const Axis down{kTop, kBottom, height_, halign_, valign_};
    for (const Axis& axis : {across, down}) {
        placeBetween(axis);
        align(axis);
    }
    return rect_;
}

/// Where the edge lies that a binding names; nothing when it leads nowhere.
std::optional<LONG> SkinUIObject::boundTo(Edge edge) {
    const auto& [place, edgeName, bound, offsetName] = kEdges[edge];
    SkinUIObject* from = this;
    std::vector<const SkinUIObject*> passed;
    for (;;) {
        const std::u16string& name = from->bindings_.to[edge];
        // Offsets point inwards: an offsetRight of 10 puts the right edge 10 to the left of what
        // it is bound to.
        const int offset = from->bindings_.offset[edge] * (isFar(edge) ? -1 : 1);
        // A hidden sibling that is bound to nothing leaves its own place.
        if (name.empty()) return from->rect_.*place;
        SkinUIObject* const target = from->FindWindowByName(name);
        if (!target) {
            if (XMLSkin* skin = GetSkin()) {
                skin->logOnce(format(u"%s: UIObject %s couldn't bind to %s because %s is missing",
                                     skin->loadingName(), id_, edgeName, name));
            }
            return std::nullopt;
        }
        if (name == kParent) return target->clientArea().*place + offset;
        // The flag of the object being placed decides for the whole chain, while names and offsets
        // come from the hidden sibling reached last.
        const bool takesItsPlace = shiftIfBoundedToInvisibleWindow_ && !target->visible();
        // Siblings are joined at facing edges: a left edge bound to a sibling whose right is 80,
        // with offset 5, lies at 85. The parent above is met at the same edge instead.
        if (!takesItsPlace) return target->rect_.*kEdges[opposite(edge)].place + offset;
        // Hidden siblings that are bound to each other would keep the loop going for ever.
        if (std::ranges::find(passed, target) != passed.end()) return std::nullopt;
        passed.push_back(target);
        from = target;
    }
}

void SkinUIObject::placeBetween(const Axis& axis) {
    for (const Edge edge : {axis.near, axis.far}) {
        if (bindings_.to[edge].empty()) continue;
        LONG& place = rect_.*kEdges[edge].place;
        // A binding that leads nowhere leaves the edge where it was.
        place = boundTo(edge).value_or(place);
        // The size counts only while the opposite edge is unbound. With a width of 100, a left
        // edge at 20 puts the right one at 120; with both edges bound, the width is ignored here.
        if (!axis.size || !bindings_.to[opposite(edge)].empty()) continue;
        rect_.*kEdges[opposite(edge)].place = place + (isFar(edge) ? -axis.size : axis.size);
    }
}

/// Puts the object into the room that its bindings leave. Its offsets count here too.
void SkinUIObject::align(const Axis& axis) {
    LONG& near = rect_.*kEdges[axis.near].place;
    LONG& far = rect_.*kEdges[axis.far].place;
    const int offset = bindings_.offset[axis.near];
    const int farOffset = bindings_.offset[axis.far];
    if (!axis.alignment.empty()) {
        LONG start = 0;
        // In a room from 0 to 200 a size of 50 starts at 75, and the near offset is added to that.
        // If only one edge is bound and a size is given, the room is already exactly that size, so
        // all three words give the same start.
        if (axis.alignment == u"center") start = near + (far - near - axis.size) / 2;
        if (axis.alignment == kEdges[axis.near].name) start = near;
        if (axis.alignment == kEdges[axis.far].name) start = far - axis.size;
        near = start + offset;
        far = near + axis.size;
    } else if (!axis.otherAlignment.empty()) {
        // Reached when only the other direction is aligned. In a parent from 0 to 200, a near
        // offset of 10 and a size of 50 give 10 to 60; a far offset of 20 takes precedence over
        // the size and gives 10 to 180.
        if (bindings_.to[axis.near].empty()) near = offset;
        if (bindings_.to[axis.far].empty()) far = farOffset ? far - farOffset : near + axis.size;
    }
}

}  // namespace tovan::launcher
