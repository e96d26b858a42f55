#pragma once

#include <map>

#include "launcher/controls/static_image.h"

namespace tovan::launcher {

/// Knows several pictures of the skin, and shows the one whose name it gets as its text.
class TovanStaticMultiImage : public TovanStaticImage {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// A name that it doesn't know shows nothing.
    void SelectImage(std::u16string_view name);

  protected:
    const MessageMap& messages() const override;

  private:
    std::map<std::u16string, ref_ptr<BitmapElement>> pictures_;
    std::u16string selected_;
};

}  // namespace tovan::launcher
