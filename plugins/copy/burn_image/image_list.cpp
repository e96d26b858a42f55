/*
 * Keeps the combo box of image files filled and remembers which one the user chose. Typed or
 * browsed paths go through add(), which maps them to the main file of their image, puts that among
 * the recent ones and refreshes. A refresh reads the recent list again, works out a proposal for
 * when nothing is chosen, and makes the rows anew. Rows follow paths_ in order, so a row number is
 * an index into it.
 */
#include "plugins/copy/burn_image/image_list.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/window/background_question.h"
#include "plugins/copy/common/image_recording.h"
#include "plugins/copy/common/recent_images.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/files.h"
#include "plugins/framework/places.h"

namespace tovan::caddeck {
namespace {

/// Of the box's arrow and margins.
constexpr LONG kBoxFurniture = 44;

// For "movie (2).gi" the stem is "movie (2)", 9 characters long with the blank at 5, so the number
// is the 9 - 5 - 3 = 1 character from position 7: "2". The result is "movie.gi".
std::u16string withoutPartNumber(std::u16string_view path) {
    const std::u16string stem = withExtension(path, u"");
    const std::size_t blank = stem.rfind(u" (");
    if (blank == stem.npos || !stem.ends_with(u')')) return std::u16string(path);
    const std::u16string number = stem.substr(blank + 2, stem.size() - blank - 3);
    // The second test wants a digit other than zero, so "()" and "(0)" are no parts; "(2a)"
    // already fails the first.
    const bool isPart = number.find_first_not_of(u"0123456789") == number.npos &&
                        number.find_first_not_of(u'0') != number.npos;
    return isPart ? stem.substr(0, blank) + extension(path) : std::u16string(path);
}

std::u16string filter(const TaskHost& host) {
    // Goes in twice, into the words that the user reads and into the pattern that picks the files,
    // so that the two agree.
    const std::u16string_view sheets = takesExtendedImages(host) ? u"; *.cue" : u"";
    return format(u"%s (*.gi; *.iso; *.udi%s)|*.gi;*.iso;*.udi%s|", host.ownText(text::kDiscImages),
                  sheets, sheets);
}

/// Empty when all have been deleted since.
std::u16string firstThere(const std::vector<std::u16string>& paths) {
    const auto find = [paths] {
        const auto found = std::ranges::find_if(paths, plugin::FileExists);
        return found == paths.end() ? std::u16string() : *found;
    };
    // While a disk sleeps, nobody knows of any that it is gone.
    return askAwakeDisk(find).value_or(paths.empty() ? u"" : paths.front());
}

}  // namespace

std::u16string mainFileOf(std::u16string_view path) {
    std::u16string main(path);
    if (hasExtension(path, u"gi")) main = withoutPartNumber(path);
    if (hasExtension(path, u"bin")) main = withExtension(path, u"cue");
    if (main == path) return main;
    // Only a definite yes replaces the path. A no and a disk that gives no answer both keep what
    // was given.
    const auto isThere = askAwakeDisk([main] { return plugin::FileExists(main); });
    return isThere == true ? main : std::u16string(path);
}

ImageList::ImageList(const TaskHost& host)
    : host_(host), box_(host.control(u"burnimagejob.images.combobox")) {}

void ImageList::refresh() {
    paths_ = recentImages(host_);
    // Worked out before the chosen path is put back, so it comes from the recent list alone.
    proposed_ = firstThere(paths_);
    // Newer ones may have taken its place.
    if (!chosen_.empty() && !std::ranges::count(paths_, chosen_)) paths_.push_back(chosen_);
    fitRows();
}

void ImageList::OnSelChange() {
    const int row = box_.selected();
    // The hint's row equals the size of paths_, so picking it leaves the choice as it was.
    if (row >= 0 && row < std::ssize(paths_)) chosen_ = paths_[static_cast<std::size_t>(row)];
}

void ImageList::fitRows() const {
    box_.resetContent();
    const LONG width = GetClientRect(box_).width() - kBoxFurniture;
    for (const std::u16string& path : paths_) box_.addString(plugin::fitPath(box_, path, width));
    if (selected().empty()) box_.addString(host_.ownText(text::kChooseImageHint));
    // The hint stands behind the images.
    const auto row = std::ranges::find(paths_, selected()) - paths_.begin();
    // When three images are listed but all are gone, selected() is empty, the search ends at 3,
    // and that is the hint's row.
    box_.select(static_cast<int>(row));
}

void ImageList::add(std::u16string_view path) {
    if (!path.empty()) {
        chosen_ = mainFileOf(path);
        addRecentImage(host_, chosen_);
    }
    refresh();
}

void ImageList::browse() {
    const plugin::FileDialog dialog{.title = host_.ownText(text::kChooseImageTitle),
                                    .button = host_.hubText(hub_text::kButtonChoose),
                                    .filter = filter(host_),
                                    .folder = imageFolder(host_)};
    const std::u16string path = dialog.openOne(host_);
    // Without a path, neither the choice nor the remembered folder changes.
    if (path.empty()) return;
    add(path);
    host_.set(setting::kImageFolder, parentFolder(path));
}

}  // namespace tovan::caddeck
