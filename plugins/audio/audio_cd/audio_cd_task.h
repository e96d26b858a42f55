#pragma once

#include "plugins/audio/audio_cd/audio_cd_disc.h"
#include "plugins/audio/core/audio_task.h"

namespace tovan::brantor {

/// Records an audio CD from files. It is also the target of drops on the mini-mode window.
class AudioCDTask final : public AudioTask<AudioCdDisc, IAudioCDTask, IDropTarget> {
  public:
    static constexpr GUID kClassId = kAudioCDTaskClass;

    AudioCDTask() : AudioTask(kClassId) {}

    HRESULT DragEnter(IDataObject*, DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragOver(DWORD, POINT, DWORD* effect) override;
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;

  private:
    void OnMiniModeActivate() override;
};

}  // namespace tovan::brantor
