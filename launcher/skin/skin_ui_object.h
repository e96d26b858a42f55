#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "platform/base/geometry.h"

namespace tovan::launcher {

class XMLAttributeParser;
class XMLSkin;

/// Whatever has a place in a skinned window: a child window, an image, a text. Each edge is bound
/// to the parent's client area or to a sibling, or follows from the size.
///
/// The attribute "valign" places horizontally and "halign" vertically; skins are written that way.
class SkinUIObject {
  public:
    enum Edge { kLeft, kTop, kRight, kBottom };

    virtual ~SkinUIObject() = default;

    virtual void ReadAttributes(const XMLAttributeParser& attributes);
    /// Computes the object's rectangle in a parent of that size, keeps it and returns it.
    virtual RECT CalcRect(const RECT& parent);
    virtual RECT GetRect() const { return rect_; }
    virtual void SetRect(const RECT& rect) { rect_ = rect; }
    /// What a binding name means: "parent", or the id of a sibling that has been laid out before.
    virtual SkinUIObject* FindWindowByName(std::u16string_view name) = 0;

    virtual void SetSkin(XMLSkin* skin) { skin_ = skin; }
    /// The skin it came from, else the one loaded last.
    virtual XMLSkin* GetSkin() const;

    /// As the attributes of the element do: to "parent", to the id of a sibling, or to nothing.
    void bind(Edge edge, std::u16string_view to, int offset = 0);
    void BindToParentOnAllSides();
    const std::u16string& binding(Edge edge) const { return bindings_.to[edge]; }
    int offset(Edge edge) const { return bindings_.offset[edge]; }
    /// "width" and "height"; 0 is not given. A change shows at the next layout.
    SIZE layoutSize() const { return {width_, height_}; }
    void setLayoutSize(SIZE size);
    const std::u16string& id() const { return id_; }

  protected:
    /// Stays there if the element says nothing about its place.
    void keepPlace(const RECT& place);
    /// The area that an object bound to this one as its parent lies in.
    virtual RECT clientArea() const { return RECT::at({}, rect_.size()); }
    /// Objects that can be hidden say whether they are seen; siblings may then move up.
    virtual bool visible() const { return true; }

    struct Bindings {
        std::array<std::u16string, 4> to;
        std::array<int, 4> offset{};
    };

    Bindings bindings_;
    std::u16string valign_;
    std::u16string halign_;
    std::u16string id_;
    /// 0 = not given.
    int width_ = 0;
    int height_ = 0;
    bool shiftIfBoundedToInvisibleWindow_ = false;
    RECT rect_;

  private:
    struct Axis;

    bool isBound() const;
    bool standsFree() const;
    std::optional<LONG> boundTo(Edge edge);
    void placeBetween(const Axis& axis);
    void align(const Axis& axis);

    XMLSkin* skin_ = nullptr;
};

}  // namespace tovan::launcher
