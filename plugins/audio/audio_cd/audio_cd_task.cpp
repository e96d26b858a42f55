#include "plugins/audio/audio_cd/audio_cd_task.h"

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

void AudioCDTask::OnMiniModeActivate() {
    withCore([&] { core_->UpdateControls(); });
}

}  // namespace tovan::brantor
