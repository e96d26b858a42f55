/*
 * Lets a plug-in describe a disc and have a label made for it: the set and add calls fill one
 * DiscLabeler, and the launch calls work with what it holds by then.
 */
#pragma once

#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "launcher/hubapi/labels/disc_labeler.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// A DiscLabeler for a plug-in.
class HubDiscLabeler final : public ComObject<IHubDiscLabeler> {
  public:
    HRESULT SetString(LabelField field, std::u16string_view text) override;
    HRESULT SetULong(LabelField field, DWORD value) override;
    HRESULT AddAudioTrackInfo(std::u16string_view title, std::u16string_view artist,
                              LONG seconds) override;
    HRESULT AddDataTrackInfo(std::u16string_view title) override;
    HRESULT LaunchData() override;
    HRESULT LaunchAudio() override;
    HRESULT Launch() override;
    HRESULT IsInstalled(VARIANT_BOOL* installed) override;

  private:
    // Made with the object and never replaced, so all calls reach the same label.
    const ref_ptr<DiscLabeler> labeler_ = CreateDiscLabeler();
};

}  // namespace tovan::launcher
