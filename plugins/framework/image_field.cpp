#include "plugins/framework/image_field.h"

#include "plugins/framework/controls.h"

namespace tovan::plugin {

ImageField::ImageField(const TaskHost& host, std::u16string_view xmlId, HWND driveBox)
    : host_(host), field_(host.control(xmlId)), driveBox_(driveBox), path_(field_) {}

void ImageField::show(bool onlyImages, std::u16string_view path) {
    setVisible(field_, onlyImages);
    setVisible(driveBox_, !onlyImages);
    path_.show(path, host_.hubText(hub_text::kNoImageChosen));
}

}  // namespace tovan::plugin
