#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/skin_ui_object.h"
#include "platform/drawing/dc.h"
#include "platform/formats/xml_document.h"
#include "platform/window/window_object.h"

namespace tovan {

class GDIPlusTextElement;
class SkinBitmap;
class XMLFile;

/// Base of every window and control of the launcher: a window described by an element of a skin.
///
/// It makes the windows, images and texts that its element holds, lays them out when its size
/// changes, and paints double-buffered. Its background (colour, images, texts, and what shows
/// through of the parent) is kept as a picture; whatever changes the look calls
/// InvalidateBackground().
class XMLWindow : public CWindowImpl, public SkinUIObject {
  public:
    XMLWindow();
    ~XMLWindow() override;

    /// Makes the window in its parent, as its element says; false when that fails.
    virtual bool CreateFromXML(const XMLNode& node, XMLWindow& parent, int id);
    /// Keeps the element and reads its attributes.
    virtual void SetXMLNode(const XMLNode& node);
    const XMLNode& GetXMLNode() const { return node_; }

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void InvalidateBackground() override { backgrounds_.clear(); }
    SkinUIObject* FindWindowByName(std::u16string_view name) override;

    XMLWindow* parent() const { return parent_; }
    void setParent(XMLWindow* parent) { parent_ = parent; }

    // Children
    virtual void CreateChildWindows();
    virtual void CreateChildElement(std::u16string_view tag, const XMLNode& node, int id);
    /// Makes the child that the element holds but did not want made at once.
    virtual void CreateChildByName(std::u16string_view path);
    virtual XMLWindow* AddChildFromNode(const XMLNode& node, int id);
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

    // Layout
    virtual void RepositionChildren();
    virtual void Reposition(DeferredPositions& positions);
    /// Whether the last layout left a part of the window outside its parent.
    virtual bool IsClipped() const { return !fullyVisible_; }

    // Tooltip
    virtual bool AddToolTip();
    virtual void SetToolTipText(std::u16string text);

    // Painting
    virtual void PaintDoubleBuffered(DC& dc, const RECT& area);
    /// Colour, images and texts of this window alone.
    virtual void PaintBackground(DC& dc);
    /// The background as it is seen, with (0, 0) of the DC at the area's corner.
    virtual void DrawBackground(DC& dc, const RECT& area);
    virtual void BuildBackground();
    virtual bool NeedsBackground() const { return backgrounds_.empty(); }
    /// Paints what lies under a child, for children that show it through.
    void DrawBackgroundForChild(const XMLWindow& child, DC& dc, const RECT& area);
    /// Keeps the entry that the window was made from as long as the window.
    void SetDefinitionFile(ref_ptr<XMLFile> file) { definitionFile_ = std::move(file); }

  protected:
    const MessageMap& messages() const override;
    RECT clientArea() const override;
    bool visible() const override { return IsWindowVisible(hwnd()); }

    // What every skinned window does with its messages.
    LRESULT OnCreate();
    void OnSize();
    void OnEnable();
    void OnPaint(DC* given);
    Answer OnKey();

    /// Backgrounds are filled, and children get tab stops, as in a dialog.
    bool dialogMode_ = false;
    bool allowSizeWindowToSizeSmaller_ = false;
    int minAutoSize_ = -1;
    std::u16string toolTipText_;
    std::optional<COLORREF> bkgndColor_;
    /// By drawing state; plain windows have only state 0.
    std::map<int, Bitmap> backgrounds_;

  private:
    XMLWindow* parent_ = nullptr;
    XMLNode node_;
    std::vector<ref_ptr<XMLWindow>> children_;
    /// By z-order; drawn from 1 on.
    std::map<int, ref_ptr<SkinBitmap>> images_;
    std::map<int, ref_ptr<GDIPlusTextElement>> texts_;
    ref_ptr<XMLFile> definitionFile_;
    bool ignoreImage_ = false;
    bool positioned_ = false;
    bool fullyVisible_ = true;
};

}  // namespace tovan
