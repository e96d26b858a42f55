#include "launcher/controls/labels/multi_image.h"

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

const MessageMap& TovanStaticMultiImage::messages() const {
    static const MessageMap map({on<WM_SETTEXT>(&TovanStaticMultiImage::SelectImage)},
                                TovanStaticImage::messages());
    return map;
}

void TovanStaticMultiImage::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanStaticImage::ReadAttributes(attributes);
    image_ = nullptr;
    const int count = attributes.getCoordinate(u"numImages");
    for (int i = 0; i < count; ++i) {
        const auto name = attributes.GetValue(format(u"Image%d", i));
        if (!name) continue;
        pictures_[*name] = GetSkin()->findBitmap(*name);
        if (i == 0) image_ = pictures_[*name];
    }
}

void TovanStaticMultiImage::SelectImage(std::u16string_view name) {
    if (equalIgnoringCase(name, selected_)) return;
    selected_ = name;
    const auto found = pictures_.find(selected_);
    image_ = found == pictures_.end() ? nullptr : found->second;
    InvalidateBackground();
    InvalidateRect(hwnd());
}

}  // namespace tovan::launcher
