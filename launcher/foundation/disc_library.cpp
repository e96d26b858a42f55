/*
 * Reads the version resources of two libraries and turns them into short texts. Both getters look
 * their library up in the same two places, and both answer with an empty text when neither place
 * has it.
 */
#include "launcher/foundation/disc_library.h"

#include "launcher/foundation/places.h"
#include "launcher/foundation/system_info.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"

namespace tovan::launcher {
namespace {

/// Revisions of this number and above stand for letters by their codes: 500 is "a".
constexpr int kFirstRevision = 403;

// The engine's own folder under the common program files goes first; a copy in the system folder
// counts only when no version can be read there.
std::optional<FileVersion> versionOf(std::u16string_view library) {
    const std::u16string engine =
        joinPath(GetSpecialFolderPath(CSIDL_PROGRAM_FILES_COMMON), u"QV Storage Engine");
    const auto found = GetFileVersion(joinPath(engine, library));
    return found ? found : GetFileVersion(joinPath(GetSpecialFolderPath(CSIDL_SYSTEM), library));
}

}  // namespace

std::u16string versionText(const FileVersion& version) {
    std::u16string text = format(u"%d.%d.%d", version.major, version.minor, version.build);
    const int letter = version.revision - kFirstRevision;
    // Only 500 to 525 give a letter: 500 - 403 = 97 is "a". Any other revision is left out of the
    // text.
    if (letter >= u'a' && letter <= u'z') text += static_cast<char16_t>(letter);
    return text;
}

std::u16string GetDiscLibraryVersion() {
    const auto version = versionOf(u"qv.dll");
    return version ? versionText(*version) : std::u16string();
}

std::u16string GetDiscDriverVersion() {
    const auto version = versionOf(u"qvdrv.dll");
    return version ? format(u"%d", version->build) : std::u16string();
}

}  // namespace tovan::launcher
