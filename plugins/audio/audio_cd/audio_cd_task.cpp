#include "plugins/audio/audio_cd/audio_cd_task.h"
#include "platform/dialogs/message_box_buttons.h"

namespace tovan::brantor {

HRESULT AudioCDTask::DragEnter(IDataObject*, DWORD keys, POINT screen, DWORD* effect) {
    return DragOver(keys, screen, effect);
}

HRESULT AudioCDTask::DragOver(DWORD, POINT, DWORD* effect) {
    // A source that is told of a move deletes its files.
    *effect &= DROPEFFECT_COPY;
    return S_OK;
}

HRESULT AudioCDTask::Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    DragOver(keys, screen, effect);
    return data ? withCore([&] { core_->AddFiles(addListOf(*data)); }) : E_POINTER;
}

bool AudioCDTask::OnQueryClose() {
    if (isAskingToClose_) return false;
    if (!core_ || !core_->list().hasStagedTracks()) return true;
    LONG prompts = 1;
    if (SUCCEEDED(host_->config().GetConfigItemHubLong(CIT_PromptToSave, &prompts)) &&
        prompts != 1) {
        return true;
    }
    isAskingToClose_ = true;
    const bool stays =
        host_->messageBox(host_->skinText(u"audioTask.message.exit.stagedFiles.estr"),
                          MB_YESNO | MB_ICONQUESTION | kEscapeIsFirstButton,
                          {host_->skinText(u"audioTask.button.stay.estr"),
                           host_->skinText(u"audioTask.button.leave.estr")}) != IDNO;
    isAskingToClose_ = false;
    if (!stays) {
        host_->set(TPBT_Modified, false);
    } else if (!core_->isRunning()) {
        core_->ExecCmd(CT_Complete_Done, {});
    }
    return !stays;
}

void AudioCDTask::OnMiniModeActivate() {
    withCore([&] { core_->UpdateControls(); });
}

}  // namespace tovan::brantor
