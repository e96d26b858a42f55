#include "platform/com/server.h"

#include "platform/com/event_source.h"
#include "platform/com/testing/counter.h"

namespace tovan {
namespace {

class Counter : public ComObject<ICounter, EventSource<ICounterEvents>> {
  public:
    HRESULT get_Value(LONG* value) override {
        *value = value_;
        return S_OK;
    }
    HRESULT Add(LONG step, LONG* value) override {
        VARIANT_BOOL cancel = false;
        fire(ICounterEvents::OnAdd, step, &cancel);
        if (!cancel) value_ += step;
        *value = value_;
        return cancel ? E_ABORT : S_OK;
    }

  private:
    LONG value_ = 0;
};

}  // namespace

const Server thisServer{
    .name = u"Test",
    .appId = "{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C07}"_guid,
    .library = kCounterLibrary,
    .classes = {{kCounterClass, u"Counter", createObject<Counter>},
                {kSharedCounterClass, u"SharedCounter", createSingleton<Counter>},
                {kForgottenClass, u"Forgotten"}},
};

}  // namespace tovan
