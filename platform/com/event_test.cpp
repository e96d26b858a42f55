/*
 * Fires events from an object and checks what reaches the handlers and what comes back. An Alarm
 * fires, each connected Sleeper notes the text in heard and answers through the pointers it is
 * given, and ring() turns the shared answers into its result. The onRing hook runs inside a
 * delivery, so tests can connect, disconnect, destroy or throw while an event is under way.
 */
#include <gmock/gmock.h>

#include "platform/com/event_sink.h"

namespace tovan {
namespace {

using testing::ElementsAre;

struct IAlarmEvents : EventInterface<IAlarmEvents> {
    static constexpr Event<std::u16string_view, VARIANT_BOOL*, LONG*> OnRing{1};
    static constexpr Event<IUnknown*> OnStop{2};
};

}  // namespace

template <>
inline constexpr GUID idOf<IAlarmEvents> = "{5B1C7F0A-5B0E-4C3C-9C57-0A1B3E1D5F05}"_guid;

namespace {

class Alarm : public ComObject<EventSource<IAlarmEvents>> {
  public:
    ~Alarm() override { ++gone; }

    /// Returns how often it may ring again.
    LONG ring(std::u16string_view text) {
        // All sinks get the same two variables, so these need a start value: rang() adds to what
        // it finds in again, and with two sinks it goes from 0 to 1 to 2.
        VARIANT_BOOL enough = false;
        LONG again = 0;
        fire(IAlarmEvents::OnRing, text, &enough, &again);
        return enough ? 0 : again;
    }
    void stop() { fire(IAlarmEvents::OnStop, static_cast<IConnectionPointContainer*>(this)); }

    static inline int gone = 0;
};

/// Writes down what it hears, and does something about it.
struct Sleeper {
    // The hook comes last because it may destroy this Sleeper; nothing here may touch a member
    // after it.
    void rang(std::u16string_view text, VARIANT_BOOL* enough, LONG* again) {
        heard.push_back(std::u16string(text));
        ++*again;
        if (text == u"enough") *enough = true;
        if (onRing) onRing();
    }
    void stopped() { heard.push_back(u"stopped"); }

    std::vector<std::u16string> heard;
    std::function<void()> onRing;
    // Declared last and so destroyed first, while heard and onRing still exist.
    EventSink<IAlarmEvents> events{this, onEvent(IAlarmEvents::OnRing, &Sleeper::rang),
                                   onEvent(IAlarmEvents::OnStop, &Sleeper::stopped)};
};

TEST(Events, ReachEverySinkAndBringAnswersBack) {
    const ComPtr<Alarm> alarm = makeObject<Alarm>();
    Sleeper first, second;
    EXPECT_EQ(first.events.advise(alarm.get()), S_OK);
    EXPECT_EQ(second.events.advise(alarm.get()), S_OK);
    EXPECT_EQ(alarm->ring(u"up"), 2);
    EXPECT_EQ(alarm->ring(u"enough"), 0);
    first.events.unadvise();
    alarm->stop();
    EXPECT_THAT(first.heard, ElementsAre(u"up", u"enough"));
    EXPECT_THAT(second.heard, ElementsAre(u"up", u"enough", u"stopped"));
}

TEST(Events, OneSinkHearsSeveralSources) {
    const ComPtr<Alarm> one = makeObject<Alarm>();
    const ComPtr<Alarm> two = makeObject<Alarm>();
    Sleeper sleeper;
    sleeper.events.advise(one.get());
    sleeper.events.advise(two.get());
    one->ring(u"one");
    two->ring(u"two");
    EXPECT_THAT(sleeper.heard, ElementsAre(u"one", u"two"));
}

// The handler of doomed destroys victim, connects late and destroys doomed itself. The delivery of
// "outer" has to survive that, still reach last and leave out late, which hears only the event
// fired from inside last's handler.
TEST(Events, SinksComeAndGoInsideAnEvent) {
    const ComPtr<Alarm> alarm = makeObject<Alarm>();
    auto doomed = std::make_unique<Sleeper>();
    auto victim = std::make_unique<Sleeper>();
    Sleeper late, last;
    for (Sleeper* sleeper : {doomed.get(), victim.get(), &last}) {
        sleeper->events.advise(alarm.get());
    }
    doomed->onRing = [&] {
        victim.reset();
        late.events.advise(alarm.get());
        // Destroys the handler that is running.
        doomed.reset();
    };
    last.onRing = [&] {
        last.onRing = nullptr;
        alarm->ring(u"inner");
    };
    alarm->ring(u"outer");
    EXPECT_EQ(doomed, nullptr);
    EXPECT_THAT(last.heard, ElementsAre(u"outer", u"inner"));
    EXPECT_THAT(late.heard, ElementsAre(u"inner"));
}

TEST(Events, SourceOutlivesItsEvent) {
    Alarm::gone = 0;
    ComPtr<Alarm> alarm = makeObject<Alarm>();
    Sleeper sleeper;
    sleeper.events.advise(alarm.get());
    // The handler drops the connection and the only ComPtr to the alarm. The object still has to
    // live until the delivery is done, so gone is 0 inside the handler and 1 once ring() has
    // returned.
    sleeper.onRing = [&] {
        sleeper.events.unadvise();
        alarm = nullptr;
        EXPECT_EQ(Alarm::gone, 0);
    };
    alarm->ring(u"up");
    EXPECT_EQ(Alarm::gone, 1);
}

TEST(Events, ErrorsOfHandlersEndInTheGuard) {
    const ComPtr<Alarm> alarm = makeObject<Alarm>();
    Sleeper broken, next;
    broken.events.advise(alarm.get());
    next.events.advise(alarm.get());
    broken.onRing = [] { throw _com_error(E_ACCESSDENIED); };
    int reported = 0;
    const ErrorReporter before = setErrorReporter([&](std::exception_ptr) { ++reported; });
    alarm->ring(u"up");
    // The reporter refers to the local counter, so it must not stay installed after the test.
    setErrorReporter(before);
    EXPECT_EQ(reported, 1);
    EXPECT_THAT(next.heard, ElementsAre(u"up"));
}

TEST(Events, ConnectionsAreEndedByTheirCookie) {
    const ComPtr<Alarm> alarm = makeObject<Alarm>();
    const ComPtr<IUnknown> source = alarm.query<IUnknown>();
    const ComPtr<Alarm> noSink = makeObject<Alarm>();
    DWORD cookie = 0;
    // An Alarm fires these events but does not handle them, so it is refused as a sink.
    EXPECT_EQ(AtlAdvise(source.get(), noSink.query<IUnknown>().get(), idOf<IAlarmEvents>, &cookie),
              CONNECT_E_CANNOTCONNECT);
    EXPECT_EQ(AtlAdvise(source.get(), source.get(), idOf<IDispatch>, &cookie),
              CONNECT_E_NOCONNECTION);
    // Neither call above made a connection, so there is no cookie to end one by.
    EXPECT_EQ(AtlUnadvise(source.get(), idOf<IAlarmEvents>, 7), CONNECT_E_NOCONNECTION);
}

}  // namespace
}  // namespace tovan
