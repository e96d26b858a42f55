#include "plugins/framework/image_field.h"

#include "plugins/framework/controls.h"
#include "plugins/framework/places.h"

namespace tovan::plugin {

ImageField::ImageField(const TaskHost& host, std::u16string_view xmlId, HWND driveBox)
    : host_(host), field_(host.control(xmlId)), driveBox_(driveBox) {}

void ImageField::show(bool onlyImages, std::u16string_view path) {
    path_ = path;
    setVisible(field_, onlyImages);
    setVisible(driveBox_, !onlyImages);
    fit();
}

void ImageField::fit() const {
    if (path_.empty())
        SetWindowText(field_, host_.hubText(hub_text::kNoImageChosen));
    else
        showPath(field_, path_);
}

}  // namespace tovan::plugin
