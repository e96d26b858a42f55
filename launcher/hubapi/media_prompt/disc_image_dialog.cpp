/*
 * Shows the file dialog for a disc image and keeps the folder of the chosen file in a setting of
 * the current user, where the next call begins.
 */
#include "launcher/hubapi/media_prompt/disc_image_dialog.h"

#include "launcher/core/config/settings.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/skin/skin_app.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"

namespace tovan::launcher {
namespace {

constexpr TextSetting kImageFolder{Hive::currentUser, u"DiscImageFolder"};

}  // namespace

std::u16string chooseDiscImage() {
    // Empty until an image has been chosen; the dialog then begins in the default image folder.
    const std::u16string last = readSetting(kImageFolder);
    std::vector<std::u16string> chosen;
    OpenSaveDialog().GetOpenFileNames(
        LoadResString(hub_text::kButtonChoose), LoadResString(hub_text::kChooseDiscImage),
        LoadResString(hub_text::kDiscImageFilter),
        last.empty() ? fromHostPath(discImageFolder().native()) : last,
        GetSkinApp().GetMainWindow(), kUsualFileFlags, chosen);
    // Nothing chosen returns before the setting is written, so the remembered folder survives a
    // cancelled dialog.
    if (chosen.empty()) return {};
    writeSetting(kImageFolder, parentFolder(chosen.front()));
    return chosen.front();
}

}  // namespace tovan::launcher
