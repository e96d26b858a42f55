/*
 * Describes the library to the platform's COM server code: its name, its ids, and a table of the
 * classes it offers. classesOf builds the table for one engine, adding some classes only if that
 * engine has ids for them, and thisServer holds the result for the engine chosen as Build. When
 * the module is detached, the loader of the codecs is shut down.
 */
#include "platform/com/server.h"

#include "codec/loader.h"
#include "engine/builds.h"
#include "engine/objects/file_container_qv.h"
#include "engine/objects/served_engine.h"
#include "engine/objects/track_qv.h"
#include "engine/tasks/audio_task_qv.h"
#include "engine/tasks/create_image_task_qv.h"
#include "engine/tasks/data_disc_task_qv.h"
#include "engine/tasks/direct_disc_copy_task_qv.h"
#include "engine/tasks/disc_tool_task_qv.h"
#include "engine/tasks/extract_track_task_qv.h"
#include "engine/tasks/insert_media_task_qv.h"
#include "engine/tasks/morvid_disc_copy_task.h"
#include "engine/tasks/playlist_task_qv.h"
#include "engine/tasks/record_image_task_qv.h"
#include "engine/tasks/task_reports.h"
#include "engine/tasks/zel_data_task.h"

/// The library that clients load: the classes of the engine that is being compiled.
namespace tovan::engine {
namespace {

/// For the tasks that describe themselves to hosts of scripts.
template <class Class, const GUID& classId, class Default, class Events = Build::IDiscTaskQvEvents>
constexpr CreateObject createTask = createObject<WithClassInfo<Class, classId, Default, Events>>;

/// Objects of classes without a way to make them are handed out by others.
template <class Engine>
std::vector<ServerClass> classesOf() {
    // Each entry has a class id, a name and, where clients may make the object themselves, a
    // function that does so. The ids come from Engine but the implementing classes from Build, so
    // both must be the same engine, as they are in thisServer. The engine object alone is made by
    // createSingleton, so that all who ask share it. The names don't always follow the ids:
    // kDirectDiscCopyTaskQv goes with "DirectDiscCopy" and kFileInfoQv with "FileInfo".
    std::vector<ServerClass> classes{
        {Engine::kEngineQv, u"EngineQv", createSingleton<ServedEngine>},
        {Engine::kDriveQv, u"DriveQv"},
        {Engine::kDiscQv, u"DiscQv"},
        {Engine::kTrackQv, u"TrackQv", createObject<TrackQv>},
        {Engine::kTaskErrorQv, u"TaskErrorQv", createObject<TaskErrorQv>},
        {Engine::kTaskProgressQv, u"TaskProgressQv", createObject<TaskProgressQv>},
        {Engine::kAudioTaskQv, u"AudioTaskQv",
         createTask<AudioTaskQv, Engine::kAudioTaskQv, Build::AudioTaskQv,
                    Build::IAudioTaskQvEvents>},
        {Engine::kDiscTaskQv, u"DiscTaskQv"},
        {Engine::kRecordDiscTaskQv, u"RecordDiscTaskQv"},
        {Engine::kRecordImageTaskQv, u"RecordImageTaskQv",
         createTask<RecordImageTaskQv, Engine::kRecordImageTaskQv, Build::RecordImageTaskQv>},
        {Engine::kCreateImageTaskQv, u"CreateImageTaskQv", createObject<CreateImageTaskQv>},
        {Engine::kDirectDiscCopyTaskQv, u"DirectDiscCopy",
         createTask<DirectDiscCopyTaskQv, Engine::kDirectDiscCopyTaskQv,
                    Build::DirectDiscCopyTaskQv, Build::IDirectDiscCopyTaskQvEvents>},
        {Engine::kDiscToolTaskQv, u"DiscToolTaskQv", createObject<DiscToolTaskQv>},
        {Engine::kDataDiscTaskQv, u"DataDiscTaskQv", createObject<DataDiscTaskQv>},
        {Engine::kFileInfoQv, u"FileInfo", createObject<FileInfoQv>},
        {Engine::kFileContainerQv, u"FileContainerQv", createObject<FileContainerQv>},
        {Engine::kInsertMediaTaskQv, u"InsertMediaTaskQv", createObject<InsertMediaTaskQv>},
        {Engine::kExtractTrackTaskQv, u"ExtractTrackTaskQv", createObject<ExtractTrackTaskQv>},
        {Engine::kPlaylistTaskQv, u"PlaylistTaskQv", createObject<PlaylistTaskQv>},
        {Engine::kZelDataTask, u"ZelDataTask", createObject<ZelDataTask>},
    };
    // Asks whether the engine has this id at all. As Engine is a template parameter, the branch is
    // dropped for an engine without it instead of failing to compile; outside a template the
    // missing name would be an error.
    if constexpr (requires { Engine::kMorvidDiscCopyTask; }) {
        classes.push_back({Engine::kMorvidDiscCopyTask, u"MorvidDiscCopyTask",
                           createObject<MorvidDiscCopyTask<Engine>>});
    }
    // Without a function to make it, like DriveQv: the class is listed, but clients can't create
    // one.
    if constexpr (requires { Engine::kFileErrorQv; }) {
        classes.push_back({Engine::kFileErrorQv, u"FileErrorQv"});
    }
    return classes;
}

}  // namespace

}  // namespace tovan::engine

// The table is a vector, filled while the module's globals are initialised, so nothing that runs
// before that may read it.
const tovan::Server tovan::thisServer{.name = engine::Build::name,
                                      .appId = engine::Build::appId,
                                      .library = engine::Build::library,
                                      .classes = engine::classesOf<engine::Build>()};

MODULE_ENTRY void moduleDetached(tovan::HMODULE) {
    tovan::ComponentLoaderShutdown();
}
