#pragma once

#include <functional>
#include <optional>

#include "platform/controls/tab_control.h"
#include "platform/window/message_loop.h"
#include "platform/window/text_entry.h"
#include "plugins/audio/dialogs/album_edit_dlg.h"
#include "plugins/audio/dialogs/track_edit_dlg.h"

namespace tovan::brantor {

/// Lets the user edit the album and the tracks.
class CDPropertiesDlg final : public CDialogImpl {
  public:
    /// `take` gets what they have confirmed, or have typed when the session ends; it hears nothing
    /// when they cancel. With `doubleByteCdText` letters of the Far East need no warning.
    CDPropertiesDlg(const plugin::TaskHost& host, const CDProperties& properties,
                    bool doubleByteCdText, std::function<void(const CDProperties&)> take);

    /// What stands in the fields.
    CDProperties edited() const { return {album_.album(), track_.tracks()}; }

  private:
    enum Tab { kTrackTab, kAlbumTab };

    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnOK();
    void OnHelp();

    bool turnPageByKey(const MSG& message);
    void embed(EditPage& page);
    void showSelectedPage();
    void goTo(Tab tab, HWND field = {});

    TabControl tabs() const;
    EditPage& page(Tab tab) { return tab == kTrackTab ? static_cast<EditPage&>(track_) : album_; }

    const plugin::TaskHost& host_;
    const std::function<void(const CDProperties&)> take_;
    const std::size_t trackCount_;
    TrackEditDlg track_;
    AlbumEditDlg album_;
    std::optional<TextEntry> typed_;
    std::optional<MessageFilter> tabKeys_;
};

}  // namespace tovan::brantor
