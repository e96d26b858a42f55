#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/foundation/log.h"
#include "outside/recorder/library.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {

class SuiteApp;

/// Registers the engine, the codecs and the plug-ins' type library in the test's own registry, and
/// switches the log file on. That registry knows no plug-ins.
void installSuite();

/// The whole launcher, started as its program does it but for the splash: the real settings,
/// scheduler, task manager and frames, and the engine with a simulated recorder, on a desktop in
/// memory. Time stands still unless somebody waits. It leaves no settings behind, and no disc in
/// the recorder.
///
///     RunningLauncher launcher({.plugins = {{u"Brantor.dll", u"Brantor.Plugin"}}});
///     launcher.insert({...});
///     launcher.tasks().ActivateTask(kAudioDiscTask);
class RunningLauncher {
  public:
    struct Plugin {
        /// The name of a library beside the tests or the program. Empty registers none.
        std::u16string file;
        /// Its entry in the list of plug-ins.
        std::u16string progId;
    };
    struct Options {
        std::vector<Plugin> plugins;
        std::u16string commandLine;
        SIZE screen{1280, 1024};
        double scale = 1;
        /// Runs when all is installed, right before the start.
        std::function<void()> beforeStart;
    };

    /// Throws when the launcher doesn't start.
    explicit RunningLauncher(const Options& options);
    RunningLauncher();
    ~RunningLauncher();

    /// For tests of what happens then; the log stays.
    void shutDown();

    Suite& suite() const;
    Config& config() const { return *suite().GetConfig(); }
    TaskMgr& tasks() const { return *suite().GetTaskMgr(); }
    /// All lines so far.
    std::u16string log() const;

    // The simulated recorder that every user has. It finds blank discs by itself.
    recorder::Unit unit() const { return unit_; }
    /// Such as "D:\".
    std::u16string drivePath() const;
    void insert(const recorder::SimulatedDisc& disc);
    /// One more drive, which asks for its discs unless told otherwise.
    recorder::Unit add(recorder::SimulatedUnit simulated = {});

    /// For the test's own files. The log lies there too, and is open all the time.
    const TemporaryFolder folder;
    static constexpr const char* kLogName = "launcher.log";
    MemoryDesktop desktop;

  private:
    /// Takes back what the test has stored for the next start.
    struct Settings {
        ~Settings();
    } settings_;
    TovanLog log_;
    std::unique_ptr<SuiteApp> app_;
    recorder::Unit unit_{};
};

}  // namespace tovan::launcher
