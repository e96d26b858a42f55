/*
 * Tests both engines through their COM interfaces, on simulated drives. The typed tests run once
 * for each engine and cover shared objects, events about discs, and what a disc says of itself.
 * The tests of BothEngines load the two side by side or pick one, and cover locks between them,
 * names, excluded drives, unloading and class information. Watcher turns events into words in the
 * order in which they arrive, so that a test can compare a whole sequence.
 */
#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "platform/com/class_info.h"
#include "platform/window/message_window.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using testing::ElementsAre;

template <class Engine>
class Engines : public testing::Test {
  protected:
    TestEngine<Engine> engine;
};
TYPED_TEST_SUITE(Engines, BothEngines);

TYPED_TEST(Engines, AreOneObjectWithTheSameDrivesForEverybody) {
    ComPtr<typename TypeParam::IEngineQv> other;
    ASSERT_EQ(CoCreateInstance(TypeParam::kEngineQv, &other), S_OK);
    // A second creation yields the object that the fixture already has, not another engine.
    EXPECT_TRUE(isSameObject(other, this->engine.engine));
    LONG index = 0;
    this->engine.drive->get_Index(&index);
    ComPtr<typename TypeParam::IDriveQv> drive;
    EXPECT_EQ(other->get_Drive(index, &drive), S_OK);
    EXPECT_EQ(drive, this->engine.drive);
    // The scan builds the list of drives anew, yet the drive must keep its object, or clients
    // would hold one that is no longer listed.
    other->ScanForDrives();
    EXPECT_EQ(this->engine.find(this->engine.unit), drive);
    EXPECT_EQ(other->get_Drive(u"X:\\", &drive), E_INVALIDARG);
    EXPECT_EQ(other->get_Drive(99, &drive), E_INVALIDARG);
}

/// Notes discs that come and go in one drive.
template <class Engine>
class Watcher {
  public:
    Watcher(IUnknown* engine, typename Engine::IDriveQv* drive) : drive_(drive) {
        CheckError(events_.advise(engine));
    }
    // Counts everything heard so far, not what is new since the last call. Messages have to run
    // meanwhile, or no event would arrive.
    void waitFor(std::size_t count) {
        MessageLoop::runUntil([&] { return heard.size() >= count; });
    }
    std::vector<std::string> heard;

  private:
    using Events = typename Engine::IEngineQvEvents;

    void come(typename Engine::IDriveQv* drive) {
        if (drive == drive_) heard.push_back("disc");
    }
    void go(typename Engine::IDriveQv* drive) {
        if (drive == drive_) heard.push_back("no disc");
    }

    // Unlike discs, drives are noted whichever they are.
    void plugIn(VARIANT_BOOL added, LONG) {
        heard.push_back(added ? "another drive" : "one drive less");
    }

    typename Engine::IDriveQv* const drive_;
    // Declared last, so it is made after the members that its handlers use and destroyed before
    // them.
    EventSink<Events> events_{this, onEvent(Events::OnNewMedia, &Watcher::come),
                              onEvent(Events::OnNoMedia, &Watcher::go),
                              onEvent(Events::OnDeviceChange, &Watcher::plugIn)};
};

TYPED_TEST(Engines, TellOfDiscsThatComeAndGo) {
    this->engine.insert({Medium::cdR});
    Watcher<TypeParam> watcher(this->engine.engine.get(), this->engine.drive.get());
    // The disc has been in the drive since before the monitor was on, and is still told of as the
    // first entry.
    this->engine.engine->put_EnableMediaMonitor(true);
    watcher.waitFor(1);
    this->engine.drive->Eject(true);
    watcher.waitFor(2);
    this->engine.insert({Medium::dvdPlusR});
    watcher.waitFor(3);
    // Changed so quickly that the drive never was without a disc.
    this->engine.insert({Medium::bdR});
    watcher.waitFor(4);
    recorder::Unit another{};
    // Only this step changes the number of drives, so the last entry has to be the one about
    // another drive.
    qv(library::addSimulatedUnit,
       recorder::SimulatedUnit{.folder = this->engine.folder.path(u"more discs")}, another);
    watcher.waitFor(5);
    EXPECT_THAT(watcher.heard, ElementsAre("disc", "no disc", "disc", "disc", "another drive"));
}

