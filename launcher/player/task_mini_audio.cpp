/*
 * Puts the audio player into a task window and feeds it music files from drag and drop and from
 * the open dialog, which meet in session().PlayFiles. When the skin controls are attached, the
 * outline of a skin bitmap becomes the drop area and is registered with OLE; WM_DESTROY takes the
 * registration back. Button commands go through the message map to runCommand, while activation
 * and the task's own commands arrive as property notifications.
 */
#include "launcher/controls/shown_window.h"
#include "launcher/core/config/config.h"
#include "launcher/core/help.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/player/audio_player_base.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/shell/drag_drop.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

using Paths = std::vector<std::u16string>;

/// Takes files on one part of a window.
class CDropTargetImpl final : public ComObject<IDropTarget> {
  public:
    CDropTargetImpl(HWND window, Region area, std::function<void(const Paths&)> dropped)
        : window_(window), area_(std::move(area)), dropped_(std::move(dropped)) {}

    // DragOver gets no data object, so the answer about the files is kept in hasFiles_ for the
    // rest of the drag. The position is not looked at yet.
    HRESULT DragEnter(IDataObject* data, DWORD, POINT, DWORD* effect) override {
        return resultOf([&] {
            hasFiles_ = !filesIn(*data).empty();
            *effect = hasFiles_ ? DROPEFFECT_COPY : DROPEFFECT_NONE;
        });
    }
    HRESULT DragOver(DWORD, POINT screen, DWORD* effect) override {
        const bool takes = hasFiles_ && area_.contains(ScreenToClient(window_, screen));
        *effect = takes ? DROPEFFECT_COPY : DROPEFFECT_NONE;
        return S_OK;
    }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override {
        // Decides again for the point of release, so files let go outside the area are not played,
        // and leaves the matching effect for the drag source.
        DragOver(keys, screen, effect);
        return resultOf([&] {
            if (*effect != DROPEFFECT_NONE) dropped_(filesIn(*data));
        });
    }

  private:
    const HWND window_;
    const Region area_;
    const std::function<void(const Paths&)> dropped_;
    bool hasFiles_ = false;
};

/// The player as a task of the mini mode. It plays what is dropped on it or opened.
class TaskMiniAudio final : public AudioPlayerBase, public TaskWindowNotify {
  public:
    TaskMiniAudio() : AudioPlayerBase(kIds) {}

    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override {
        if (id == prop::kActive && properties.GetBool(prop::kActive)) {
            tasks().GetTaskUI(task)->SetBool(TPBT_ShowActionBtn, false);
            UpdateButtons();
        }
        if (id != prop::kCommand) return;
        const LONG command = properties.GetLong(prop::kCommand);
        if (command == CT_Help) showHelp();
        if (command == CT_OpenAddFiles) OpenFiles();
    }

  private:
    static constexpr ControlIds kIds{u"miniAudioMute.btn",      u"miniAudioUnmute.btn",
                                     u"miniAudioMinus.btn",     u"miniAudioPlus.btn",
                                     u"miniAudioPlay.btn",      u"miniAudioPause.btn",
                                     u"miniAudioPrevTrack.btn", u"miniAudioNextTrack.btn",
                                     u"miniAudioStop.btn",      u"miniAudioTrackTimeText.stxt"};
    static constexpr std::u16string_view kTrackText = u"miniAudioTrackText.stxt";
    // Shifts both the drop region and the drawn bitmap, so the two must keep using the same value.
    static constexpr LONG kDropAreaTop = 4;
    static constexpr LONG kDropAreaBottom = 41;

