#pragma once

#include "launcher/skin/xml_skin.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

class XMLControl;

/// A skin whose elements may be controls: their tags stand in one table.
///
/// A button, label or image whose command id a dialog's control already has adopts that control, if
/// it is of the right kind, instead of making a second one.
class UIControlsSkin : public XMLSkin {
  public:
    using XMLSkin::XMLSkin;

    ref_ptr<XMLWindow> CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) override;
    /// Makes the window of a "control" element, of whatever class that names, and hands it to the
    /// object. Null when there is no such class.
    virtual HWND CreateChild(XMLWindow& parent, const XMLNode& node, int id, XMLControl& control);
};

}  // namespace tovan::launcher
