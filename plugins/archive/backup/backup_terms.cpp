#include "plugins/archive/backup/backup_terms.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "plugins/archive/settings.h"

namespace tovan::ferrow {

BackupTerms BackupTerms::now(const plugin::PluginHost& host, FileTypes types) {
    return {static_cast<ScanFlagType>(host.get(setting::kArchiveFileOption)),
            host.get(setting::dataVerify(host)), kindsOf(host, types)};
}

// "16;1;" and the kinds

std::u16string BackupTerms::text() const {
    return format(u"%u;%d;", DWORD{layout}, verifies ? 1 : 0) + toText(kinds);
}

std::optional<BackupTerms> BackupTerms::fromText(std::u16string_view text) {
    const auto verifies = text.find(u';');
    const auto kinds = verifies == text.npos ? text.npos : text.find(u';', verifies + 1);
    if (kinds == text.npos) return {};
    return BackupTerms{static_cast<ScanFlagType>(wcstol(text)),
                       wcstol(text.substr(verifies + 1)) != 0,
                       kindsFromText(text.substr(kinds + 1))};
}

const FileKind* BackupTerms::ownKind() const {
    const auto found = std::ranges::find(kinds, kCustom, &FileKind::bit);
    return found == kinds.end() ? nullptr : &*found;
}

void BackupTerms::stayLike(const BackupTerms& saved) {
    layout = saved.layout;
    verifies = saved.verifies;
    for (FileKind& kind : kinds) {
        const auto known = std::ranges::find(saved.kinds, kind.bit, &FileKind::bit);
        if (known == saved.kinds.end()) continue;
        kind.name = known->name;
        // The user's own are on the form.
        if (kind.bit != kCustom) kind.extensions = known->extensions;
    }
}

void BackupTerms::useFoldersOf(const FileKinds& earlier) {
    for (FileKind& kind : kinds) {
        const auto isIts = [&](const FileKind& each) { return each.bit == kind.bit; };
        const auto known = std::ranges::find_if(earlier, isIts);
        const bool isThere = std::ranges::any_of(
            earlier, [&](const auto& each) { return isIts(each) && each.name == kind.name; });
        if (known != earlier.end() && !isThere) kind.name = known->name;
    }
}

}  // namespace tovan::ferrow
