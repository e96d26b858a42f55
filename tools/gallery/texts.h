#pragma once

#include <string>

#include "platform/system/modules.h"

/// What the gallery says, and the numbers by which code and texts know each other. What stands on a
/// page has numbers from a hundred times the page's on.
namespace tovan::gallery {

enum GalleryNumber : int {
    kGallery = 10,

    /// The pages: their names, and the commands that open them.
    kButtonPage = 11,
    kTextPage = 12,
    kListPage = 13,
    kBarPage = 14,
    kDialogPage = 15,
    kColorPage = 16,
    kBrowserPage = 17,

    /// The commands that choose a ColorScheme, in its order.
    kStandardColors = 21,
    kHighContrastDark = 23,

    kStatusLine = 31,
    kPageList = 32,
    kAbout = 33,
    kClose = 34,
    kCommandReport = 35,
    kNotifyReport = 36,
};

/// The library with the gallery's texts, menus and dialogs.
HMODULE galleryTexts();
std::u16string galleryText(int number);

}  // namespace tovan::gallery
