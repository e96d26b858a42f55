#include "tools/gallery/texts.h"

#include "platform/resources/resources.h"

namespace tovan::gallery {

HMODULE galleryTexts() {
    static const HMODULE library = [] {
        // Beside the gallery itself: a bare name would be looked for in the suite's folder.
        const std::u16string program = GetModuleFileName();
        return LoadLibrary(program.substr(0, program.rfind(u'\\') + 1) + u"MainrENU.dll");
    }();
    return library;
}

std::u16string galleryText(int number) {
    return LoadString(galleryTexts(), static_cast<UINT>(number));
}

}  // namespace tovan::gallery
