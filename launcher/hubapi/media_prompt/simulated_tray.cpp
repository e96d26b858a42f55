#include "launcher/hubapi/media_prompt/simulated_tray.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {

std::optional<PromptMediaResult> promptForDiscImage(const ComPtr<IUnknown>& drive) {
    const auto recorder = drive.query<ISimulatedDriveQv>();
    if (!isSet(recorder, &ISimulatedDriveQv::get_Simulated)) return std::nullopt;

    const std::u16string filter = LoadResString(hub_text::kDiscImageFilter);
    while (true) {
        std::vector<std::u16string> chosen;
        if (!OpenSaveDialog().GetOpenFileNames({}, LoadResString(hub_text::kChooseDiscImage),
                                               filter, {}, GetSkinApp().GetMainWindow(),
                                               kUsualFileFlags, chosen) ||
            chosen.empty()) {
            return PMR_Cancel;
        }
        const HRESULT result = recorder->InsertImage(chosen.front());
        if (SUCCEEDED(result)) return PMR_Retry;
        if (result == task_error::busy) {
            ShowAppMessageBox(LoadResString(text::kDriveUsedByTask), MB_ICONWARNING);
            return PMR_Cancel;
        }
        ShowAppMessageBox(
            FormatMessage(LoadResString(hub_text::kNoDiscImage), {shownPath(chosen.front())}),
            MB_ICONWARNING);
    }
}

}  // namespace tovan::launcher
