#include "plugins/audio/convert/output_folder.h"

#include "platform/base/path_text.h"
#include "plugins/audio/settings/settings.h"
#include "plugins/framework/file_names.h"
#include "plugins/framework/places.h"

namespace tovan::brantor {
namespace {

/// Names of folders that other systems cannot open end with dots or blanks.
std::u16string TrimTrailingDots(std::u16string name) {
    name.erase(name.find_last_not_of(u". ") + 1);
    return name;
}

/// A name comes from the disc, and must not lead out of the folder: ".." becomes nothing.
std::u16string below(const std::u16string& folder, std::u16string_view name) {
    const std::u16string valid = TrimTrailingDots(plugin::RemoveInvalidFileNameChars(name));
    return valid.empty() ? folder : joinPath(folder, valid);
}

}  // namespace

OutputFolder::OutputFolder(const plugin::TaskHost& host)
    : host_(host), chosen_(host.get(setting::kLastUsedPath)) {}

std::u16string OutputFolder::GetAlbumFolder(const std::optional<SourceDisc>& disc) const {
    if (!disc || host_.get(setting::kArtistAlbum) == 0) return base();
    return below(below(base(), disc->artist), disc->folder);
}

void OutputFolder::ShowDestination(const std::optional<SourceDisc>& disc) const {
    const std::u16string folder = GetAlbumFolder(disc);
    host_.set(TPST_FixedPath, folder);
    host_.set(TPST_CurrentPath, folder);
}

void OutputFolder::BrowseForOutputFolder() {
    std::u16string chosen =
        plugin::askForFolder(host_, host_.skinText(u"convertTask.browseinstructions.estr"), base());
    if (!chosen.empty()) chosen_ = std::move(chosen);
}

void OutputFolder::SaveLastUsedPath() const {
    host_.set(setting::kLastUsedPath, chosen_);
}

}  // namespace tovan::brantor
