/*
 * Chooses the text that tells where discs go on a machine without a real recorder. It goes through
 * the drives first, then picks one of three messages, each filled with the shown form of the image
 * folder's path.
 */
#include "launcher/panes/web/image_note.h"

#include <algorithm>

#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/system/device_access.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {

std::u16string imageNote() {
    const auto engine = GetSuite().GetEngine();
    bool simulated = false;
    for (const std::u16string& path : drivePaths(engine)) {
        const auto drive = findDrive(*engine, path);
        // Drives that report no recorder do not count. The first real recorder ends the search
        // with an empty text, even after simulated ones; a reader and a simulated recorder leave
        // simulated true and lead on to the messages.
        if (!isSet(drive, &Ostrel::IDriveQv::get_Recorder)) continue;
        if (!isSet(drive.query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_Simulated)) return {};
        simulated = true;
    }
    const std::u16string folder = shownPath(fromHostPath(discImageFolder().native()));
    if (!simulated) return FormatMessage(LoadResString(text::kNoPlaceForImages), {folder});
    // A drive that cannot be asked passes for no recorder, so no destination box tells of it.
    if (std::ranges::any_of(volumes(), isDeviceForbidden)) {
        return FormatMessage(LoadResString(text::kImagesForForbiddenDrive), {folder});
    }
    return FormatMessage(LoadResString(text::kDiscsBecomeImages), {folder});
}

}  // namespace tovan::launcher
