#include "plugins/framework/source_image.h"

#include "engine/interfaces/simulated_drive.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {
namespace {

/// From which the user has last chosen an image.
const PluginSetting<std::u16string> kImageFolder{u"DiscImageFolder"};

}  // namespace

SourceImage::Content SourceImage::contentOf(const Drive& recorder, const std::u16string& image,
                                            const std::stop_token& stop) {
    Content content;
    ComPtr<IUnknown> disc;
    content.result =
        recorder.query<ISimulatedDriveQv>()->ReadImage(image, stop, &disc, &content.unusable);
    content.disc = disc.query<Ostrel::IDiscQv>();
    return content;
}

std::u16string SourceImage::askForFile() const {
    const std::u16string last = host_.get(kImageFolder);
    const std::u16string image =
        FileDialog{.title = host_.hubText(hub_text::kChooseDiscImage),
                   .button = host_.hubText(hub_text::kButtonChoose),
                   .filter = host_.hubText(hub_text::kDiscImageFilter),
                   .folder = last.empty() ? fromHostPath(discImageFolder().native()) : last}
            .openOne(host_);
    if (!image.empty()) host_.set(kImageFolder, parentFolder(image));
    return image;
}

bool SourceImage::choose(const Drive& recorder) {
    while (true) {
        const std::u16string image = askForFile();
        if (image.empty()) return false;
        Content content = readForUser(recorder, image);
        if (content.disc) {
            take(recorder, image);
            content_ = std::move(content);
            isAskedFor_ = true;
            return true;
        }
        const Failure whyNot = absenceOf(host_, content.result, content.unusable, image).failure;
        if (whyNot.text.empty()) return false;
        host_.messageBox(whyNot.text, MB_OK | MB_ICONWARNING);
    }
}

SourceImage::Content SourceImage::readForUser(const Drive& recorder,
                                              const std::u16string& image) const {
    std::stop_source stop;
    host_.set(TPBT_Running, true);
    auto content = DiskQuestion(host_).during(
        image, [&] { return contentOf(recorder, image, stop.get_token()); },
        [stop]() mutable { stop.request_stop(); });
    host_.set(TPBT_Running, false);
    return std::move(content).value_or(Content{.result = E_ABORT});
}

bool SourceImage::takeUp(const Drive& recorder) {
    if (!isSimulated(recorder.get())) return false;
    if (!isFor(recorder) && otherUserOf(host_, recorder.get()).empty() && !lacksImage(recorder))
        take(recorder, chosenImage(recorder.get()));
    return isFor(recorder) && !isAskedFor_;
}

void SourceImage::read(const Drive& recorder) {
    const std::u16string image = path();
    if (image.empty()) return;
    recorder_ = recorder;
    isAskedFor_ = true;
    const std::stop_token stop = reading_.get_token();
    Content content = contentOf(recorder, image, stop);
    // The user may have chosen another meanwhile.
    if (!stop.stop_requested()) content_ = std::move(content);
}

void SourceImage::forget() {
    take(nullptr, {});
}

void SourceImage::take(const Drive& recorder, std::u16string_view image) {
    std::exchange(reading_, {}).request_stop();
    own_.set(image);
    host_.set(remembered_, image);
    recorder_ = recorder;
    content_.reset();
    isAskedFor_ = false;
}

bool SourceImage::isFor(const Drive& recorder) const {
    return !path().empty() && isSimulated(recorder.get()) && (!recorder_ || recorder_ == recorder);
}

}  // namespace tovan::plugin
