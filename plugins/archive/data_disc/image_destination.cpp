/*
 * Keeps the path of an image file that a project is recorded to instead of a disc. The path comes
 * from propose, which makes one up, or from SelectImageFile, which asks, and both show it as the
 * destination. Consent to replace a file travels through two settings: SelectImageFile stores it
 * with the path, and mayBeWritten uses it up before the recording, asking if an existing file has
 * none.
 */
#include "plugins/archive/data_disc/image_destination.h"

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/pending_answer.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/files.h"
#include "plugins/framework/places.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::ferrow {
namespace {

// The numbers start at 1 because Windows file dialogs count filters that way, and they have to
// follow the order in which saveDialog joins the filter texts. Index 2 or 4 gives .iso, any other
// .gi.
enum Filter : LONG { kGiOfCd = 1, kIsoOfCd, kGiOfDvd, kIsoOfDvd };

std::u16string_view ImageExtension(LONG filter) {
    return filter == kIsoOfCd || filter == kIsoOfDvd ? u".iso" : u".gi";
}

}  // namespace

// An empty path_ means that no image is chosen, and must not match an empty destination.
bool ImageDestination::isCurrent() const {
    return !path_.empty() && equalIgnoringCase(host_.currentPath(), path_);
}

FileImageType ImageDestination::type() const {
    return hasExtension(path_, u".iso") ? FIT_ISO : FIT_GI;
}

std::u16string ImageDestination::newPath() const {
    std::u16string folder = host_.get(setting::kImagePath);
    if (folder.empty()) folder = plugin::documentsFolder();
    return joinPath(folder,
                    format(u"%s_%s%s", host_.ownText(data_text::kImageName), plugin::GetTimeStamp(),
                           ImageExtension(host_.get(setting::kFilterIndex))));
}

void ImageDestination::propose() {
    path_ = newPath();
    host_.taskUI().SetFixedPath(path_);
}

plugin::FileDialog ImageDestination::saveDialog() const {
    const std::u16string start = path_.empty() ? newPath() : path_;
    std::u16string filters;
    for (const int filter : data_text::kImageFilters) filters += host_.ownText(filter);
    return {.title = host_.ownText(data_text::kSaveImageTitle),
            .button = host_.hubText(hub_text::kButtonSave),
            .filter = filters,
            .filterIndex = host_.get(setting::kFilterIndex),
            .folder = parentFolder(start),
            .proposedName = fileName(start),
            .browser = host_.browser(vn::kIHubBrowseForPath2)};
}

bool ImageDestination::SelectImageFile() {
    plugin::FileDialog dialog = saveDialog();
    // An empty text accepts the folder. A disk that gives no answer counts as usable, so that a
    // cancelled wait does not refuse the choice.
    const auto objection = [&](std::u16string_view folder) {
        const auto isUsable = [folder = std::u16string(folder)] {
            return plugin::CanWriteToFolder(folder);
        };
        // While its disk wakes up, the next question waits for it, and that can be cancelled.
        return askAwakeDisk(isUsable).value_or(true)
                   ? u""
                   : host_.ownText(data_text::kFolderNotWritable, host_.appName());
    };
    const std::u16string chosen = plugin::askWhereToSave(
        host_, [&] { return dialog.save(host_); }, objection);
    if (chosen.empty()) return false;
    // Without an answer its user is asked when it is written.
    const auto exists = askAwakeDisk([chosen] { return plugin::FileExists(chosen); });
    // A file that exists now is stored as agreed to; one that appears later is not, and
    // mayBeWritten asks about it.
    SetSelectedImage(chosen, exists.value_or(false));
    host_.set(setting::kFilterIndex, dialog.filterIndex);
    path_ = chosen;
    host_.taskUI().SetFixedPath(path_);
    return true;
}

bool ImageDestination::mayBeWritten() const {
    // Read before the next call resets it, so the consent is used up even if no recording follows.
    // It counts for exactly the stored path. Without it, a disk that gives no answer means false.
    const bool agreed = host_.get(setting::kOverwriteSelectedGiPath) &&
                        host_.get(setting::kSelectedGiPath) == path_;
    SetSelectedImage(path_, false);
    if (agreed) return true;
    const auto exists =
        plugin::DiskQuestion(host_).await([path = path_] { return plugin::FileExists(path); });
    if (!exists) return false;
    return !*exists || host_.messageBox(host_.hubText(hub_text::kAskOverwrite, shownName(path_)),
                                        MB_YESNO | MB_ICONWARNING,
                                        host_.verbs(hub_text::kVerbReplace)) == IDYES;
}

void ImageDestination::SetSelectedImage(std::u16string_view path, bool overwrite) const {
    host_.set(setting::kSelectedGiPath, path);
    host_.set(setting::kOverwriteSelectedGiPath, overwrite);
}

}  // namespace tovan::ferrow
