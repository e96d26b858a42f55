#include "plugins/copy/save_image/image_target.h"

#include "platform/base/path_text.h"
#include "plugins/copy/common/drives.h"
#include "plugins/copy/common/recent_images.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/settings.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/files.h"
#include "plugins/framework/places.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::caddeck {
namespace {

enum Filter : LONG { kGiFilter = 1, kIsoFilter = 2 };

/// Not "name (2).gi", which stands for the second part of "name.gi".
std::u16string freeName(const std::u16string& wanted) {
    std::u16string path = wanted;
    for (int number = 2; plugin::FileExists(path); ++number) {
        path = format(u"%s_%d%s", withExtension(wanted, u""), number, extension(wanted));
    }
    return path;
}

FileImageType typeOf(std::u16string_view path) {
    return hasExtension(path, u"iso") ? FIT_ISO : FIT_GI;
}

}  // namespace

ImageTarget::ImageTarget(const TaskHost& host, std::function<void()> changed)
    : host_(host), changed_(std::move(changed)), field_(host.control(u"saveimagejob.path.edit")) {}

FileImageType ImageTarget::type() const {
    return typeOf(path_);
}

void ImageTarget::follow() {
    if (path_.empty()) return;
    disk_.ask([folder = parentFolder(path_)] { return stateOfFolder(folder); },
              std::bind_front(&ImageTarget::take, this));
}

void ImageTarget::take(FolderState state) {
    if (std::exchange(state_, state) == state || host_.get(TPBT_Running)) return;
    if (!isConnected() && !chosen_ && imageFolder(host_) != parentFolder(path_)) renew();
    changed_();
}

void ImageTarget::renew() {
    use(chosen_ ? chosen_->path : proposal());
}

std::u16string ImageTarget::proposal() const {
    const std::u16string path = joinPath(
        imageFolder(host_),
        format(u"%s_%s.gi", host_.ownText(text::kDefaultImageName), plugin::GetTimeStamp()));
    return askAwakeDisk([path] { return freeName(path); }).value_or(path);
}

std::function<std::u16string()> ImageTarget::findFreePath() const {
    const Choice wanted = chosen_.value_or(Choice{path_});
    return [wanted] { return wanted.mayReplace ? wanted.path : freeName(wanted.path); };
}

void ImageTarget::use(std::u16string path) {
    name(std::move(path));
    show();
}

void ImageTarget::name(std::u16string path) {
    // What is known of one disk says nothing of another.
    if (parentFolder(path) != parentFolder(path_)) state_ = FolderState::there;
    path_ = std::move(path);
}

void ImageTarget::show() {
    field_.show(path_);
    host_.set(TPST_FixedPath, path_);
    host_.set(TPST_CurrentPath, path_);
    follow();
}

void ImageTarget::browse() {
    // Whoever wants another name starts from the one that they have just chosen.
    std::u16string wanted = path_;
    const auto ask = [&] {
        const std::u16string answer = this->ask(wanted);
        if (!answer.empty()) wanted = answer;
        return answer;
    };
    const std::u16string chosen =
        plugin::askWhereToSave(host_, ask, std::bind_front(&ImageTarget::objectionTo, this));
    if (!chosen.empty()) {
        name(chosen);
        // Without an answer the image gets a name of its own.
        const auto exists = askAwakeDisk([chosen] { return plugin::FileExists(chosen); });
        chosen_ = {chosen, exists.value_or(false)};
        for (const auto& used : {setting::kImageFolder, setting::kTargetFolder})
            host_.set(used, parentFolder(chosen));
    }
    // Also without a new path: the destination box may stand on its entry for browsing.
    show();
}

std::u16string ImageTarget::ask(const std::u16string& proposed) const {
    std::u16string folder = parentFolder(proposed);
    // Whoever looks for another disk does not wait for this one.
    if (!askAwakeDisk([folder] { return plugin::FileExists(folder); }).value_or(true))
        folder = imageFolder(host_);
    return plugin::FileDialog{
        .button = host_.hubText(hub_text::kButtonSave),
        .filter = host_.ownText(text::kFilterGi) + host_.ownText(text::kFilterIso),
        .filterIndex = typeOf(proposed) == FIT_ISO ? kIsoFilter : kGiFilter,
        .folder = folder,
        .proposedName = joinPath(folder, fileName(proposed))}
        .save(host_);
}

std::u16string ImageTarget::objectionTo(std::u16string_view folder) const {
    if (plugin::IsOpticalDrive(folder))
        return host_.hubText(hub_text::kFolderNotWritable, host_.appName());
    const auto isUsable = [folder = std::u16string(folder)] {
        return plugin::CanWriteToFolder(folder);
    };
    // While its disk wakes up, the next question waits for it, and that can be cancelled.
    return askAwakeDisk(isUsable).value_or(true)
               ? u""
               : host_.ownText(text::kFolderUnusable, host_.appName());
}

}  // namespace tovan::caddeck
