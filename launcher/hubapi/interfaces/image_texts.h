#pragma once

#include "engine/interfaces/refused_image.h"
#include "platform/system/shown_path.h"

/// Why a disc image, or the folder for what a run makes, cannot be used: in the words of all tasks.
namespace tovan::hub_text {

/// %1: the file, %2: the image, %3: its path. What differs for a file that belongs to the image
/// comes second.
inline constexpr struct {
    FileTrouble why;
    int ofImage;
    int ofPart;
} kFileTroubles[] = {
    {FileTrouble::diskGone, 41893, 41893},    {FileTrouble::missing, 41867, 41819},
    {FileTrouble::forbidden, 41888, 41888},   {FileTrouble::unreadable, 41817, 41817},
    {FileTrouble::incomplete, 41889, 41889},  {FileTrouble::unlikeSheet, 41900, 41900},
    {FileTrouble::unknownKind, 41868, 41887}, {FileTrouble::unsupported, 41898, 41899},
    {FileTrouble::damaged, 41885, 41885},     {FileTrouble::changed, 41886, 41886},
};

/// %1: the folder.
inline constexpr std::pair<FileTrouble, int> kFolderTroubles[] = {
    {FileTrouble::folderGone, 41895},
    {FileTrouble::folderForbidden, 41896},
    {FileTrouble::folderFailed, 41897},
};

/// Also what its user can do about it. `fill` finds a text by its number, and puts three into it.
/// Where no file is known to be at fault, the image is.
template <class Fill>
std::u16string imageTrouble(UnusableFile file, std::u16string_view image, Fill fill) {
    if (file.path.empty()) file = {std::u16string(image), FileTrouble::unreadable};
    const std::u16string part = shownName(file.path);
    const std::u16string main = shownName(image);
    for (const auto& [why, ofImage, ofPart] : kFileTroubles) {
        if (why == file.why)
            return fill(part == main ? ofImage : ofPart, part, main, shownPath(image));
    }
    return {};
}

}  // namespace tovan::hub_text
