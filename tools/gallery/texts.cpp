#include "tools/gallery/texts.h"

#include "platform/base/path_text.h"
#include "platform/resources/resources.h"

namespace tovan::gallery {

HMODULE galleryTexts() {
    static const HMODULE library = [] {
        // Beside the gallery itself: a bare name would be looked for in the suite's folder.
        return LoadLibrary(joinPath(parentFolder(GetModuleFileName()), u"MainrENU.dll"));
    }();
    return library;
}

std::u16string galleryText(int number) {
    return LoadString(galleryTexts(), static_cast<UINT>(number));
}

}  // namespace tovan::gallery
