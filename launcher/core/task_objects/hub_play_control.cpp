/*
 * Passes a plug-in's wishes about playback on as property changes; nothing is played here, that is
 * up to whoever listens. The SetQuickFind methods use properties of their own, which keeps the
 * pane's selection apart from what the plug-in asks for.
 */
#include "launcher/core/task_objects/hub_play_control.h"

#include "launcher/core/player.h"

namespace tovan::launcher {

HRESULT HubPlayControl::put_ShowPlayControls(VARIANT_BOOL show) {
    const HRESULT result = change(play_prop::kShowControls, bool(show));
    // The wish is stored even without a player. S_FALSE still counts as success, and a failure of
    // change() takes precedence over it.
    return SUCCEEDED(result) && !hasPlayer() ? S_FALSE : result;
}

HRESULT HubPlayControl::put_EnableNextTrack(VARIANT_BOOL enable) {
    return change(play_prop::kEnableNext, bool(enable));
}

HRESULT HubPlayControl::put_EnablePrevTrack(VARIANT_BOOL enable) {
    return change(play_prop::kEnablePrevious, bool(enable));
}

HRESULT HubPlayControl::put_EnablePlay(VARIANT_BOOL enable) {
    return change(play_prop::kEnablePlay, bool(enable));
}

HRESULT HubPlayControl::PlayFile(std::u16string_view file) {
    return change(play_prop::kFile, file);
}

HRESULT HubPlayControl::PlayFile2(std::u16string_view file, std::u16string_view title,
                                  std::u16string_view album, std::u16string_view artist) {
    return resultOf([&] {
        // Set without notifying and before the file, so that a listener told of kTitledFile reads
        // the texts that belong to it.
        SetString(play_prop::kTitle, title);
        SetString(play_prop::kAlbum, album);
        SetString(play_prop::kArtist, artist);
        return change(play_prop::kTitledFile, file);
    });
}

void HubPlayControl::SetQuickFindSelection(bool exactlyOne) {
    change(play_prop::kQuickFindEnablePlay, exactlyOne);
}

void HubPlayControl::SetQuickFindFile(std::u16string_view path) {
    change(play_prop::kQuickFindFile, path);
}

void HubPlayControl::SetQuickFindCDTrack(std::u16string_view path) {
    change(play_prop::kQuickFindCDTrack, path);
}

}  // namespace tovan::launcher