TYPED_TEST(Engines, TellOfADiscAlsoWhileTheDiskOfTheOneBeforeIsSilent) {
    const TemporaryFolder& folder = this->engine.folder;
    // 300 CD frames of 2352 bytes are four seconds of silence, enough for one audio track.
    folder.write("nas/cd.bin", std::string(300 * 2352, '\0'));
    folder.write("nas/cd.cue", "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    this->engine.insert({.image = folder.path(u"nas\\cd.cue")});
    Watcher<TypeParam> watcher(this->engine.engine.get(), this->engine.drive.get());
    this->engine.engine->put_EnableMediaMonitor(true);
    watcher.waitFor(1);

    // From here on, the disk of the image in the drive no longer answers.
    this->engine.setFaults({.sleepingFolder = folder.path(u"nas")});
    bool isLookedAt = false;
    MessageWindow clock;
    // Lets three seconds pass with messages running, so that the monitor can get to the silent
    // disk before the disc is changed. The flag says only that the time is over.
    clock.later(3000, [&] { isLookedAt = true; });
    MessageLoop::runUntil([&] { return isLookedAt; });
    this->engine.insert({Medium::cdR});
    watcher.waitFor(2);
    this->engine.setFaults({});
    // The new disc is told of without a "no disc" before it, though the old one was not answering.
    EXPECT_THAT(watcher.heard, ElementsAre("disc", "disc"));
}

TYPED_TEST(Engines, DescribeADiscToThoseWhoWantToRecordIt) {
    this->engine.insert({.medium = Medium::dvdPlusR, .layers = 2});
    ComPtr<typename TypeParam::IDiscQv> disc;
    ASSERT_EQ(this->engine.drive->get_Disc(DIT_ReadNow, &disc), S_OK);
    MediaPhysicalType type{};
    disc->get_PhysicalType(&type);
    EXPECT_EQ(type, MPT_DVDPR9);
    VARIANT_BOOL is = false;
    // Both flags are asked for at once: a DVD with two layers that is also blank.
    disc->IsMedia(NMT_DVD9 | NMT_BLANK, &is);
    EXPECT_TRUE(is);
    LONG free = 0;
    disc->get_FreeKB(&free);
    // One layer holds less than 5,000,000 KB, so this passes only if both are counted.
    EXPECT_GT(free, 8'000'000);
    this->engine.drive->Eject(true);
    // An empty drive still yields a disc object, which then says that there is no medium. Starting
    // from another value shows that the call has written its answer.
    this->engine.drive->get_Disc(DIT_Normal, &disc);
    MediaLogicalType content = MLT_Other;
    disc->get_LogicalType(&content);
    EXPECT_EQ(content, MLT_NoMedia);
}

TEST(BothEngines, LiveSideBySideAndKeepOffEachOthersDrives) {
    TestEngine<Ostrel> one;
    TestEngine<Quillet> other;
    // Each engine answers to its own interfaces alone, though the two are built from the same
    // templates.
    EXPECT_FALSE(one.engine.query<Quillet::IEngineQv>());
    EXPECT_FALSE(one.drive.query<Quillet::IDriveQv>());
    EXPECT_TRUE(one.drive.query<Ostrel::IDriveQv4>());
    EXPECT_TRUE(other.drive.query<Quillet::IDriveQv3>());
    EXPECT_TRUE(other.drive.query<Quillet::IDriveQv6>());
    ComPtr<IUnknown> nothing;
    EXPECT_EQ(CoCreateInstance(Quillet::kFileErrorQv, &nothing), REGDB_E_CLASSNOTREG);

    one.engine->put_AppName(u"Mavelin Studio");
    ASSERT_EQ(one.drive->put_Lock(true), S_OK);
    // The same drive, as the other engine sees it.
    const auto same = other.find(one.unit);
    BSTR holder;
    VARIANT_BOOL available = true;
    same->IsAvailable(&holder, &available);
    EXPECT_FALSE(available);
    // The name that the first engine's client gave reaches the second engine as that of the
    // holder.
    EXPECT_EQ(holder, u"Mavelin Studio");
    // A refused lock has a result of its own, while the other operations on a drive in use report
    // that it is busy.
    EXPECT_EQ(same->put_Lock(true), makeResult(0xE0002026));
    UnusableFile unusable;
    EXPECT_EQ(same.query<ISimulatedDriveQv>()->InsertImage(u"another disc.iso", &unusable),
              task_error::busy);
    EXPECT_EQ(same->Eject(true), task_error::busy);
    EXPECT_EQ(same->put_LockTray(false), task_error::busy);
    one.drive->put_Lock(false);
    // Once the first engine lets go, the second can take the lock without a new scan.
    EXPECT_EQ(same->put_Lock(true), S_OK);
}

TEST(BothEngines, TellDrivesOfOneNameApartWithoutLetters) {
    TestEngine<Ostrel> one;
    TestEngine<Quillet> other;
    BSTR first, second;
    other.find(one.unit)->get_Description(&first);
    other.drive->get_Description(&second);
    EXPECT_NE(first.str(), second.str());
    // A colon would mean that a drive letter had been used to tell them apart.
    EXPECT_EQ((first.str() + second.str()).find(u':'), std::u16string::npos);
}

TEST(BothEngines, LeaveOutExcludedDrivesFromTheStart) {
    TestEngine<Ostrel> one;
    BSTR path;
    one.drive->get_Path(&path);
    ComPtr<Quillet::IEngineQv3> other;
    ASSERT_EQ(CoCreateInstance(Quillet::kEngineQv, &other), S_OK);
    // The first character of the path is the drive letter. Start reads the exclusions, so they
    // have to be in place before it.
    other->put_DriveExclude(path.str().substr(0, 1));
    ASSERT_EQ(other->Start(), S_OK);
    ComPtr<Quillet::IDriveQv> drive;
    EXPECT_EQ(other->get_Drive(path.str(), &drive), E_INVALIDARG);
}

TEST(BothEngines, AreUnloadedOnceNobodyUsesThem) {
    {
        TestEngine<Ostrel> one;
        TestEngine<Quillet> other;
        // Shows that the library was loaded at all, without which the checks after the block would
        // prove nothing.
        EXPECT_TRUE(GetModuleHandle(u"Quillet.dll"));
    }
    // All objects went with the block. COM unloads a library only when it is asked to and none of
    // its objects is left.
    CoFreeUnusedLibraries();
    EXPECT_FALSE(GetModuleHandle(u"Ostrel.dll"));
    EXPECT_FALSE(GetModuleHandle(u"Quillet.dll"));
}

TEST(BothEngines, DescribeTheirClassesAndClaimNoSafetyForScripts) {
    TestEngine<Quillet> engine;
    // Each class with the events that it offers by default. The task that records an image has
    // those of disc tasks in general.
    const std::pair<GUID, GUID> classes[] = {
        {Quillet::kEngineQv, idOf<Quillet::IEngineQvEvents>},
        {Quillet::kAudioTaskQv, idOf<Quillet::IAudioTaskQvEvents>},
        {Quillet::kDirectDiscCopyTaskQv, idOf<Quillet::IDirectDiscCopyTaskQvEvents>},
        {Quillet::kRecordImageTaskQv, idOf<Quillet::IDiscTaskQvEvents>}};
    for (const auto& [classId, events] : classes) {
        ComPtr<IProvideClassInfo2> object;
        ASSERT_EQ(CoCreateInstance(classId, &object), S_OK);
        const TypeInfo* info = nullptr;
        ASSERT_EQ(object.query<IProvideClassInfo>()->GetClassInfo(&info), S_OK);
        EXPECT_EQ(info->id, classId);
        EXPECT_FALSE(info->members.empty());
        GUID source;
        EXPECT_EQ(object->GetGUID(GUIDKIND_DEFAULT_SOURCE_DISP_IID, &source), S_OK);
        EXPECT_EQ(source, events);
        ComPtr<IConnectionPoint> point;
        EXPECT_EQ(object.query<IConnectionPointContainer>()->FindConnectionPoint(source, &point),
                  S_OK);

        const auto safety = object.query<IObjectSafety>();
        constexpr DWORD kUntrusted = INTERFACESAFE_FOR_UNTRUSTED_CALLER;
        EXPECT_EQ(safety->SetInterfaceSafetyOptions(idOf<IDispatch>, kUntrusted, kUntrusted),
                  E_FAIL);
        // Both start out set, so the zero below shows that the call has cleared them.
        DWORD supported = kUntrusted, enabled = kUntrusted;
        EXPECT_EQ(safety->GetInterfaceSafetyOptions(idOf<IDispatch>, &supported, &enabled), S_OK);
        EXPECT_EQ(supported | enabled, 0u);
        // The id of a class is not that of an interface, so there is nothing to report on.
        EXPECT_EQ(safety->GetInterfaceSafetyOptions(classId, &supported, &enabled), E_NOINTERFACE);
    }
}

}  // namespace
}  // namespace tovan::engine
