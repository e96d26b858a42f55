/*
 * Passes a plug-in's label texts, numbers and tracks on to a DiscLabeler, which hands them to a
 * label program when one of the launch methods is called. The fields and tracks therefore have to
 * be filled in before the launch.
 */
#include "launcher/hubapi/hub_disc_labeler.h"

#include "launcher/core/task_objects/out_value.h"

namespace tovan::launcher {

HRESULT HubDiscLabeler::SetString(LabelField field, std::u16string_view text) {
    DiscLabeler::Label& label = labeler_->label();
    // The value of field is the index into this array, so its order has to follow LabelField. The
    // range check below is made before the index is used; LF_DiscSize, for one, fails it and gives
    // E_INVALIDARG.
    std::u16string* const texts[] = {&label.title, &label.artist, &label.description,
                                     &label.folderCount, &label.fileCount};
    return field >= LF_DiscTitle && field <= LF_FileCount ? give(texts[field], text) : E_INVALIDARG;
}

HRESULT HubDiscLabeler::SetULong(LabelField field, DWORD value) {
    if (field == LF_DiscSize) return give(&labeler_->label().kilobytes, value);
    if (field == LF_DiscDuration) return give(&labeler_->label().seconds, value);
    return E_INVALIDARG;
}

HRESULT HubDiscLabeler::AddAudioTrackInfo(std::u16string_view title, std::u16string_view artist,
                                          LONG seconds) {
    return resultOf([&] {
        labeler_->AddAudioTrack({std::u16string(title), std::u16string(artist), seconds});
    });
}

HRESULT HubDiscLabeler::AddDataTrackInfo(std::u16string_view title) {
    return resultOf([&] { labeler_->AddDataTrack(std::u16string(title)); });
}

HRESULT HubDiscLabeler::LaunchData() {
    return resultOf([&] { labeler_->LaunchData(); });
}

HRESULT HubDiscLabeler::LaunchAudio() {
    return resultOf([&] { labeler_->LaunchAudio(); });
}

HRESULT HubDiscLabeler::Launch() {
    return resultOf([&] { labeler_->Launch(); });
}

HRESULT HubDiscLabeler::IsInstalled(VARIANT_BOOL* installed) {
    return give(installed, [&] { return labeler_->IsInstalled(); });
}

}  // namespace tovan::launcher
