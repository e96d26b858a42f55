#pragma once

#include <gmock/gmock.h>

#include <vector>

#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/quillet_lib.h"
#include "outside/recorder/qv_library.h"
#include "platform/com/activation.h"
#include "platform/com/event_sink.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {

/// Both engines, for tests that hold for each: `TYPED_TEST_SUITE(DiscTools, BothEngines)`.
using BothEngines = testing::Types<Ostrel, Quillet>;

/// Stopped, time passes only while somebody waits, and at once. Real drives need it to run.
enum class TestTime { stopped, running };

/// An engine as its clients get it, with a simulated recorder.
template <class Engine>
class TestEngine {
  public:
    using Drive = typename Engine::IDriveQv;

    explicit TestEngine(TestTime time = TestTime::stopped) {
        if (time == TestTime::stopped) desktop_.stopClock();
        for (const char16_t* server : {u"Ostrel.dll", u"Quillet.dll"}) {
            const HMODULE module = LoadLibrary(server);
            CheckError(entry<HRESULT()>(module, "DllRegisterServer")());
            FreeLibrary(module);
        }
        CheckError(CoCreateInstance(Engine::kEngineQv, &engine));
        CheckError(engine->Start());
        recorder::SimulatedUnit simulated;
        simulated.folder = folder.path(u"discs");
        drive = add(simulated, unit);
    }
    ~TestEngine() {
        drive = nullptr;
        shutDown(*engine);
    }

    /// One more drive.
    ComPtr<Drive> add(const recorder::SimulatedUnit& simulated, recorder::Unit& made) {
        if (qv(library::addSimulatedUnit, simulated, made) != recorder::Result::done) throw E_FAIL;
        CheckError(engine->ScanForDrives());
        return find(made);
    }
    ComPtr<Drive> find(recorder::Unit which) const {
        ComPtr<Drive> found;
        const std::u16string path = std::u16string(1, qv(library::letter, which)) + u":\\";
        CheckError(engine->get_Drive(path, &found));
        return found;
    }
    void insert(const recorder::SimulatedDisc& disc) {
        if (qv(library::insertDisc, unit, disc) != recorder::Result::done) throw E_FAIL;
    }
    void setFaults(const recorder::SimulatedFaults& faults) {
        qv(library::setFaults, unit, faults);
    }

    /// The user agrees to lose the disc that is in.
    HRESULT letErase(bool fully = false) {
        ComPtr<typename Engine::IDiscQv> disc;
        drive->get_Disc(DIT_Normal, &disc);
        return drive.template query<IDiscRequestQv>()->LetErase(disc.get(), fully);
    }

    ComPtr<typename Engine::IEngineQv> engine;
    recorder::Unit unit{};
    ComPtr<Drive> drive;
    /// With the discs as images in "discs".
    const TemporaryFolder folder;

  private:
    template <class Root>
    static void shutDown(Root& root) {
        ComPtr<Root> alive(&root);
        alive.template query<typename Engine::EngineQv>()->Shutdown();
    }

    MemoryDesktop desktop_;
};

/// Writes down the events of a task, and does something about them when told to.
template <class Engine>
class TaskClient {
  public:
    using Drive = typename Engine::IDriveQv;
    using Events = typename Engine::IDiscTaskQvEvents;
    using Events2 = typename Engine::IDiscTaskQvEvents2;

    explicit TaskClient(IUnknown* task) {
        CheckError(events_.advise(task));
        CheckError(events2_.advise(task));
    }
    /// A dialog may still be open in an answer.
    ~TaskClient() { MessageLoop::endWaits(); }

    /// Runs messages until the task has told its end so many times.
    void waitForEnd(int times = 1) {
        const auto ended = [&] { return std::ranges::count(heard, "end") >= times; };
        MessageLoop::runUntil(ended);
    }

    std::vector<std::string> heard;
    HRESULT error = S_OK;
    LONG totalKB = 0;
    JobPhase phase = JobPhase::none;
    /// Answers for OnInsertMedia and OnCheckMedia: whether to cancel.
    std::function<bool()> onInsertMedia = [] { return true; };
    std::function<bool()> onCheckMedia = [] { return false; };
    std::function<void(const std::string& event)> onEvent = [](const std::string&) {};

  private:
    void hear(const std::string& event) {
        // Only that there was some progress matters.
        if (event != "progress" || heard.empty() || heard.back() != event) heard.push_back(event);
        onEvent(event);
    }
    void insertMedia(Drive*, NeedMediaType, VARIANT_BOOL* cancel) {
        hear("insert media");
        *cancel = onInsertMedia();
    }
    void checkMedia(Drive*, VARIANT_BOOL* cancel) { *cancel = onCheckMedia(); }
    void start() { hear("start"); }
    void progress(typename Engine::ITaskProgressQv* now) {
        const auto details = ComPtr(now).template query<typename Engine::TaskProgressQv>();
        details->get_TotalKB(&totalKB);
        phase = JobPhase{valueOf(details, &Engine::TaskProgressQv::get_Phase)};
        hear("progress");
    }
    void preEnd() { hear("before end"); }
    void complete() { hear("complete"); }
    void fail(typename Engine::ITaskErrorQv* why) {
        why->get_Error(&error);
        hear("error");
    }
    void cancelled() { hear("cancelled"); }
    void end() { hear("end"); }

    EventSink<Events> events_{this,
                              tovan::onEvent(Events::OnInsertMedia, &TaskClient::insertMedia),
                              tovan::onEvent(Events::OnCheckMedia, &TaskClient::checkMedia),
                              tovan::onEvent(Events::OnStart, &TaskClient::start),
                              tovan::onEvent(Events::OnProgress, &TaskClient::progress),
                              tovan::onEvent(Events::OnComplete, &TaskClient::complete),
                              tovan::onEvent(Events::OnError, &TaskClient::fail),
                              tovan::onEvent(Events::OnCancelled, &TaskClient::cancelled),
                              tovan::onEvent(Events::OnEnd, &TaskClient::end)};
    EventSink<Events2> events2_{this, tovan::onEvent(Events2::OnPreEnd, &TaskClient::preEnd)};
};

}  // namespace tovan::engine
