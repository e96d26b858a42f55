#include "plugins/framework/image_watch.h"

namespace tovan::plugin {
namespace {

/// Milliseconds.
constexpr DWORD kBetweenLooks = 2000;

}  // namespace

ImageWatch::ImageWatch(const TaskHost& host, std::function<void()> changed)
    : host_(host), changed_(std::move(changed)) {}

void ImageWatch::begin() {
    if (clock_) return;
    clock_.emplace();
    look();
}

void ImageWatch::pause() {
    clock_.reset();
}

void ImageWatch::follow(std::u16string_view image, bool isUsable, const UnusableFile& culprit) {
    std::vector<std::u16string> files;
    if (!image.empty()) files.emplace_back(image);
    if (!culprit.path.empty() && culprit.path != image) files.push_back(culprit.path);
    const bool isSilent = !isUsable && culprit.path.empty();
    if (files == files_ && culprit.why == trouble_ && !isSilent) return;
    files_ = std::move(files);
    trouble_ = culprit.why;
    seen_.reset();
    disk_.drop();
}

void ImageWatch::look() {
    clock_->later(kBetweenLooks, [this] { look(); });
    // A disk that does not answer is asked once.
    if (files_.empty() || disk_.running() || host_.get(TPBT_Running)) return;
    disk_.ask(
        [files = files_] {
            Stamps stamps;
            for (const std::u16string& file : files) stamps.push_back(stampOf(file));
            return stamps;
        },
        [this](Stamps now) { take(std::move(now)); });
}

void ImageWatch::take(Stamps now) {
    // A run that has begun meanwhile finds out by itself.
    if (seen_ == now || host_.get(TPBT_Running)) return;
    seen_ = std::move(now);
    changed_();
}

}  // namespace tovan::plugin
