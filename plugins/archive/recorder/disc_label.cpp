/*
 * Hands a disc's title, description and size to the launcher's labeler, with either category names
 * or file and folder counts, and launches it last.
 */
#include "plugins/archive/recorder/disc_label.h"

#include "engine/interfaces/engine_values.h"
#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {

void DiscLabel::launchLabeler(const plugin::TaskHost& host, Quillet::IFileContainerQv& files,
                              std::optional<std::u16string_view> categories) const {
    const auto labeler = host.service<IHubDiscLabeler>();
    // Without an installed labeler nothing happens, and the caller is not told.
    if (!isSet(labeler, &IHubDiscLabeler::IsInstalled)) return;
    LONG fileCount = 0;
    LONG folderCount = 0;
    LONG kilobytes = 0;
    files.GetCounts(&fileCount, &folderCount, &kilobytes);
    labeler->SetString(LF_DiscTitle, volume);
    labeler->SetString(LF_Description, description);
    labeler->SetULong(LF_DiscSize, static_cast<DWORD>(kilobytes));
    if (categories) {
        labeler->AddDataTrackInfo(host.ownText(text::kBackup));
        // An empty view still counts as given: only the backup line is added then, and the counts
        // stay out.
        if (!categories->empty()) labeler->AddDataTrackInfo(*categories);
    } else {
        labeler->SetString(LF_FolderCount, host.hubText(hub_text::kFolderCount, folderCount));
        labeler->SetString(LF_FileCount, host.hubText(hub_text::kFileCount, fileCount));
    }
    labeler->LaunchData();
}

}  // namespace tovan::ferrow
