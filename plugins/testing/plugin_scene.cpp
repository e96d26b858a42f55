/*
 * Runs the launcher on a simulated desktop and acts as its user for the tests of plug-ins. The
 * constructor starts it and goes to the wanted task; tests then find controls by id, click, type
 * into dialogs and let the desktop's time pass. Most waiting goes through comesTo() or settle(),
 * which keep messages or time moving. checkClaims() runs when a dialog is looked at, after
 * settle() and at the end of finish(), so contradictions on the screen fail a test that does not
 * ask about them.
 */
#include "plugins/testing/plugin_scene.h"

#include <gmock/gmock.h>

#include "launcher/core/plugins/plugin.h"
#include "launcher/core/plugins/plugin_hub.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/hub_config.h"
#include "launcher/testing/contradictions.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/controls/list_view.h"
#include "platform/testing/files_in_use.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"

namespace tovan::plugin {

using namespace launcher;

namespace {

/// In milliseconds of the desktop's clock: often enough for the engine's poll.
constexpr DWORD kTimeStep = 100;

std::vector<PluginScene::Plugin> pluginsOf(const PluginScene::Options& options) {
    auto plugins = options.others;
    // The plug-in under test comes after the others; an empty ProgID means that there is none.
    if (!options.plugin.progId.empty()) plugins.push_back(options.plugin);
    return plugins;
}

}  // namespace

// The launcher's arguments come from the parameter, because `options_` is declared last and does
// not exist yet while the launcher starts. The language is written before that start.
PluginScene::PluginScene(const Options& options)
    : launcher({.plugins = pluginsOf(options),
                .commandLine = options.commandLine,
                .screen = options.screen,
                .scale = options.scale,
                .beforeStart = [&] { writeSetting(setting::kBuildLang, options.language); }}),
      options_(options) {
    lateNews.follow(launcher.tasks().news());
    boxes.look = [this] { checkClaims(); };
    // Has to come last: select() settles and checks claims, which needs `lateNews` to be following
    // already. A task that cannot be shown throws out of the constructor.
    if (options.task) select(*options.task);
}

void PluginScene::checkClaims() {
    EXPECT_THAT(contradictions(), testing::IsEmpty());
    EXPECT_THAT(lateNews.take(), testing::IsEmpty());
}

void PluginScene::TearDown() {
    const std::string log = toUtf8(launcher.log());
    const std::size_t missing = log.find("Could not load ");
    // Quotes up to 200 bytes of the log, from the first thing that could not be loaded.
    EXPECT_EQ(missing, log.npos) << log.substr(std::min(missing, log.size()), 200);
}

// What there is to see

void PluginScene::select(const GUID& task) {
    if (!launcher.suite().fullFrame()->view().taskList().SelectTask(task)) {
        throw std::runtime_error("the task cannot be shown:\n" + toUtf8(launcher.log()));
    }
    settle();
}

HWND PluginScene::frame() const {
    return *launcher.suite().fullFrame();
}

HubTaskUI& PluginScene::ui() const {
    return *launcher.tasks().GetCurrentTaskUI();
}

HWND PluginScene::control(std::u16string_view id) const {
    const TaskElement* const task = launcher.tasks().GetCurrentTaskElement();
    // The task's window is searched before the frame, so its control wins if both have the id.
    // Without a present task only the frame is searched.
    XMLWindow* const places[] = {task ? launcher.tasks().GetTaskWindow(task->guid) : nullptr,
                                 &launcher.suite().fullFrame()->view()};
    for (XMLWindow* const place : places) {
        if (auto* const found = place ? place->FindChildWindow(id, true) : nullptr) return *found;
    }
    throw std::runtime_error("no control " + toUtf8(id));
}

std::string PluginScene::text(std::u16string_view id) const {
    return toUtf8(GetWindowText(control(id)));
}

std::vector<std::string> PluginScene::rows(std::u16string_view listId) const {
    const ListView list(control(listId));
    std::vector<std::string> rows;
    for (int row = 0; row < list.itemCount(); ++row) {
        std::u16string cells = list.itemText(row);
        // The first column is already in `cells`, so the loop starts at 1 and three columns give
        // "a | b | c".
        for (int column = 1; column < list.header().columns()->count(); ++column) {
            cells += u" | " + list.itemText(row, column);
        }
        rows.push_back(toUtf8(cells));
    }
    return rows;
}

TaskHost PluginScene::taskHost(std::u16string_view windowName) const {
    const TaskMgr& tasks = launcher.tasks();
    PluginHub* const app =
        tasks.plugins().FindByTask(tasks.GetCurrentTaskElement()->guid)->GetHubApp();
    const std::u16string folder = parentFolder(options_.plugin.file);
    // For "ENU" this is MainrENU.dll beside the plug-in under test. GetModuleHandle() finds only
    // what is loaded, so the plug-in must have loaded its texts before.
    const std::u16string library = joinPath(folder, u"Mainr" + options_.language + u".dll");
    return {PluginHost(app, folder, options_.language, GetModuleHandle(library)), windowName};
}

void PluginScene::keep(const std::string& name, HWND window) {
    // Only a picture of the whole frame waits for animations; a given window is taken as it is at
    // this moment.
    if (!window) settle();
    keepPicture(launcher.desktop.picture(window ? window : frame()), name);
}

// The person

void PluginScene::click(HWND window) {
    const RECT place = GetWindowRect(window);
    // The middle of the window: edges at 100 and 180 give 140.
    launcher.desktop.click({(place.left + place.right) / 2, (place.top + place.bottom) / 2});
}

void PluginScene::go() {
    const HWND button = control(u"action.btn");
    // While a task looks for its disc, Cancel is in that place.
    if (!IsWindowEnabled(button)) std::ignore = comesTo([&] { return IsWindowEnabled(button); });
    click(button);
}

LONG PluginScene::send(CmdType command, const VARIANT& data) {
    return launcher.tasks().sendCommand(command, data);
}

void PluginScene::willChoose(std::u16string_view path) {
    // The path is copied, since the dialog comes after this call has returned. Typing is put off
    // once more through then(), and Ctrl+A first selects what the field holds, so that the path
    // replaces it.
    boxes.will([this, typed = std::u16string(path)](HWND) {
        launcher.desktop.then([this, typed] {
            launcher.desktop.tap('A', {VK_CONTROL});
            launcher.desktop.type(typed);
            launcher.desktop.tap(VK_RETURN);
        });
    });
}

void PluginScene::cancel() {
    // The answer is prepared before the click, which may bring up the question.
    boxes.willPress({IDYES});
    click(u"actionCancel.btn");
}

// Runs

bool PluginScene::comesTo(const std::function<bool()>& holds) {
    return waitUntil([&] {
        // Waiting, so that somebody answers dialogs meanwhile.
        MessageLoop::pump(kTimeStep);
        return holds();
    });
}

void PluginScene::settle() {
    // Ten steps of 100 ms instead of one jump, so that whatever polls gets its turn in between.
    for (int step = 0; step < 10; ++step) launcher.desktop.passTime(kTimeStep);
    checkClaims();
}

DialogType PluginScene::finish() {
    const auto isOver = [&] { return !launcher.tasks().news().isAtWork(ui().Get()->guid); };
    // Text and percentage count together: going from 41 to 42 under the same text is progress, and
    // starts another full wait. The loop ends when the run is over, or when one whole wait has
    // changed neither.
    const auto progress = [&] {
        return std::pair(paneText(), ui().progressPane().GetLong(progress_prop::kPercent));
    };
    // However long it takes on a busy machine, only a run that gets no further hangs.
    auto last = progress();
    while (comesTo([&] { return isOver() || progress() != last; }) && !isOver()) last = progress();
    EXPECT_TRUE(isOver()) << paneText();
    // From here on its user may take the disks away, unless another task works with them.
    const auto isDone = [&] {
        // While another task runs, open files may be its own, so they are not held against this
        // one.
        return !launcher.tasks().news().runningTasks().empty() || filesOfUserInUse().empty();
    };
    EXPECT_TRUE(isDone() || comesTo(isDone)) << testing::PrintToString(filesOfUserInUse());
    checkClaims();
    return pane();
}

std::vector<std::string> PluginScene::filesOfUserInUse() const {
    const std::filesystem::path folders = std::filesystem::temp_directory_path();
    std::vector<std::string> files;
    for (const auto& each : std::filesystem::directory_iterator(folders)) {
        if (each.path().filename().native().starts_with("test-"))
            std::ranges::move(filesInUse(each.path()), std::back_inserter(files));
    }
    // The launcher keeps its own log open in such a folder as well, which says nothing about the
    // user's files.
    std::erase(files, launcher.folder.host() / RunningLauncher::kLogName);
    return files;
}

DialogType PluginScene::pane() const {
    // The order decides if several panes are shown: an error hides a completion, and both hide
    // progress. paneText() follows the same choice.
    if (ui().errorPane().isShown()) return DLG_Error;
    if (ui().completePane().isShown()) return DLG_Complete;
    return ui().progressPane().isShown() ? DLG_Progress : DLG_None;
}

std::string PluginScene::paneText() const {
    if (pane() == DLG_Error) return toUtf8(ui().errorPane().GetString(error_prop::kText));
    if (pane() == DLG_Complete) return toUtf8(ui().completePane().GetString(complete_prop::kText));
    // Also reached when no pane is up; the texts are then those that the progress pane holds.
    const HubProgressPane& progress = ui().progressPane();
    return toUtf8(progress.GetString(progress_prop::kStatus)) + '\n' +
           toUtf8(progress.GetString(progress_prop::kExtraInfo));
}

void PluginScene::setFaults(const recorder::SimulatedFaults& faults) const {
    qv(library::setFaults, launcher.unit(), faults);
}

// Settings

void PluginScene::store(std::u16string_view item, LONG value) const {
    makeObject<HubConfig>(options_.plugin.progId)->SetConfigItemLong(true, item, value);
}

void PluginScene::store(std::u16string_view item, std::u16string_view value) const {
    makeObject<HubConfig>(options_.plugin.progId)->SetConfigItem(true, item, value);
}

std::u16string PluginScene::storedText(std::u16string_view item) const {
    BSTR value;
    makeObject<HubConfig>(options_.plugin.progId)->GetConfigItem(true, item, &value);
    return value.str();
}

std::optional<LONG> PluginScene::storedNumber(std::u16string_view item) const {
    LONG value = 0;
    // A failed read gives no value, so that a missing number differs from a stored 0.
    if (FAILED(
            makeObject<HubConfig>(options_.plugin.progId)->GetConfigItemLong(true, item, &value)))
        return {};
    return value;
}

}  // namespace tovan::plugin
