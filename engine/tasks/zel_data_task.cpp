/*
 * Prepares discs for packet writing and copies files to them, through entries of a library that is
 * loaded at run time. Formatting and the look at a disc run aside and hand their result back to
 * the caller, while a copy is polled from the engine's window until its answer is there. The work
 * and the task share a Copy: the work reports its progress there, and waitFor() adds the outcome.
 * Dropping the last reference to the Adding ends the copy, so the outcome has to be stored before
 * that.
 */
#include "engine/tasks/zel_data_task.h"

#include <optional>

#include "engine/disclib/results.h"
#include "engine/interfaces/task_errors.h"
#include "engine/tasks/running_task.h"
#include "outside/packet_writing/packet_writing.h"
#include "platform/system/modules.h"
#include "platform/system/pending_answer.h"
#include "platform/window/input_pause.h"
#include "platform/window/run_aside.h"

namespace tovan::engine {
namespace {

/// An entry of the packet-writing component; null when that is missing.
template <class Function>
Function* packetWriting(const char* name) {
    // Nothing here frees the library again, so an entry stays callable for work that goes on after
    // its caller has returned.
    return entry<Function>(LoadLibrary(u"gvxwapi.dll"), name);
}

/// Whether files are added one by one to the disc in a drive, as it is now; nothing when it cannot
/// be read.
std::optional<bool> takesFiles(char16_t letter) {
    auto* const status = packetWriting<packet_writing::GvxStatusEntry>("GvxStatus");
    std::uint32_t first = 0;
    std::uint32_t second = 0;
    // The entry fills both numbers, but the answer rests on a bit of the first. A missing
    // component gives nothing as well, just like a disc that cannot be read.
    if (!status || !status(letter, first, second)) return std::nullopt;
    return (first & packet_writing::kTakesFiles) != 0;
}

// Appends the drive without its backslash: "FORMAT " and "D:\" become "FORMAT D:". The callers
// therefore have to end the command with a space. A bare "D:" is refused, as three characters are
// required.
HRESULT command(std::u16string_view what, std::u16string_view drivePath) {
    if (drivePath.size() < 3) return E_INVALIDARG;
    auto* const run = packetWriting<packet_writing::GvxCommandEntry>("GvxCommand");
    if (!run) return task_error::noPacketWriting;
    const std::u16string text = std::u16string(what).append(drivePath.substr(0, 2));
    // The text is captured as a string of its own, since drivePath is just a view. A refusal by
    // the component is thrown as an HRESULT, which runAside hands back as its result.
    return runAside([run, text] {
        if (!run(text)) throw E_INVALIDARG;
    });
}

// The work fills this on its own side and hands it over whole, so the lists are not read while
// they still grow.
struct Ending {
    packet_writing::Added added;
    std::vector<std::u16string> lacking;
    std::vector<std::u16string> newNames;
};

/// Files on their way to a disc, while a window waits for them.
struct Adding {
    explicit Adding(std::shared_ptr<ZelDataTask::Copy> what) : copy(std::move(what)) {}

    ~Adding() {
        // A unit at work comes to a proper end.
        constexpr std::chrono::seconds kLookAgain(1);
        while (copy->isWriting && work.isExpected() && !work.await(kLookAgain)) continue;
        // The members are destroyed after this line, the input pause among them. When the owner's
        // window takes input again, the copy therefore no longer counts as running.
        copy->isRunning = false;
    }

    RunningTask task{EngineQv::ofProcess()};
    const std::shared_ptr<ZelDataTask::Copy> copy;
    std::optional<InputPause> pause;
    PendingAnswer<Ending> work;
    std::optional<std::chrono::steady_clock::time_point> cancelledAt;

