#include "plugins/archive/data_disc/image_destination.h"

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/dialogs/dialog.h"
#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/framework/helpers.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

std::u16string_view ImageExtension(LONG filter) {
    return filter == 2 || filter == 4 ? u".iso" : u".gi";
}

}  // namespace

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

std::optional<ImageDestination::Choice> ImageDestination::browse() const {
    const std::u16string start = path_.empty() ? newPath() : path_;
    std::u16string filters;
    for (const int filter : data_text::kImageFilters) filters += host_.ownText(filter);

    const auto browser = host_.browser(vn::kIHubBrowseForPath2);
    browser->put_StartPath(parentFolder(start));
    browser->put_DefaultFile(fileName(start));
    browser->put_ButtonText(host_.hubText(hub_text::kButtonSave));
    browser->put_Filter(filters);
    browser->put_DefaultFilter(host_.get(setting::kFilterIndex));
    browser->put_Title(host_.ownText(data_text::kSaveImageTitle));
    BSTR path;
    if (FAILED(browser->BrowseForFileSave(&path)) || path.str().empty()) return std::nullopt;

    Choice choice{path.str()};
    browser->get_SaveIndex(&choice.filter);
    if (!hasExtension(path, u".iso") && !hasExtension(path, u".gi")) {
        choice.path += ImageExtension(choice.filter);
    }
    return choice;
}

bool ImageDestination::SelectImageFile() {
    while (const std::optional<Choice> choice = browse()) {
        if (!plugin::CanWriteToFolder(parentFolder(choice->path))) {
            const std::u16string text =
                host_.ownText(data_text::kFolderNotWritable, host_.appName());
            if (host_.messageBox(text, MB_OKCANCEL | MB_ICONWARNING) == IDOK) continue;
            return false;
        }
        const bool exists = plugin::FileExists(choice->path);
        const int answer = exists ? askToReplace(choice->path, MB_YESNOCANCEL) : IDYES;
        if (answer == IDNO) continue;
        if (answer != IDYES) return false;

        SetSelectedImage(choice->path, exists);
        host_.set(setting::kFilterIndex, choice->filter);
        path_ = choice->path;
        host_.taskUI().SetFixedPath(path_);
        return true;
    }
    return false;
}

bool ImageDestination::mayBeWritten() const {
    const bool agreed = host_.get(setting::kOverwriteSelectedGiPath) &&
                        host_.get(setting::kSelectedGiPath) == path_;
    SetSelectedImage(path_, false);
    return agreed || !plugin::FileExists(path_) || askToReplace(path_, MB_YESNO) == IDYES;
}

int ImageDestination::askToReplace(std::u16string_view path, LONG buttons) const {
    return host_.messageBox(host_.hubText(hub_text::kAskOverwrite, fileName(path)),
                            buttons | MB_ICONWARNING);
}

void ImageDestination::SetSelectedImage(std::u16string_view path, bool overwrite) const {
    host_.set(setting::kSelectedGiPath, path);
    host_.set(setting::kOverwriteSelectedGiPath, overwrite);
}

}  // namespace tovan::ferrow
