/*
 * Tests the media library from the launcher's start to its shutdown against in-process doubles of
 * the server's COM classes. The doubles answer from one shared catalogue and note in it what they
 * are told, so the tests can check both the results and the order of calls. Two mutexes matter:
 * one guards the catalogue's changing parts, while the other lets a test hold up a listing at
 * will. Since the bridge works on its own thread, the tests wait for conditions rather than expect
 * results at once.
 */
#include <gmock/gmock.h>

#include "launcher/core/config/mru_config.h"
#include "launcher/finder/audio_mm_list_ctrl.h"
#include "launcher/panes/quick_find/task_quick_find.h"
#include "launcher/testing/counted_music.h"
#include "launcher/testing/running_launcher.h"
#include "platform/base/text.h"
#include "platform/com/event_source.h"
#include "platform/testing/wait_until.h"

namespace tovan::launcher {
namespace {

using namespace ternic;
using namespace testing;
using Paths = MediaManagerListener::Paths;

constexpr LONG kProjectKind = 40;

/// What the server's double knows, and what it has been told.
struct Catalogue {
    // An entry's position in the media list is its id.
    struct Entry {
        LONG kind;
        std::u16string path;
    };

    void announce(LONG id) {
        // The sinks are called from a copy, outside the lock, so that one of them may unadvise or
        // cause a note meanwhile without blocking on it.
        std::unique_lock lock(changing);
        const auto listeners = sinks;
        lock.unlock();
        for (const auto& [cookie, sink] : listeners) sink->OnMediaNotify(id);
    }
    void note(const std::u16string& call) {
        const std::scoped_lock lock(changing);
        calls.push_back(toUtf8(call));
    }

    /// By their ids. Only the first `listed` are known from the start.
    std::vector<Entry> media;
    std::size_t listed = 0;
    bool opens = true;
    /// Listing waits for it.
    std::mutex slow;
    // Guards the sinks, the last cookie and the calls, which are reached from the bridge's thread
    // as well as the test's.
    std::mutex changing;
    std::map<DWORD, ComPtr<IRyxTernicEvents>> sinks;
    DWORD lastCookie = 0;
    std::vector<std::string> calls;
};
// The doubles are created by class id, with no arguments, so they find the running test's
// catalogue here.
Catalogue* catalogue = nullptr;

class Ids final : public ComObject<IIds> {
  public:
    explicit Ids(std::vector<LONG> ids) : ids_(std::move(ids)) {}
    // The end is told by kNoId alone; the result stays S_OK.
    HRESULT next(LONG* id) override {
        *id = next_ < ids_.size() ? ids_[next_++] : kNoId;
        return S_OK;
    }

  private:
    const std::vector<LONG> ids_;
    std::size_t next_ = 0;
};

/// Below the root of the projects there are two categories with the same files.
class Entry final : public ComObject<IItem, IMedia> {
  public:
    explicit Entry(LONG id) : id_(id) {}

    // An id outside the catalogue makes at() throw, so callers check it first, as Query::getMedia
    // does.
    HRESULT getKind(LONG* kind) override { return *kind = catalogue->media.at(id_).kind, S_OK; }
    HRESULT getPath(BSTR* path) override {
        return *path = u"local file::" + catalogue->media.at(id_).path, S_OK;
    }
    // The two categories differ in name alone, which gives the query's filter something to tell
    // apart.
    HRESULT getName(BSTR* name) override { return *name = id_ == 1 ? u"Projects" : u"Films", S_OK; }
    HRESULT getItems(ComPtr<IUnknown>* ids) override {
        return *ids = makeObject<Ids>(std::vector<LONG>{1, 2}), S_OK;
    }
    HRESULT getMedia(ComPtr<IUnknown>* ids) override {
        std::vector<LONG> projects;
        for (LONG id = 0; id < std::ssize(catalogue->media); ++id) {
            if (catalogue->media[id].kind == kProjectKind) projects.push_back(id);
        }
        return *ids = makeObject<Ids>(projects), S_OK;
    }
    HRESULT list(std::u16string_view wanted, LONG, LONG, Columns* columns) override {
        // A test that holds this mutex stalls the bridge's thread right here.
        const std::scoped_lock wait(catalogue->slow);
        // Refuses anything but the exact columns that audioPaths() asks for, so a changed request
        // fails instead of getting the wrong data.
        if (id_ != kAllMedia || wanted != u"2,9,22") return E_INVALIDARG;
        std::vector<LONG> kinds;
        std::vector<BSTR> paths;
        // Entries past the listed count stay out of the listing but can still be looked up by id,
        // like files added after the start.
        for (const auto& entry : std::span(catalogue->media).first(catalogue->listed)) {
            kinds.push_back(entry.kind);
            paths.push_back(u"local file::" + entry.path);
        }
        *columns = {true, SAFEARRAY(kinds), SAFEARRAY(kinds), SAFEARRAY(paths)};
        return S_OK;
    }

