#include "launcher/core/disk_wait.h"

#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/skin/skin_app.h"

namespace tovan::launcher {

DiskWaitBox diskWaitBox() {
    return {.owner = GetSkinApp().GetMainWindow(),
            .text = LoadResString(hub_text::kReachingFiles) + u".\n" +
                    LoadResString(hub_text::kDiskMaySleep),
            .caption = GetSkinApp().GetAppName(),
            .cancel = LoadResString(hub_text::kVerbCancel)};
}

}  // namespace tovan::launcher
