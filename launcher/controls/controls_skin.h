#pragma once

#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {

/// A skin whose elements may be controls: their tags stand in one table.
///
/// An element whose command id a dialog's control already has takes over that control, if it is of
/// the right kind, instead of making a second one.
class UIControlsSkin : public XMLSkin {
  public:
    using XMLSkin::XMLSkin;

    ref_ptr<XMLWindow> CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) override;
};

}  // namespace tovan::launcher