  private:
    const LONG id_;
};

class Query final : public ComObject<IQuery, IConnectionPointContainer, IConnectionPoint> {
    // Id 0 is the projects' root when taken as an item and the first entry when taken as media;
    // Entry plays both parts.
    HRESULT getRoot(LONG, LONG* id) override { return *id = 0, S_OK; }
    HRESULT getMedia(LONG id, ComPtr<IUnknown>* media) override {
        // Ids past the catalogue's end fail, as 99 does in the test of piled-up announcements.
        return id < std::ssize(catalogue->media) ? getItem(id, media) : E_INVALIDARG;
    }
    HRESULT getItem(LONG id, ComPtr<IUnknown>* item) override {
        return *item = ComPtr<IItem>(makeObject<Entry>(id)), S_OK;
    }
    HRESULT FindConnectionPoint(const GUID&, ComPtr<IConnectionPoint>* point) override {
        // The query is its own connection point, whatever events are asked for.
        return *point = this, S_OK;
    }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override {
        const std::scoped_lock lock(catalogue->changing);
        // Cookies count up from 1, so a listener's initial cookie of 0 never matches a sink.
        catalogue->sinks[*cookie = ++catalogue->lastCookie] =
            ComPtr(sink).query<IRyxTernicEvents>();
        return S_OK;
    }
    HRESULT Unadvise(DWORD cookie) override {
        const std::scoped_lock lock(catalogue->changing);
        return catalogue->sinks.erase(cookie) ? S_OK : CONNECT_E_NOCONNECTION;
    }
};

// One class stands in for all four of the server's classes, each registered under its own id.
class Server final : public ComObject<IServer, ILanguage, IFactory, IOptions> {
    static HRESULT note(const std::u16string& call) { return catalogue->note(call), S_OK; }

    HRESULT setLanguage(std::u16string_view lcid) override { return note(std::u16string(lcid)); }
    HRESULT shutDown() override { return note(u"shut down"); }
    HRESULT getText(BSTR* text) override { return *text = u"A", S_OK; }
    HRESULT open(std::u16string_view connection, ComPtr<IUnknown>* query) override {
        // A refused opening leaves no note, so the calls show just the connections that were
        // opened.
        if (!catalogue->opens) return E_FAIL;
        *query = ComPtr<IQuery>(makeObject<Query>());
        return note(u"open " + std::u16string(connection));
    }
    HRESULT close(std::u16string_view connection) override {
        return note(u"close " + std::u16string(connection));
    }
    HRESULT showDialog(LPARAM) override { return note(u"options"); }
};

class Locator final : public ComObject<ILocator> {
    HRESULT getText(BSTR* text) override { return *text = u"B", S_OK; }
};

class MediaLibraryTest : public Test, protected SndFindListener {
  protected:
    MediaLibraryTest() {
        // Has to be set before any double is used, as they dereference it unchecked.
        catalogue = &server;
        for (const GUID& each : {kLanguageClass, kServerClass, kFactoryClass, kOptionsClass}) {
            registerBuiltInClass(each, createObject<Server>);
        }
        registerBuiltInClass(kLocatorClass, createObject<Locator>);
    }

    void know(LONG kind, const std::string& name) {
        server.media.push_back({kind, countedWave(files, name, 1, 3 * kSecond)});
    }
    void start(int mediaLibImpl = Config::kOutsideMediaLibrary) {
        launcher.emplace(RunningLauncher::Options{
            .beforeStart = [=] { writeSetting(setting::kMediaLibImpl, mediaLibImpl); }});
    }
    bool comesTo(const std::function<bool()>& holds) {
        // Each try first passes zero time on the desktop, so waiting adds nothing to the times the
        // tests pass themselves.
        return waitUntil([&] {
            launcher->desktop.passTime(0);
            return holds();
        });
    }
    void OnCacheLoaded() override { ++loads; }

