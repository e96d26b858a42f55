/*
 * Composes the box shown while a disk keeps the user waiting, worded for a named file or, without
 * one, in general terms.
 */
#include "launcher/core/disk_wait.h"

#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/skin/skin_app.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// %1: the file.
constexpr int kWaitingFor = 41847;
constexpr int kItsDiskMaySleep = 41848;

}  // namespace

DiskWaitBox diskWaitBox(std::u16string_view file) {
    // Without a name the general sentence is taken, so FormatMessage() runs only when there is a
    // path for %1. The second line of the text repeats the test, as both lines must speak of the
    // same case.
    const std::u16string awaited =
        file.empty() ? LoadResString(hub_text::kReachingFiles)
                     : FormatMessage(LoadResString(kWaitingFor), {shownPath(file)});
    return {.owner = GetSkinApp().GetMainWindow(),
            .text = awaited + u".\n" +
                    LoadResString(file.empty() ? hub_text::kDiskMaySleep : kItsDiskMaySleep),
            .caption = GetSkinApp().GetAppName(),
            .cancel = LoadResString(hub_text::kVerbCancel)};
}

}  // namespace tovan::launcher
