/*
 * Gives clients the drives of the recording library, and keeps the settings that tasks read. Start
 * brings up the window and the library, takeDrives pairs each library drive with a client object,
 * and Shutdown takes all of it down again. The list drives_ holds what the library reports now,
 * while known_ also keeps the objects of drives that are gone, so that a returning drive gets its
 * old object back. Tasks announce themselves by BeginDriveTask and EndDriveTask, and a scan is
 * refused while one is counted or a client has set the engine busy.
 */
#include "engine/objects/engine_qv.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/disclib/log.h"
#include "engine/disclib/results.h"
#include "engine/objects/drive_qv.h"
#include "engine/objects/served_engine.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/com/class_factory.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

using Events = Build::IEngineQvEvents;

/// What is sold as a disc of a kind. As in a recorder, a CD has that many more blocks.
LONG defaultSize(DefaultMediaSizeType type, std::uint32_t overburn) {
    // Overburn counts for CDs alone. A block holds 2 KB and 75 blocks last a second, so an
    // overburn of 750 adds 1500 KB or 10 seconds.
    const std::uint32_t cdBlocks = recorder::traits(recorder::Medium::cdR).blocks + overburn;
    const auto kilobytes = [](recorder::Medium medium, int layers = 1) {
        const recorder::MediumTraits& usual = recorder::traits(medium);
        return static_cast<LONG>(2 * (layers > 1 ? usual.blocksOfTwoLayers : usual.blocks));
    };
    switch (type) {
        case DMST_CD_KB:
            return static_cast<LONG>(2 * cdBlocks);
        case DMST_CD_Time:
            return static_cast<LONG>(cdBlocks / recorder::kCdFramesPerSecond);
        case DMST_DVD_KB:
            return kilobytes(recorder::Medium::dvdPlusR);
        case DMST_DVD9_KB:
            return kilobytes(recorder::Medium::dvdPlusR, 2);
        case DMST_BD_KB:
            return kilobytes(recorder::Medium::bdR);
        case DMST_HD_KB:
            return kilobytes(recorder::Medium::hdDvdR);
    }
    // An unknown type ends up here, and GetDefaultMediaSize turns the 0 into E_INVALIDARG.
    return 0;
}

}  // namespace

EngineQv::EngineQv() : window_(std::make_unique<MessageWindow>()) {}

// For clients that have not shut the engine down themselves. Drives may outlive it and hold a
// plain pointer to it, which they must drop before it dangles.
EngineQv::~EngineQv() {
    Shutdown();
}

ComPtr<EngineQv> EngineQv::ofProcess() {
    ComPtr<Build::IEngineQv> engine;
    CheckError(receive(&engine, createSingleton<ServedEngine>));
    // The cast is safe: only EngineQv implements this interface.
    return static_cast<EngineQv*>(engine.get());
}

// Does nothing when the library already runs. The window is made anew after a Shutdown, which
// destroys it. The excluded drives are read here, so they have to be set before. One library
// result is told apart as a refusal, and each other failure becomes startFailed.
HRESULT EngineQv::Start() {
    if (library_.isStarted()) return S_OK;
    openLog();
    if (!window_) window_ = std::make_unique<MessageWindow>();
    const HRESULT result = library_.Start(excludedDrives_);
    if (FAILED(result)) {
        const bool refused = result == makeResult(0xE0040000);
        return refused ? task_error::startRefused : task_error::startFailed;
    }
    takeDrives();
    return S_OK;
}

HRESULT EngineQv::Shutdown() {
    monitor_.enable(false);
    // Tasks that still run go with the window, and let go of their drives.
    window_.reset();
    drives_.clear();
    // The list is emptied before the first drive is told, and the temporary keeps the objects
    // alive until the loop is through.
    for (const auto& drive : std::exchange(known_, {})) drive->leaveEngine();
    monitor_.restart();
    // Drives and window are gone by now, even when the library reports a failure.
    return library_.Stop();
}

HRESULT EngineQv::ScanForDrives() {
    if (tasks_ > 0 || setBusy_) return task_error::busy;
    // A failed scan leaves the drives as they were. The event comes only after the new list is in
    // place, so its handlers can already ask for the new drives.
    const HRESULT result = library_.ScanForDrives(excludedDrives_);
    if (FAILED(result)) return result;
    takeDrives();
    fire(Events::OnRescannedForDrives);
    return S_OK;
}

/// Gives each drive of the library its object, which it keeps.
void EngineQv::takeDrives() {
    drives_.clear();
    for (const auto& unit : library_.drives()) {
        // A drive is recognized by the library's shared unit, not by its path. If A and B were
        // there and B is unplugged, drives_ has A alone but known_ still has both, and B gets the
        // same object when it returns.
        const auto known = std::ranges::find(
            known_, unit, [](const ComPtr<DriveQv>& drive) { return drive->sharedUnit(); });
        drives_.push_back(
            known == known_.end() ? known_.emplace_back(makeObject<DriveQv>(*this, unit)) : *known);
    }
    monitor_.restart();
}

HRESULT EngineQv::get_DriveCount(LONG* count) {
    *count = static_cast<LONG>(drives_.size());
    return S_OK;
}

HRESULT EngineQv::get_RecorderCount(LONG* count) {
    *count = static_cast<LONG>(std::ranges::count_if(
        drives_, [](const auto& drive) { return drive->unit().isRecorder(); }));
    return S_OK;
}

