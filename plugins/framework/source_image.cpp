/*
 * Keeps three things in step for a page: the path of its image, what was last read from that file,
 * and the watch on it. A new path enters through take(), which drops the old content. What has
 * been read enters through note(), which ignores results for a path that has been replaced
 * meanwhile. Reading goes through the simulated recorder, either when the watch asks for it or
 * while the user waits.
 */
#include "plugins/framework/source_image.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/simulated_drive.h"
#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "launcher/hubapi/interfaces/disc_image_dialog.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {
namespace {

std::u16string askForFile(const PluginHost& host) {
    // Where the launcher has no such dialog, the path stays empty and choose() ends as if the user
    // had cancelled.
    const auto dialog = host.service<IHubBrowseForPath>().query<IHubDiscImageDialog>();
    BSTR image;
    if (dialog) CheckError(dialog->ChooseDiscImage(&image));
    return image.str();
}

/// Which reads images whatever is in there, and whoever uses it.
ComPtr<ISimulatedDriveQv> simulatedRecorder() {
    const auto engine = createEngineObject<Ostrel::IEngineQv>(Ostrel::kEngineQv);
    for (LONG index = 0; index < valueOf(engine, &Ostrel::IEngineQv::get_DriveCount); ++index) {
        const auto drive = findDrive(*engine, index);
        if (isSimulated(drive.get())) return drive.query<ISimulatedDriveQv>();
    }
    return nullptr;
}

}  // namespace

// The watch takes its path from own_, so own_ is filled first. Nothing is stored again here,
// unlike in take(), and content_ stays unset, so isKnown() is false until a read has ended.
SourceImage::SourceImage(const TaskHost& host, PluginSetting<std::u16string> remembered,
                         std::function<void()> changed)
    : host_(host),
      remembered_(remembered),
      changed_(std::move(changed)),
      own_(host, {}, AfterRun::returnsImage),
      watch_(host, [this] { read(); }) {
    own_.set(host.get(remembered));
    watch_.follow(path());
}

void SourceImage::setSeen(bool isSeen) {
    isSeen_ = isSeen;
    if (!isSeen) watch_.pause();
}

void SourceImage::follow(const Drive& drive) {
    if (!isSeen_) return;
    if (!isSimulated(drive.get())) return watch_.pause();
    if (path().empty() && otherUserOf(host_, drive.get()).empty() && !lacksImage(drive)) {
        take(chosenImage(drive.get()));
        // It is looked at right now.
        watch_.pause();
    }
    watch_.begin();
}

// Which one

bool SourceImage::choose() {
    // Asks again after each file that holds no disc. Until one does, take() is not called and the
    // page's present image stays.
    while (true) {
        const std::u16string image = askForFile(host_);
        if (image.empty()) return false;
        const auto content = readForUser(image);
        if (!content) return false;
        if (content->disc) {
            take(image);
            // note() drops content whose path is not path(), so the path is asked back from own_
            // rather than assumed to equal `image`.
            note(path(), *content);
            return true;
        }
        host_.messageBox(content->trouble, MB_OK | MB_ICONWARNING);
    }
}

void SourceImage::take(std::u16string_view image) {
    // The stop source is replaced before the old one is told to stop. A read() under way for the
    // former image is given up, while later ones get a token that has not been stopped.
    std::exchange(reading_, {}).request_stop();
    own_.set(image);
    host_.set(remembered_, image);
    content_.reset();
    watch_.follow(image);
}

// What it holds

auto SourceImage::contentOf(const std::u16string& image, const std::stop_token& stop) const
    -> std::optional<Content> {
    const auto recorder = simulatedRecorder();
    if (!recorder) return std::nullopt;
    Content content;
    ComPtr<IUnknown> disc;
    const HRESULT result = recorder->ReadImage(image, stop, &disc, &content.unusable);
    // A stop may come too late for ReadImage to return E_ABORT, so the token is asked as well.
    // Nothing then means "no answer", which is different from a file that cannot be used.
    if (result == E_ABORT || stop.stop_requested()) return std::nullopt;
    content.disc = disc.query<Ostrel::IDiscQv>();
    // The disc decides, not `result`: without one, the words are made from the result and from the
    // file that was named as unusable.
    if (!content.disc)
        content.trouble = absenceOf(host_, result, content.unusable, image).failure.text;
    return content;
}

void SourceImage::read() {
    // A copy, because the page may get another image while messages are dispatched; note()
    // compares it with the path of that moment.
    const std::u16string image = path();
    if (image.empty()) return;
    if (const auto content = contentOf(image, reading_.get_token())) note(image, *content);
}

// The stop source is local, so take() does not end this read; the callback given to during() does,
// through a copy that shares its state. There are two layers of "nothing": during() may bring no
// answer, or contentOf() may have none. Both come out as an empty result.
auto SourceImage::readForUser(const std::u16string& image) const -> std::optional<Content> {
    std::stop_source stop;
    host_.set(TPBT_Running, true);
    auto content = DiskQuestion(host_).during(
        image, [&] { return contentOf(image, stop.get_token()); },
        [stop]() mutable { stop.request_stop(); });
    host_.set(TPBT_Running, false);
    return std::move(content).value_or(std::nullopt);
}

bool SourceImage::require() {
    const std::u16string image = path();
    const auto content = readForUser(image);
    if (!content) return false;
    note(image, *content);
    if (!content->disc) host_.messageBox(content->trouble, MB_OK | MB_ICONWARNING);
    return bool(content->disc);
}

// If the page changes from image A to image B while A is read, A's result ends here. Otherwise
// changed_ is called last, when disc() and trouble() already give the new answer.
void SourceImage::note(const std::u16string& image, Content content) {
    if (image != path()) return;
    content_ = std::move(content);
    watch_.follow(image, bool(content_->disc), content_->unusable);
    changed_();
}

}  // namespace tovan::plugin
