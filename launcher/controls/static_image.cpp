/*
 * Paints one bitmap of the skin as a window's background. ReadAttributes looks the bitmap up by
 * name, and PaintBackground draws it over the client area or centred in its own size.
 */
#include "launcher/controls/static_image.h"

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {

WNDCLASSEX& TovanStaticImage::kind() {
    static WNDCLASSEX kind = controlClass<TovanStaticImage>(u"TovanStaticImage");
    return kind;
}

const MessageMap& TovanStaticImage::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanStaticImage::OnCreate),
            on<WM_GETDLGCODE>(&TovanStaticImage::OnGetDlgCode),
        },
        XMLControlImpl::messages());
    return map;
}

LRESULT TovanStaticImage::OnCreate() {
    ModifyStyle(hwnd(), WS_TABSTOP, 0);
    return XMLControlImpl::OnCreate();
}

void TovanStaticImage::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    centerImage_ = attributes.GetBool(u"centerImage");
    if (const auto name = attributes.GetValue(u"image")) image_ = GetSkin()->findBitmap(*name);
}

void TovanStaticImage::CopyState(const XMLControlImpl& other) {
    XMLControlImpl::CopyState(other);
    // Only another image control has a picture to hand over; with any other kind the present one
    // stays.
    if (const auto* image = dynamic_cast<const TovanStaticImage*>(&other)) image_ = image->image_;
}

void TovanStaticImage::PaintBackground(DC& dc) {
    if (!image_) return;
    const RECT client = clientArea();
    const RECT image = image_->GetRect();
    // A 10 by 10 picture in a 40 by 20 client area moves by 15 and 5. For a larger picture the
    // offsets turn negative, so it sticks out on both sides.
    const RECT middle =
        image.movedBy((client.width() - image.width()) / 2, (client.height() - image.height()) / 2);
    image_->Draw(dc, centerImage_ ? middle : client);
}

}  // namespace tovan::launcher
