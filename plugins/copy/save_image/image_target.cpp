#include "plugins/copy/save_image/image_target.h"

#include "platform/base/path_text.h"
#include "plugins/copy/common/controls.h"
#include "plugins/copy/common/helpers.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/settings.h"
#include "plugins/framework/helpers.h"
#include "plugins/framework/places.h"

namespace tovan::caddeck {
namespace {

constexpr LONG kFieldMargins = 24;
enum Filter : LONG { kGiFilter = 1, kIsoFilter = 2 };

/// Not "name (2).gi", which stands for the second part of "name.gi".
std::u16string freeName(const std::u16string& wanted) {
    std::u16string path = wanted;
    for (int number = 2; plugin::FileExists(path); ++number) {
        path = format(u"%s_%d%s", withExtension(wanted, u""), number, extension(wanted));
    }
    return path;
}

}  // namespace

ImageTarget::ImageTarget(const TaskHost& host)
    : host_(host), field_(host.control(u"saveimagejob.path.edit")) {}

FileImageType ImageTarget::type() const {
    return hasExtension(path_, u"iso") ? FIT_ISO : FIT_GI;
}

void ImageTarget::propose() {
    path_ = joinPath(imageFolder(host_), format(u"%s_%s.gi", host_.ownText(text::kDefaultImageName),
                                                plugin::GetTimeStamp()));
    mayReplace_ = false;
    avoidReplacing();
}

void ImageTarget::avoidReplacing() {
    if (!mayReplace_) path_ = freeName(path_);
    show();
}

void ImageTarget::show() const {
    fit();
    host_.set(TPST_FixedPath, path_);
    host_.set(TPST_CurrentPath, path_);
}

void ImageTarget::fit() const {
    SetWindowText(field_,
                  plugin::fitPath(field_, path_, GetClientRect(field_).width() - kFieldMargins));
}

void ImageTarget::browse() {
    for (std::u16string chosen = ask(); !chosen.empty(); chosen = ask()) {
        const Verdict verdict = judge(chosen);
        if (verdict == Verdict::askAgain) continue;
        if (verdict == Verdict::take) {
            path_ = chosen;
            mayReplace_ = plugin::FileExists(chosen);
            host_.set(setting::kImageFolder, parentFolder(chosen));
        }
        break;
    }
    // Also without a new path: the destination box may stand on its entry for browsing.
    show();
}

std::u16string ImageTarget::ask() const {
    const auto dialog = host_.service<IHubBrowseForPath>();
    if (!dialog) throw _com_error(E_NOINTERFACE);
    std::u16string folder = parentFolder(path_);
    if (!plugin::FileExists(folder)) folder = imageFolder(host_);
    dialog->put_ButtonText(host_.hubText(hub_text::kButtonSave));
    dialog->put_Filter(host_.ownText(text::kFilterGi) + host_.ownText(text::kFilterIso));
    dialog->put_DefaultFilter(type() == FIT_ISO ? kIsoFilter : kGiFilter);
    dialog->put_DefaultFile(joinPath(folder, fileName(path_)));
    dialog->put_StartPath(folder);
    BSTR chosen;
    dialog->BrowseForFileSave(&chosen);
    return chosen.str();
}

ImageTarget::Verdict ImageTarget::judge(const std::u16string& chosen) const {
    const std::u16string folder = parentFolder(chosen);
    if (plugin::IsOpticalDrive(folder) || !plugin::CanWriteToFolder(folder)) {
        const std::u16string why =
            plugin::IsOpticalDrive(folder)
                ? host_.hubText(hub_text::kFolderNotWritable, host_.appName())
                : host_.ownText(text::kFolderUnusable, host_.appName());
        return host_.messageBox(why, MB_OKCANCEL | MB_ICONWARNING) == IDOK ? Verdict::askAgain
                                                                           : Verdict::giveUp;
    }
    if (!plugin::FileExists(chosen)) return Verdict::take;
    const int answer = host_.messageBox(host_.hubText(hub_text::kAskOverwrite, fileName(chosen)),
                                        MB_YESNOCANCEL | MB_ICONWARNING);
    if (answer == IDYES) return Verdict::take;
    return answer == IDNO ? Verdict::askAgain : Verdict::giveUp;
}

}  // namespace tovan::caddeck
