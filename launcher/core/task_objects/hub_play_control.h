#pragma once

#include "launcher/core/tasks/prop_change_notifier.h"
#include "launcher/hubapi/interfaces/audio_interfaces.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// What a task wants of the launcher's player, which listens to the properties of `play_prop`.
class HubPlayControl final : public ComObject<IHubPlayControl>, public PropChangeNotifier {
  public:
    HRESULT put_ShowPlayControls(VARIANT_BOOL show) override;
    HRESULT put_EnableNextTrack(VARIANT_BOOL enable) override;
    HRESULT put_EnablePrevTrack(VARIANT_BOOL enable) override;
    HRESULT put_EnablePlay(VARIANT_BOOL enable) override;
    HRESULT PlayFile(std::u16string_view file) override;
    HRESULT PlayFile2(std::u16string_view file, std::u16string_view title,
                      std::u16string_view album, std::u16string_view artist) override;

    // Quick find plays through the active task's control.
    void SetQuickFindSelection(bool exactlyOne);
    void SetQuickFindFile(std::u16string_view path);
    void SetQuickFindCDTrack(std::u16string_view path);

    NotifierType GetNotifierType() const override { return NotifierType::playControl; }
};

}  // namespace tovan::launcher
