#pragma once

#include "engine/interfaces/engine_types.h"
#include "plugins/archive/categories.h"

namespace tovan::ferrow {

/// How a backup is made, besides what its record says: the options and kinds of files as they were
/// when it was chosen. A schedule keeps them, whatever becomes of the options.
struct BackupTerms {
    static BackupTerms now(const plugin::PluginHost& host, FileTypes types);

    /// For the settings.
    std::u16string text() const;
    static std::optional<BackupTerms> fromText(std::u16string_view text);

    /// The user's own kind of files; null when it takes none.
    const FileKind* ownKind() const;
    /// All that no form shows stays as it was saved, but for kinds that have been added since.
    void stayLike(const BackupTerms& saved);
    /// In whose folders the files stand at the destination, so another language begins no second
    /// copy there.
    void useFoldersOf(const FileKinds& earlier);

    ScanFlagType layout = SFT_FoldersByCategory;
    bool verifies = true;
    FileKinds kinds;

    friend bool operator==(const BackupTerms&, const BackupTerms&) = default;
};

}  // namespace tovan::ferrow
