#pragma once

#include <gtest/gtest.h>

#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/late_news.h"
#include "launcher/testing/running_launcher.h"
#include "platform/com/variant.h"
#include "plugins/framework/task_host.h"

namespace tovan::launcher {
class HubTaskUI;
}

namespace tovan::plugin {

/// Base of the tests of all plug-ins: a person in front of the real launcher, which has loaded the
/// plug-in's library and runs the real engine on a simulated recorder.
///
///     struct Convert : PluginScene {
///         Convert() : PluginScene({.plugin = kBrantor, .task = kConvertTaskClass}) {}
///     };
class PluginScene : public testing::Test {
  public:
    using Plugin = launcher::RunningLauncher::Plugin;
    static inline const Plugin kBrantor{u"Audio\\Brantor.dll", u"Brantor.Plugin"};

    struct Options {
        /// None for a test whose plug-in enters itself.
        Plugin plugin;
        /// The task to go to.
        std::optional<GUID> task;
        std::u16string language = u"ENU";
        std::u16string commandLine;
        /// More plug-ins, for tests of how they get along.
        std::vector<Plugin> others;
        SIZE screen{1280, 1024};
        double scale = 1;
    };

  protected:
    explicit PluginScene(const Options& options);

    void select(const GUID& task);
    HWND frame() const;
    launcher::HubTaskUI& ui() const;
    /// By its id in the skin: of the present task or else of the frame. Throws when there is none.
    HWND control(std::u16string_view id) const;
    std::string text(std::u16string_view id) const;
    /// The cells of a list, parted by " | ".
    std::vector<std::string> rows(std::u16string_view listId) const;

    /// What the task of that name has, for tests of its parts. It must be the present one.
    TaskHost taskHost(std::u16string_view windowName) const;

    void click(HWND window);
    void click(std::u16string_view id) { click(control(id)); }
    /// Presses the big button.
    void go();
    /// As a pane's button or a menu sends it to the present task.
    LONG send(CmdType command, const VARIANT& data = {});
    /// Has the next dialog, which must be one for files or folders, answered with that path.
    void willChoose(std::u16string_view path);

    /// Lets time pass until it holds; false after a long wait.
    [[nodiscard]] bool comesTo(const std::function<bool()>& holds);
    /// Lets a second pass, in which animations end.
    void settle();
    /// Waits until the present task runs no more, and gives the pane that is up then.
    DialogType finish();
    DialogType pane() const;
    /// What the program keeps open outside its own folders.
    std::vector<std::string> filesOfUserInUse() const;
    /// What that pane says.
    std::string paneText() const;
    /// Presses Cancel on the progress pane, and agrees when asked.
    void cancel();

    /// The plug-in's own settings, as the user's.
    void store(std::u16string_view item, LONG value) const;
    void store(std::u16string_view item, std::u16string_view value) const;
    std::optional<LONG> storedNumber(std::u16string_view item) const;
    /// Also once the launcher has closed.
    std::u16string storedText(std::u16string_view item) const;

    void setFaults(const recorder::SimulatedFaults& faults) const;
    /// For whoever wants to look; of the frame without a window.
    void keep(const std::string& name, HWND window = {});

    /// From the start on, which may reopen projects and tell about them.
    launcher::BoxReader boxes;
    launcher::LateNews lateNews;
    launcher::RunningLauncher launcher;

  private:
    /// Whatever is on the screen must be true, and whatever has ended be known.
    void checkClaims();
    /// The skins have all texts and pictures that the test has asked for.
    void TearDown() override;

    const Options options_;
};

}  // namespace tovan::plugin