    /// A disk may hold up the work before the first block. It then goes on alone, and ends once it
    /// finds that nobody wants it.
    bool isLetGo() {
        const auto now = std::chrono::steady_clock::now();
        // It is noted once. Setting it anew at each look would keep moving the deadline, and the
        // work would not be let go.
        if (copy->stop.stop_requested() && !cancelledAt) cancelledAt = now;
        return cancelledAt && !copy->isWriting && now > *cancelledAt + kStopTimeout;
    }
};

HRESULT resultOf(packet_writing::Added added) {
    using enum packet_writing::Added;
    switch (added) {
        case all:
            return S_OK;
        case stopped:
            return E_ABORT;
        case tooMuch:
            return task_error::doesNotFit;
        case diskFull:
            return task_error::diskFullWhileReading;
        // It shares the answer below with values outside the enumeration. Without a default label,
        // compilers can still warn about an enumerator that has no case.
        case nothing:
            break;
    }
    return task_error::writeFailed;
}

// Looks once, and books the next look in 100 ms if there is no answer yet. The booked call is what
// keeps the Adding alive in between; the work itself holds just the Copy. When no further look is
// booked, the last reference goes and the destructor ends the copy.
void waitFor(const std::shared_ptr<Adding>& adding) {
    constexpr DWORD kPollInterval = 100;
    if (!adding->work.isThere()) {
        MessageWindow* const window = adding->task.engine().window();
        // The answer of work that was let go is not taken any more, so the result is set here.
        if (adding->isLetGo())
            adding->copy->result = E_ABORT;
        else if (window)
            window->later(kPollInterval, [adding] { waitFor(adding); });
        return;
    }
    auto [added, lacking, newNames] = adding->work.take();
    adding->copy->result = resultOf(added);
    adding->copy->lacking = std::move(lacking);
    adding->copy->newNames = std::move(newNames);
}

}  // namespace

HRESULT ZelDataTask::LaunchFormat(std::u16string_view drivePath) {
    return command(u"FORMAT ", drivePath);
}

HRESULT ZelDataTask::LaunchMakeCompatible(std::u16string_view drivePath) {
    return command(u"MAKECOMPATIBLE ", drivePath);
}

// Also answers S_OK when the drive is unknown, busy or cannot be taken. Clients learn of that from
// get_CopyResult, which then still has the initial value of the new Copy. A missing component is
// reported directly.
HRESULT ZelDataTask::LaunchFileOperation(LONG owner, const SAFEARRAY& files,
                                         std::u16string_view drivePath) {
    // Work that was let go may still hold the former Copy. With a new one, its progress and its
    // stop request do not reach this operation.
    copy_ = std::make_shared<Copy>();
    ComPtr<Build::IDriveQv> found;
    if (FAILED(EngineQv::ofProcess()->get_Drive(drivePath, &found))) return S_OK;
    // The cast is safe: only DriveQv implements this interface.
    auto* const drive = static_cast<DriveQv*>(found.get());
    if (drive->isInTask()) return S_OK;
    auto* const add = packetWriting<packet_writing::GvxAddEntry>("GvxAdd");
    if (!add) return task_error::noPacketWriting;

    const auto adding = std::make_shared<Adding>(copy_);
    if (FAILED(tovan::resultOf([&] { adding->task.use(*drive, copy_->stop.get_token()); })))
        return S_OK;
    // The owner loses its input after the drive has been taken, so a start that fails before
    // leaves its window as it was.
    adding->pause.emplace(HWND(owner));
    copy_->isRunning = true;
    // The array belongs to the caller, and the work may still need the paths after this call has
    // returned.
    std::vector<std::u16string> paths;
    for (const BSTR& file : files.elements<BSTR>()) paths.push_back(file.str());
    // Called by the work with its progress; answering false tells it to stop. With 50 of 200 done,
    // percent becomes 25, and a total of 0 counts as 0 percent instead of being divided by. It
    // captures the Copy and not the task, which may be gone by then.
    const auto goesOn = [copy = copy_](std::uint64_t done, std::uint32_t total) {
        copy->percent = total > 0 ? static_cast<int>(done * 100 / total) : 0;
        // Read once, so that both uses agree: a call that answers false does not mark the copy as
        // writing, even if the stop comes in between.
        const bool isWanted = !copy->stop.stop_requested();
        if (total > 0 && isWanted) copy->isWriting = true;
        return isWanted;
    };
    const char16_t letter = drive->unit().GetLetter();
    const auto addAll = [add, letter, paths, goesOn] {
        Ending ending{};
        ending.added = add(letter, paths, goesOn, ending.lacking, ending.newNames);
        return ending;
    };
    adding->work = PendingAnswer<Ending>(addAll, kOwnerTimeout);
    waitFor(adding);
    return S_OK;
}

HRESULT ZelDataTask::TakesFiles(std::u16string_view drivePath, const std::function<bool()>& goesOn,
                                VARIANT_BOOL* takes) {
    if (drivePath.empty()) return E_INVALIDARG;
    // Shared with the work, because goesOn may end the waiting while the work still has its answer
    // to store.
    const auto answer = std::make_shared<std::optional<bool>>();
    const HRESULT result =
        runAside([answer, letter = drivePath.front()] { *answer = takesFiles(letter); }, goesOn);
    if (FAILED(result)) return result;
    // Nothing in the optional means that the disc could not be read, which is not the same as a
    // disc that takes no files.
    if (!*answer) return task_error::readFailed;
    *takes = **answer;
    return S_OK;
}

HRESULT ZelDataTask::get_Copying(VARIANT_BOOL* copying) {
    *copying = copy_->isRunning;
    return S_OK;
}

HRESULT ZelDataTask::get_CopyResult(HRESULT* result) {
    *result = copy_->result;
    return S_OK;
}

HRESULT ZelDataTask::get_LackingFiles(SAFEARRAY* paths) {
    *paths = copy_->lacking;
    return S_OK;
}

HRESULT ZelDataTask::get_NewNames(SAFEARRAY* names) {
    *names = copy_->newNames;
    return S_OK;
}

HRESULT ZelDataTask::get_Percent(LONG* percent) {
    *percent = copy_->percent;
    return S_OK;
}

HRESULT ZelDataTask::Cancel() {
    // This just asks. The work notices at its next progress call, and waitFor() at its next look.
    // A later operation is not affected, as it gets a stop source of its own.
    copy_->stop.request_stop();
    return S_OK;
}

}  // namespace tovan::engine
