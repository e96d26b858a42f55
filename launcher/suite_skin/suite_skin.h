#pragma once

#include "launcher/suite_skin/hub_skin.h"

namespace tovan::launcher {

/// The launcher's own skin, and the main one of the process: plug-ins take from it what theirs
/// lack. It knows the commands behind the "id" of its elements, and the texts behind the names that
/// begin with "QXS_".
class SuiteSkin : public HubSkin {
  public:
    /// Becomes the main skin. Its package stands in the folder's subfolder "Skins".
    explicit SuiteSkin(std::u16string_view folder);
    ~SuiteSkin() override;

    /// What the skin says about a kind of category, such as "Audio"; none for an unknown kind.
    XMLNode GetCategoryTypeNode(std::u16string_view type) const;

    /// What an "image" element describes, in a window's care, with a picture out of any skin.
    static ref_ptr<SkinBitmap> CreateSkinBitmapFromNode(XMLWindow& owner, XMLSkin& skin,
                                                        const XMLNode& node);

  protected:
    void InitCommandIds() override;
    void InitStringIds() override;
};

/// Null until there is one.
SuiteSkin* mainSkin();

}  // namespace tovan::launcher