    const TemporaryFolder files;
    Catalogue server;
    // Declared after the files and the catalogue so that it is destroyed before them, while its
    // bridge can still reach the doubles.
    std::optional<RunningLauncher> launcher;
    int loads = 0;
};

TEST_F(MediaLibraryTest, IsOpenedForTheFinderAndTheRecentProjectsAndClosedAgain) {
    know(kProjectKind, "Summer.qvp");
    start();
    MRUConfig& recent = launcher->suite().recentProjects();
    recent.EnsureConnected();
    EXPECT_THAT(recent.GetList(), ElementsAre(server.media[0].path));
    launcher->shutDown();
    // The bridge and the recent projects each open and close a query of their own. Only the recent
    // projects' side tells the server to shut down; the bridge merely lets go of it.
    EXPECT_THAT(server.calls,
                ElementsAre("1033", "open AB", "open AB", "close AB", "close AB", "shut down"));
    EXPECT_THAT(server.sinks, IsEmpty());
    EXPECT_FALSE(theMediaManager);
}

TEST_F(MediaLibraryTest, TheLauncherDoesWithoutOneThatFailsOrIsNotWanted) {
    // The refused opening makes the query's constructor throw on the bridge's thread, so Start()
    // fails and nothing is published.
    server.opens = false;
    start();
    EXPECT_FALSE(theMediaManager);
    EXPECT_THAT(toUtf8(launcher->log()), HasSubstr("Failed to start Ternic DB"));
    start(1);
    // Starting the library logs a line with this word before anything else, so its absence shows
    // that the library was never made.
    EXPECT_THAT(toUtf8(launcher->log()), Not(HasSubstr("Ternic")));
}

TEST_F(MediaLibraryTest, AnnouncementsThatPileUpAreResolvedTogetherNewestFirst) {
    server.media = {{kAudio, u"a"}, {kUnlisted, u"b"}, {kOtherAudio, u"c"}, {kProjectKind, u"d"}};
    server.listed = 3;
    start();
    // The launcher's own requests must be finished, so that the bridge is busy below with this
    // test's requests alone.
    ASSERT_TRUE(comesTo([] { return !theMediaManager->IsBusy(); }));
    std::vector<Paths> told;
    const auto listener =
        makeObject<MediaManagerListener>([&](const Paths& paths) { told.push_back(paths); });
    ASSERT_EQ(theMediaManager->AddListener(listener.get()), S_OK);
    {
        // The full listing stalls on this mutex while five announcements queue up behind it. The
        // first resolving request then takes all five ids, and the other four find none and report
        // nothing.
        const std::scoped_lock holdUp(server.slow);
        theMediaManager->RequestAllPaths();
        for (const LONG id : {0, 1, 99, 2, 3}) listener->OnMediaNotify(id);
        EXPECT_TRUE(theMediaManager->IsBusy());
    }
    // This waits for the bridge's thread, which reaches it after the requests posted before, so
    // both reports are in. Inside the block above it would wait for ever, as the listing could not
    // go on.
    EXPECT_EQ(theMediaManager->RemoveListener(listener.get()), S_OK);
    // Resolved backwards, the ids 3, 2, 99, 1, 0 give a project, c, a failure, an unlisted file
    // and a, which leaves c and a.
    EXPECT_THAT(told, ElementsAre(Paths{u"a", u"c"}, Paths{u"c", u"a"}));
}

TEST_F(MediaLibraryTest, TheListShowsItsMusicAndGathersWhatIsAnnouncedLater) {
    for (const char* name : {"a.wav", "b.wav", "c.wav", "d.wav"}) know(kAudio, name);
    server.listed = 1;
    start();
    CAudioMMListCtrl list(*this);
    ASSERT_TRUE(list.CreateListWindows(launcher->suite().fullFrameWindow(), {0, 0, 200, 200}));
    const auto announce = [&](LONG id) {
        server.announce(id);
        // Waits until the announced id is resolved, then gives the list a turn to take in the
        // path.
        ASSERT_TRUE(comesTo([&] { return !theMediaManager->IsBusy(); }));
        launcher->desktop.passTime(0);
    };
    list.LoadCache({});
    ASSERT_TRUE(comesTo([&] { return loads == 1; }));
    EXPECT_THAT(list.innerList().rows(), SizeIs(1));
    const auto& finder = dynamic_cast<TaskQuickFind&>(*findQuickFindPane()).finder();
    EXPECT_TRUE(comesTo([&] { return finder.list().innerList().rows().size() == 1; }));

    // Each announcement starts the wait anew: 3000 after the first but 1500 after the second
    // nothing has loaded, and 500 more bring the load.
    announce(1);
    launcher->desktop.passTime(1500);
    announce(2);
    launcher->desktop.passTime(1500);
    EXPECT_FALSE(list.IsCacheLoading() || loads > 1);
    launcher->desktop.passTime(500);
    ASSERT_TRUE(comesTo([&] { return loads == 2; }));
    // The catalogue still lists one file, so the other two rows come from the announcements.
    EXPECT_THAT(list.innerList().rows(), SizeIs(3));

    list.Scan();
    EXPECT_EQ(server.calls.back(), "options");
    // Once stopped, the list must not load again, however much time passes after an announcement.
    list.StopAll();
    announce(3);
    launcher->desktop.passTime(20'000);
    EXPECT_FALSE(list.IsCacheLoading() || loads > 2);
}

}  // namespace
}  // namespace tovan::launcher
