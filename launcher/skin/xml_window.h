#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/skin_ui_object.h"
#include "platform/controls/tool_tip.h"
#include "platform/drawing/dc.h"
#include "platform/formats/xml_document.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {

class GDIPlusTextElement;
class SkinBitmap;

/// Every window and control of the launcher: a window described by an element of a skin. Window
/// classes derive from XMLWindowImpl (xml_window_impl.h), which adds creation and messages.
///
/// It makes the windows, images and texts that its element holds, lays them out when its size
/// changes, and paints. What it paints is kept as a picture, with all that shows through of the
/// windows around it; whatever changes the look calls InvalidateBackground(). Every DC that is
/// handed on has the coordinates of the window that paints on it.
class XMLWindow : public CWindowImpl, public SkinUIObject {
  public:
    /// Keeps the element and reads its attributes.
    virtual void SetXMLNode(const XMLNode& node);
    const XMLNode& GetXMLNode() const { return node_; }

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    SkinUIObject* FindWindowByName(std::u16string_view name) override;

    XMLWindow* parent() const { return parent_; }
    bool isDialog() const { return dialogMode_; }

    // Children
    virtual void CreateChildWindows();
    /// Makes what one element inside this window's describes. The answer is null when that is no
    /// window, or when nobody knows the tag.
    virtual XMLWindow* CreateChildElement(std::u16string_view tag, const XMLNode& node, int id);
    /// Makes the child that the element holds but did not want made at once.
    virtual XMLWindow* CreateChildByName(std::u16string_view path);
    virtual XMLWindow* AddChildFromNode(const XMLNode& node, int id);
    /// Takes in a window that exists; from now on it is laid out here.
    void addChildWindow(ref_ptr<XMLWindow> child);
    /// Lets it go without ending it; null when it is no child of this window.
    ref_ptr<XMLWindow> removeChildWindow(const XMLWindow* child);
    /// Whether a child marked as optional is wanted.
    virtual bool IncludeOptionalChild(const XMLNode&) { return true; }
    XMLWindow* FindChildWindow(std::u16string_view id, bool recursive = false) const;
    XMLWindow* FindChildByHandle(HWND window, bool recursive = false) const;
    /// The child with the id, as what it is; null when it is missing or something else.
    template <class Control>
    Control* child(std::u16string_view id) const {
        return dynamic_cast<Control*>(FindChildWindow(id, true));
    }
    const std::vector<ref_ptr<XMLWindow>>& children() const { return children_; }

    /// Has the window's text shown while the mouse rests on it; false when there is none.
    virtual bool AddToolTip();
    virtual void SetToolTipText(std::u16string text);

    // Layout
    virtual void RepositionChildren();
    virtual void Reposition(DeferredPositions& positions);
    /// Whether the last layout left a part of it outside its parent.
    virtual bool IsClipped() const { return !fullyVisible_; }
    /// Lets the next layout make the window wide enough for a line of text in the font, or else in
    /// its own. It becomes narrower only if its element allows that.
    void SizeWindowToText(std::u16string_view text, int padding, const Font& font = {});

    // Painting
    /// Replaces the image with that number in the order of drawing; null takes it away.
    void setImage(int zorder, ref_ptr<SkinBitmap> image);
    /// The look has changed. Windows inside show this one through, so theirs is drawn anew too.
    virtual void InvalidateBackground();
    /// Whether there is no picture for the present drawing state.
    virtual bool NeedsBackground() const { return !GetBackgroundBitmap(); }
    /// Makes that picture: what shows through, then PaintBackground(). Most windows override only
    /// the latter; one that overrides this stores its pictures with setCachedBackground().
    virtual void BuildBackground();
    /// The picture of the present drawing state; none until it is built.
    virtual Bitmap GetBackgroundBitmap() const { return GetCachedBackground(drawingState()); }
    Bitmap GetCachedBackground(int state) const;
    virtual std::optional<COLORREF> GetBackgroundColor() const { return bkgndColor_; }
    /// What this window adds to what shows through: its colour, images and texts.
    virtual void PaintBackground(DC& dc);
    /// The window as it is seen.
    virtual void DrawBackground(DC& dc, const RECT& area);
    /// What of this window lies under a child; the area is the child's.
    void DrawBackgroundForChild(HWND child, DC& dc, const RECT& area);
    /// Answers WM_PAINT. What lies on the background is painted here.
    virtual void PaintDoubleBuffered(DC& dc, const RECT& area) { DrawBackground(dc, area); }

  protected:
    RECT clientArea() const override;
    /// By itself, whether or not its parent is shown already.
    bool visible() const override { return GetWindowStyle(hwnd()) & WS_VISIBLE; }
    /// Windows with several looks have a picture for each.
    virtual int drawingState() const { return 0; }
    void setCachedBackground(int state, Bitmap picture);
    /// Lays the children out and drops the pictures, which have the old size.
    void fitToSize();
    void endChildren();

    XMLWindow* parent_ = nullptr;
    /// Backgrounds are filled, and children get tab stops, as in a dialog.
    bool dialogMode_ = false;
    bool allowSizeWindowToSizeSmaller_ = false;
    int minAutoSize_ = -1;
    std::u16string toolTipText_;
    std::optional<COLORREF> bkgndColor_;

  private:
    void createChild(const XMLNode& node);
    Brush ground() const;

    XMLNode node_;
    bool fullyVisible_ = true;
    std::vector<ref_ptr<XMLWindow>> children_;
    /// By z-order.
    std::map<int, ref_ptr<SkinBitmap>> images_;
    std::map<int, ref_ptr<GDIPlusTextElement>> texts_;
    /// By drawing state.
    std::map<int, Bitmap> backgrounds_;
};

/// Shows the tips of all skinned windows.
ToolTip GetToolTipWindow();

/// The object of a window's child with that id; null when there is none, or it isn't skinned.
XMLWindow* GetDlgItemObject(HWND window, int id);

}  // namespace tovan::launcher
