/*
 * Starts a whole launcher for a test and takes its settings back afterwards. The constructor stops
 * the clock, registers libraries and plug-ins, directs the log into the test's folder and only
 * then starts the app, whose engine is searched for the simulated recorder. That unit is kept and
 * serves insert and drivePath. A step that fails ends in an exception from require.
 */
#include "launcher/testing/running_launcher.h"

#include <filesystem>

#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/simulated_drive.h"
#include "launcher/app/start_failure.h"
#include "launcher/app/suite_app.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/host_folders.h"
#include "platform/system/installed_files.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

void require(bool done, std::u16string_view what) {
    if (!done) throw std::runtime_error("failed: " + toUtf8(what));
}

void install(const RunningLauncher::Plugin& plugin) {
    if (!plugin.file.empty()) {
        // A library that lies beside the tests is registered by its full path, any other by its
        // bare name.
        const std::u16string besideTests = joinPath(parentFolder(GetModuleFileName()), plugin.file);
        require(registerLibrary(GetFileAttributes(besideTests) ? besideTests : plugin.file),
                plugin.file);
    }
    require(RegistryKey::create(Hive::localMachine, kPluginsKey).set(plugin.progId, u""),
            plugin.progId);
}

/// The machine may have real ones too.
recorder::Unit simulatedUnitOf(IEngineQv& engine) {
    for (char16_t letter = u'A'; letter <= u'Z'; ++letter) {
        ComPtr<Ostrel::IDriveQv> drive;
        VARIANT_BOOL simulated = VARIANT_FALSE;
        // A letter for which the engine has no drive fails here and is passed over; a real drive
        // answers, but not as a simulated one.
        if (FAILED(engine.get_Drive(letter + std::u16string(u":\\"), &drive))) continue;
        drive.query<ISimulatedDriveQv>()->get_Simulated(&simulated);
        if (simulated) return qv(library::unitOfLetter, letter);
    }
    throw std::runtime_error("no simulated recorder");
}

}  // namespace

void installSuite() {
    for (const char16_t* library :
         {u"Ostrel.dll", u"Pelagor.dll", u"AudioCodecs.dll", u"AudioPlayer.dll"}) {
        require(registerLibrary(library), library);
    }
    CheckError(RegisterTypeLib(kPluginApiLibrary, u"Mavelin"));
    writeSetting(setting::kLoggingMode, TovanLog::file);
    // Whatever the language of the one who runs the tests is.
    if (readSetting(setting::kBuildLang).empty()) writeSetting(setting::kBuildLang, u"ENU");
}

RunningLauncher::RunningLauncher() : RunningLauncher(Options{}) {}

RunningLauncher::RunningLauncher(const Options& options) : desktop(options.screen, options.scale) {
    desktop.stopClock();
    installSuite();
    for (const Plugin& plugin : options.plugins) install(plugin);
    // Else the finder would offer its first scan in the middle of a test.
    writeSetting(setting::kQuickFindRanOnce, true);
    if (options.beforeStart) options.beforeStart();
    log_.SetFolder(folder.path(u""));
    log_.SetFileName(fromUtf8(kLogName));
    log_.SetMode(TovanLog::file);

    app_ = std::make_unique<SuiteApp>(ParseCommandLine(options.commandLine));
    try {
        // An answer of false and a StartFailure both leave the constructor as a
        // std::runtime_error. ~RunningLauncher doesn't run then, but the members built so far are
        // still destroyed, and settings_ with them.
        require(app_->Start(SuiteApp::Splash::none), u"the start");
    } catch (const StartFailure& failure) {
        require(false, failure.message);
    }
    unit_ = simulatedUnitOf(*app_->GetEngine());
}

RunningLauncher::~RunningLauncher() {
    // The app has to end before the loop below, so that what its frames post while they end is
    // already in the queue.
    app_.reset();
    // A frame that ends leaves a WM_QUIT, which is not meant for the next test.
    while (PeekMessage()) {
    }
}

// Runs after app_ and log_ are gone, because settings_ is declared before them. An app that still
// lived could store its settings anew.
RunningLauncher::Settings::~Settings() {
    for (const Hive hive : {Hive::currentUser, Hive::localMachine}) {
        RegistryKey::open(hive, uR"(SOFTWARE\Zembo)").deleteTree(u"Mavelin33");
    }
    RegistryKey::open(Hive::currentUser, uR"(SOFTWARE\Tovan)").deleteTree(u"Folders");
    // What the recorder knows of its discs: the next one would begin with the last blank one.
    std::filesystem::remove_all(userDataFolder() / "discs");
}

void RunningLauncher::shutDown() {
    app_->Shutdown();
}

Suite& RunningLauncher::suite() const {
    return *app_;
}

std::u16string RunningLauncher::log() const {
    const std::string bytes = folder.read(kLogName);
    // The log is read as UTF-16, two bytes to a unit; an odd byte at the end is left out.
    return {reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / sizeof(char16_t)};
}

std::u16string RunningLauncher::drivePath() const {
    return qv(library::letter, unit_) + std::u16string(u":\\");
}

void RunningLauncher::insert(const recorder::SimulatedDisc& disc) {
    require(qv(library::insertDisc, unit_, disc) == recorder::Result::done, u"inserting a disc");
}

recorder::Unit RunningLauncher::add(recorder::SimulatedUnit simulated) {
    if (simulated.folder.empty()) simulated.folder = folder.path(u"discs");
    recorder::Unit added{};
    require(qv(library::addSimulatedUnit, simulated, added) == recorder::Result::done, u"a drive");
    // The unit is added behind the engine's back, so the engine is told to look for drives again
    // before the test uses it.
    CheckError(app_->GetEngine()->ScanForDrives());
    return added;
}

}  // namespace tovan::launcher