HRESULT EngineQv::get_Drive(const VARIANT& index, ComPtr<Build::IDriveQv>* drive) {
    *drive = nullptr;
    // The index may be a number from 0 to the count less one, or a path in upper or lower case.
    // Any other type leaves the drive null and so gives E_INVALIDARG.
    const VARIANT wanted = index.dereferenced();
    if (const LONG* number = wanted.get<LONG>()) {
        if (*number < 0 || *number >= static_cast<LONG>(drives_.size())) return E_INVALIDARG;
        *drive = drives_[static_cast<std::size_t>(*number)];
    } else if (const BSTR* path = wanted.get<BSTR>()) {
        for (const auto& each : drives_) {
            if (equalIgnoringCase(each->unit().path(), *path)) *drive = each;
        }
    }
    return *drive ? S_OK : E_INVALIDARG;
}

HRESULT EngineQv::get_AppName(BSTR* name) {
    *name = appName_;
    return S_OK;
}
HRESULT EngineQv::put_AppName(std::u16string_view name) {
    appName_ = name;
    return S_OK;
}
HRESULT EngineQv::get_DriveExclude(BSTR* letters) {
    *letters = excludedDrives_;
    return S_OK;
}
HRESULT EngineQv::put_DriveExclude(std::u16string_view letters) {
    // Takes effect with the next Start or ScanForDrives, not for the drives already listed.
    excludedDrives_ = toUpper(letters);
    return S_OK;
}

HRESULT EngineQv::EnableWMP(VARIANT_BOOL, VARIANT_BOOL* hasRights, BSTR* version,
                            VARIANT_BOOL* enabled) {
    *hasRights = false;
    *version = nullptr;
    *enabled = false;
    return S_OK;
}
HRESULT EngineQv::get_WMPVersion(BSTR* version) {
    *version = nullptr;
    return S_OK;
}

HRESULT EngineQv::get_EnableMediaMonitor(VARIANT_BOOL* enabled) {
    *enabled = monitor_.isEnabled();
    return S_OK;
}
HRESULT EngineQv::put_EnableMediaMonitor(VARIANT_BOOL enabled) {
    monitor_.enable(enabled);
    return S_OK;
}

HRESULT EngineQv::get_TaskBusy(VARIANT_BOOL* busy) {
    *busy = setBusy_ || tasks_ > 0;
    return S_OK;
}
HRESULT EngineQv::put_TaskBusy(VARIANT_BOOL busy) {
    // Kept apart from the count of tasks: a client that sets this to false does not make the
    // engine free while a task runs.
    setBusy_ = busy;
    return S_OK;
}

HRESULT EngineQv::get_EnableCancelAutoPlay(VARIANT_BOOL* enabled) {
    *enabled = cancelsAutoPlay_;
    return S_OK;
}
HRESULT EngineQv::put_EnableCancelAutoPlay(VARIANT_BOOL enabled) {
    cancelsAutoPlay_ = enabled;
    return S_OK;
}

HRESULT EngineQv::put_DriveDescription(DriveDescriptionType style) {
    descriptionStyle_ = style;
    return S_OK;
}

HRESULT EngineQv::GetDefaultMediaSize(DefaultMediaSizeType type, LONG* total) {
    *total = defaultSize(type, overburn_);
    return *total ? S_OK : E_INVALIDARG;
}

HRESULT EngineQv::get_FakeTaskOperation(VARIANT_BOOL* fake) {
    *fake = onlyPretends_;
    return S_OK;
}
HRESULT EngineQv::put_FakeTaskOperation(VARIANT_BOOL fake) {
    onlyPretends_ = fake;
    return S_OK;
}

HRESULT EngineQv::put_WorkingDirectory(std::u16string_view folder) {
    openLog(folder);
    // The staging folder is replaced only once its directory could be made. The log has moved by
    // then.
    return resultOf([&] {
        const std::u16string staging = joinPath(folder, u"Staging");
        CreateDirectory(staging);
        stagingFolder_.emplace(toHostPath(staging));
    });
}

std::u16string EngineQv::stagingFolder() const {
    return stagingFolder_ ? stagingFolder_->path() : GetTempPath();
}

HRESULT EngineQv::put_OverburnCD(LONG blocks) {
    // As an unsigned number, -1 would become 4294967295 blocks.
    if (blocks < 0) return E_INVALIDARG;
    overburn_ = static_cast<std::uint32_t>(blocks);
    return S_OK;
}

HRESULT EngineQv::get_AudioCodecsInstalled(VARIANT_BOOL* installed) {
    *installed = static_cast<bool>(AudioCodecs());
    return S_OK;
}

HRESULT EngineQv::get_DriverType(QvDriverType* type) {
    *type = static_cast<QvDriverType>(qv(library::driverType, 6, 4));
    return S_OK;
}

HRESULT EngineQv::get_LookupAvailable(VARIANT_BOOL* available) {
    *available = false;
    return S_OK;
}

void EngineQv::BeginDriveTask() {
    // The first task puts the inhibitor in place and the last one removes it. With two tasks, the
    // end of one takes the count from 2 to 1 and the machine stays awake. Each call needs exactly
    // one EndDriveTask.
    if (tasks_++ == 0) awake_.emplace();
}

void EngineQv::EndDriveTask() {
    if (--tasks_ == 0) awake_.reset();
}

}  // namespace tovan::engine
