/*
 * Keeps one application object within reach of the skin engine and the message boxes. The public
 * constructor enters the object in current and takes over error reporting; the destructor gives
 * both up after the frame and the skin have ended. InitInstance() runs the hooks of a derived
 * class in a fixed order inside a guard, which turns an error into false.
 */
#include "launcher/skin/skin_app.h"

#include "launcher/foundation/error_report.h"
#include "launcher/foundation/places.h"
#include "launcher/skin/message_box.h"
#include "launcher/skin/xml_window.h"
#include "platform/shell/data_object.h"
#include "platform/system/registry.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kClipboardFormatName = u"Tovan_Default";
constexpr std::u16string_view kRecordingKey =
    uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\Media Center\Service\Recording)";

TovanSkinApp* current = nullptr;

}  // namespace

TovanSkinApp::TovanSkinApp() : programFolder_(GetProgramFolder()) {}

TovanSkinApp::TovanSkinApp(std::u16string name, std::u16string instanceMutexName,
                           std::u16string sharedMemoryMutexName, std::u16string sharedMemoryName)
    : names_{std::move(name), std::move(instanceMutexName), std::move(sharedMemoryMutexName),
             std::move(sharedMemoryName)},
      programFolder_(GetProgramFolder()),
      reporterBefore_(setErrorReporter(showingErrors(
          [](const std::u16string& message) { ShowMessageBox(message, MB_ICONERROR); }))) {
    current = this;
}

TovanSkinApp::~TovanSkinApp() {
    // Windows that end still ask for the application and may report errors.
    mainFrame_.reset();
    appSkin_.reset();
    if (reporterBefore_) setErrorReporter(reporterBefore_);
    // An application made later has taken this place already and must stay reachable.
    if (current == this) current = nullptr;
}

bool TovanSkinApp::InitInstance() {
    return guarded(
        [this] {
            clipboardFormat_ = RegisterClipboardFormat(kClipboardFormatName);
            PreInit();
            // The virtual query runs once; recordedTVAvailable() gives this stored answer from
            // then on.
            recordedTVAvailable_ = IsRecordedTVAvailable();
            return LoadSkin();
        },
        false);
}

std::unique_ptr<NamedMutex> TovanSkinApp::CreateInstanceMutex(std::u16string_view name) {
    auto mutex = std::make_unique<NamedMutex>(name);
    // When the name was taken, the new object is destroyed on return and the caller gets null.
    return *mutex && !mutex->existed() ? std::move(mutex) : nullptr;
}

const std::u16string& TovanSkinApp::GetAppName() const {
    return appName_;
}

HWND TovanSkinApp::GetMainWindow() const {
    return mainWindow_ || !mainFrame_ ? mainWindow_ : mainFrame_->hwnd();
}

bool TovanSkinApp::IsRecordedTVAvailable() const {
    const auto folder = RegistryKey::open(Hive::localMachine, kRecordingKey).text(u"RecordPath");
    // A RecordPath that is there but empty counts as no folder.
    return folder && !folder->empty();
}

TovanSkinApp& GetSkinApp() {
    if (current) return *current;
    // Made at the first call that finds no application. It never enters itself in current, so an
    // application made later still takes over.
    static TovanSkinApp plain;
    return plain;
}

}  // namespace tovan::launcher
