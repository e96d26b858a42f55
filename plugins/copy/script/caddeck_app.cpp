#include "plugins/copy/script/caddeck_app.h"

#include <thread>

#include "platform/shell/default_program.h"
#include "platform/shell/execute.h"
#include "platform/system/running_programs.h"

namespace tovan::caddeck {
namespace {

constexpr std::size_t kLongestCommandLine = 1021;
/// Keeps a script that waits in a loop from spinning.
constexpr std::chrono::milliseconds kPause(50);

/// Empty when the command does not show where its program ends.
std::u16string quotedProgramOf(std::u16string_view command) {
    constexpr std::u16string_view kEnding = u".exe";
    if (command.starts_with(u'"')) command.remove_prefix(1);
    const std::size_t end = command.find(kEnding);
    if (end == command.npos) return {};
    return u'"' + std::u16string(command.substr(0, end + kEnding.size())) + u'"';
}

}  // namespace

HRESULT CaddeckApp::get_SourceIsDVDMovie(VARIANT* isMovie) {
    return isMovie ? resultOf([&] { *isMovie = VARIANT_TRUE; }) : E_POINTER;
}

HRESULT CaddeckApp::get_SourcePath(VARIANT* path) {
    return path ? resultOf([&] { *path = sourcePath_; }) : E_POINTER;
}

HRESULT CaddeckApp::put_SourcePath(const VARIANT& path) {
    return resultOf([&] { return convert(path, &sourcePath_); });
}

HRESULT CaddeckApp::LaunchProgram(std::u16string_view bstrEXE, std::u16string_view bstrCommandLine,
                                  VARIANT* hProgram) {
    if (!hProgram) return E_POINTER;
    return resultOf([&] {
        const std::u16string line = std::u16string(bstrEXE).append(u" ").append(bstrCommandLine);
        // Without a program, the document that it was to open would be run.
        if (programOf(bstrEXE).empty() || line.size() > kLongestCommandLine) return;
        const Process process = CreateProcess({}, line);
        if (!process) return;
        slots_[nextSlot_] = {programOf(bstrEXE), process};
        *hProgram = static_cast<LONG>(nextSlot_);
        nextSlot_ = (nextSlot_ + 1) % slots_.size();
        std::this_thread::sleep_for(kPause);
    });
}

HRESULT CaddeckApp::GetAssociatedProgram(std::u16string_view bstrExtension, VARIANT* bstrEXE) {
    if (!bstrEXE) return E_POINTER;
    return resultOf([&] {
        const std::u16string command = registeredCommand(bstrExtension);
        const std::u16string program =
            command.empty() ? defaultProgramOf(bstrExtension) : quotedProgramOf(command);
        if (!program.empty()) *bstrEXE = program;
    });
}

HRESULT CaddeckApp::get_IsProgramRunning(const VARIANT& hProgram, const VARIANT& bWaitAll,
                                         VARIANT* bRunning) {
    if (!bRunning) return E_POINTER;
    return resultOf([&] {
        if (hProgram.dereferenced().empty()) return;
        *bRunning = VARIANT_FALSE;
        DWORD number = 0;
        if (FAILED(convert(hProgram, &number)) || number >= slots_.size()) return;
        const Launched& slot = slots_[number];
        if (!slot.process.wait(kPause)) {
            *bRunning = VARIANT_TRUE;
        } else if (bWaitAll.dereferenced() == VARIANT(true) && isProgramRunning(slot.program)) {
            *bRunning = VARIANT_TRUE;
            std::this_thread::sleep_for(kPause);
        }
    });
}

}  // namespace tovan::caddeck