    // The map is built on the first call and then shared by all instances, so its entries name
    // member functions and hold no object.
    const MessageMap& messages() const override {
        static const MessageMap map(
            {
                onCommandRange(command::kMiniAudioPlay, command::kMiniAudioUnmute,
                               &TaskMiniAudio::OnCommand),
                on<WM_DESTROY>(&TaskMiniAudio::OnDestroy),
            },
            AudioPlayerBase::messages());
        return map;
    }
    // Turns the id into an offset from play, which is 0, so the order of the ids must match the
    // numbers that runCommand takes.
    void OnCommand(int id) { runCommand(id - command::kMiniAudioPlay); }
    Answer OnDestroy() {
        // Must happen while the window still exists: OLE holds a reference to the drop target,
        // whose callback has a bare pointer to this object. If nothing was registered, the call
        // just returns an error.
        RevokeDragDrop(hwnd());
        return passOn();
    }

    void AttachSkinControls() override {
        dropArea_ = GetSkin()->findBitmap(u"fileDropArea.ebmp");
        // A skin without this bitmap gets no drop target, and DrawSliderBacks tests the same
        // pointer before it draws.
        if (!dropArea_) return;
        Region area = dropArea_->outline(true).movedBy({0, kDropAreaTop});
        const auto target = makeObject<CDropTargetImpl>(
            hwnd(), std::move(area), [this](const Paths& paths) { OnDropFiles(paths); });
        RegisterDragDrop(hwnd(), target.get());
    }

    // The volume slider is placed relative to its back: a back at 26, 44 puts it at 51, 49.
    PlayerSliders::Places sliderPlaces() const override {
        const POINT back{coordinate(u"volumeLeft", 26), coordinate(u"volumeTop", 44)};
        return {.track = {offsetOf(kTrackText, kLeft), coordinate(u"trackTop", 27)},
                .thumb = {-2, -3},
                .volumeBack = back,
                .volume = {back.x + 25, back.y + 5}};
    }

    // The drop picture goes first, so that it does not cover what the base class draws.
    void DrawSliderBacks(DC& dc) override {
        if (dropArea_) {
            dropArea_->Draw(dc, {0, kDropAreaTop, dropArea_->GetRect().width(), kDropAreaBottom});
        }
        AudioPlayerBase::DrawSliderBacks(dc);
    }

    bool RoutesToTask() const override { return false; }
    void SetInfoText(const TrackInfo& info) override { changeText(part(kTrackText), info.title); }
    void ShowNoMediaText() override {
        const bool waits = session().isOpening();
        SetInfoText({LoadResString(waits ? text::kFinderLoading : text::kNothingPlaying)});
    }
    std::u16string timeText(int seconds) const override { return FormatDuration(seconds); }

    void OnDropFiles(const Paths& paths) { session().PlayFiles(paths); }

    void OpenFiles() {
        const auto config = GetSuite().GetConfig();
        const std::u16string filter = format(u"%s|%s|", LoadResString(text::kFilterMusic),
                                             LoadResString(hub_text::kPatternAllFiles));
        Paths paths;
        // On cancel neither the remembered folder nor the playback changes.
        if (!OpenSaveDialog().GetOpenFileNames(
                LoadResString(text::kButtonOpen), {}, filter, config->GetMusicOpenPath(),
                GetSuite().GetMainWindow(), kUsualFileFlags | OFN_ALLOWMULTISELECT, paths)) {
            return;
        }
        // A true result has to come with at least one path, as front() on an empty list is
        // undefined.
        config->SetMusicOpenPath(GetParentFolder(paths.front()));
        session().PlayFiles(paths);
    }

    static void showHelp() {
        // Without Audio.chm in the shared help folder, the main help file is shown instead of the
        // topic.
        const bool hasOwn =
            GetFileAttributes(joinPath(Config::GetSharedHelpFolder(), u"Audio.chm")).has_value();
        ShowHelpTopic(hasOwn ? u"Audio.chm::/kt_audio_play_music.html" : kMainHelpFile);
    }

    ref_ptr<BitmapElement> dropArea_;
};

XMLWindowFactoryImpl<TaskMiniAudio> taskMiniAudioFactory(u"taskMiniAudio");

}  // namespace
}  // namespace tovan::launcher
