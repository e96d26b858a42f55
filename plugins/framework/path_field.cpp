#include "plugins/framework/path_field.h"

#include "platform/window/window.h"
#include "plugins/framework/places.h"

namespace tovan::plugin {

void PathField::show(std::u16string_view path, std::u16string_view otherwise) {
    path_ = path;
    if (path.empty())
        SetWindowText(field_, otherwise);
    else
        fit();
}

void PathField::fit() const {
    constexpr LONG kMargins = 24;
    if (path_.empty()) return;
    SetWindowText(field_, fitPath(field_, path_, GetClientRect(field_).width() - kMargins));
}

}  // namespace tovan::plugin
