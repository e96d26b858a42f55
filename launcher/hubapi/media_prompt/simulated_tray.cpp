/*
 * Takes the place of opening the tray where the recorder is simulated. promptForDiscImage lets the
 * user choose an image and has insert put it in, and repeats this until an image goes in, the user
 * gives up or another task has the drive. While an insertion takes long, a timer set by insert
 * shows a box that offers to stop it. Both the timer and the insertion refer to locals of insert,
 * so insert may not return before that box has gone.
 */
#include "launcher/hubapi/media_prompt/simulated_tray.h"

#include "engine/interfaces/quillet_lib.h"
#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/player.h"
#include "launcher/core/services.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/hubapi/interfaces/image_texts.h"
#include "launcher/hubapi/media_prompt/disc_image_dialog.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/window/error_guard.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {
namespace {

/// An image may lie on a disk that sleeps, or on a server that has gone.
void offerToStop(ISimulatedDriveQv& recorder) {
    const ComPtr<ISimulatedDriveQv> asked(&recorder);
    const auto isInserting = [&] { return isSet(asked, &ISimulatedDriveQv::get_Inserting); };
    // The insertion may have ended just before the timer went off.
    if (!isInserting()) return;
    askWhile(
        isInserting, GetSkinApp().GetMainWindow(),
        LoadResString(hub_text::kReachingFiles) + u".\n" + LoadResString(hub_text::kDiskMaySleep),
        GetSkinApp().GetAppName(), MB_OK | MB_ICONINFORMATION,
        {LoadResString(hub_text::kVerbCancel)});
    // The box closes by itself when the insertion ends. If that is still running, the user has
    // closed the box, and this is the request to stop.
    if (isInserting()) recorder.StopInserting();
}

HRESULT insert(const GUID& task, ISimulatedDriveQv& recorder, const std::u16string& drive,
               const std::u16string& image, UnusableFile* unusable) {
    // Asked again although promptForDiscImage has asked: another task may have taken the drive
    // while the user was choosing a file.
    if (requireTaskMgr()->findOtherUser(task, drive)) return task_error::busy;
    stopPlayingFrom(drive);
    constexpr DWORD kUnnoticed = 300;
    bool isOffering = false;
    MessageWindow clock;
    clock.later(kUnnoticed, [&] {
        isOffering = true;
        // Both results are false, so the flag is cleared even if the offer fails. Otherwise the
        // wait below would not end.
        isOffering = guarded([&] { return offerToStop(recorder), false; }, false);
    });
    // A run that its user begins meanwhile must find this image, not the one before.
    TaskNews& news = requireTaskMgr()->news();
    std::optional<TaskNews::Command> choosing;
    // A command that the task already has under way stays as it is. Otherwise the new one lasts
    // until this function returns.
    if (!news.commandOf(task)) choosing.emplace(news, task, CT_LoadProject);
    const HRESULT result = recorder.InsertImage(image, unusable);
    // The box goes by itself, but keeps the user from the frame until then.
    MessageLoop::runUntil([&] { return !isOffering; });
    return result;
}

std::u16string refusalOf(const std::u16string& image, const UnusableFile& file) {
    return hub_text::imageTrouble(file, image, [](int text, const auto&... inserts) {
        return FormatMessage(LoadResString(text), {inserts...});
    });
}

/// Of a drive of either engine.
std::u16string pathOf(const ComPtr<IUnknown>& drive) {
    if (const auto ours = drive.query<Ostrel::IDriveQv>())
        return valueOf(ours, &Ostrel::IDriveQv::get_Path).str();
    return valueOf(drive.query<Quillet::IDriveQv>(), &Quillet::IDriveQv::get_Path).str();
}

}  // namespace

std::optional<PromptMediaResult> promptForDiscImage(const ComPtr<IUnknown>& drive,
                                                    const GUID& task) {
    const auto recorder = drive.query<ISimulatedDriveQv>();
    if (!isSet(recorder, &ISimulatedDriveQv::get_Simulated)) return std::nullopt;

    const std::u16string path = pathOf(drive);
    const auto refuse = [&] {
        ShowAppMessageBox(requireTaskMgr()->whyDriveIsTaken(path), MB_ICONWARNING);
        return PMR_Cancel;
    };
    // Checked before the file dialog, so that nobody chooses an image in vain.
    if (requireTaskMgr()->findOtherUser(task, path)) return refuse();
    while (true) {
        const std::u16string image = chooseDiscImage();
        if (image.empty()) return PMR_Cancel;
        // New for each attempt, so that a refusal describes the image just chosen.
        UnusableFile unusable;
        const HRESULT result = insert(task, *recorder, path, image, &unusable);
        if (SUCCEEDED(result)) return PMR_Retry;
        // Only an image that cannot be used leads to another choice. A drive that is taken ends
        // the prompt with the reason, and an aborted insertion ends it without a box.
        if (result == task_error::busy) return refuse();
        if (result == E_ABORT) return PMR_Cancel;
        ShowAppMessageBox(refusalOf(image, unusable), MB_ICONWARNING);
    }
}

}  // namespace tovan::launcher
