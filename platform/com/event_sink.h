#pragma once

#include <functional>
#include <vector>

#include "platform/com/event_source.h"
#include "platform/com/object.h"
#include "platform/window/error_guard.h"

namespace tovan {

/// What is done about one event.
template <class Events, class Class>
struct EventHandler {
    DISPID event;
    std::function<HRESULT(Class&, std::span<const VARIANT>)> call;
};

/// The handler takes what the event tells, or nothing. Its errors end in the error guard, like
/// those of message handlers.
template <class Events, class... Types, class Class, class... Taken>
EventHandler<Events, Class> onEvent(const Event<Events, Types...>& event,
                                    void (Class::*handler)(Taken...)) {
    return {event.id, [handler](Class& owner, std::span<const VARIANT> arguments) {
                const auto call = [&](Types... values) {
                    return guarded(
                        [&] {
                            if constexpr (sizeof...(Taken) == 0) {
                                (owner.*handler)();
                            } else {
                                (owner.*handler)(values...);
                            }
                            return S_OK;
                        },
                        E_FAIL);
                };
                return detail::callWithVariants<Types...>(call, arguments, nullptr);
            }};
}

/// Brings the events of other objects to the members of its owner, which it is part of:
///
///     class BurnPane {
///         void start(IDiscTaskQv* task) { CheckError(events_.advise(task)); }
///         void insertMedia(IDriveQv* drive, LONG media, VARIANT_BOOL* cancel);
///         void started();
///
///         EventSink<IDiscTaskQvEvents> events_{
///             this,
///             onEvent(IDiscTaskQvEvents::OnInsertMedia, &BurnPane::insertMedia),
///             onEvent(IDiscTaskQvEvents::OnStart, &BurnPane::started)};
///     };
///
/// It disconnects when it is destroyed, which a handler may well cause.
template <class Events>
class EventSink {
  public:
    template <class Owner, class... Classes>
    explicit EventSink(Owner* owner, EventHandler<Events, Classes>... handlers)
        : receiver_(makeObject<Receiver>()) {
        (receiver_->add(
             handlers.event,
             [owner, call = std::move(handlers.call)](std::span<const VARIANT> arguments) {
                 return call(*owner, arguments);
             }),
         ...);
    }
    ~EventSink() {
        receiver_->stop();
        unadvise();
    }
    EventSink(const EventSink&) = delete;
    EventSink& operator=(const EventSink&) = delete;

    /// Connects to a source, which is kept alive until it is disconnected. There may be several.
    HRESULT advise(IUnknown* source) {
        DWORD cookie = 0;
        const HRESULT result = AtlAdvise(source, receiver_.get(), idOf<Events>, &cookie);
        if (SUCCEEDED(result)) connections_.push_back({source, cookie});
        return result;
    }
    /// Disconnects from all sources.
    void unadvise() {
        for (const Connection& connection : std::exchange(connections_, {})) {
            AtlUnadvise(connection.source.get(), idOf<Events>, connection.cookie);
        }
    }

  private:
    /// What the sources know. It may outlive the owner for the rest of a call.
    class Receiver : public ComObject<Events> {
      public:
        using Handler = std::function<HRESULT(std::span<const VARIANT>)>;

        void add(DISPID event, Handler handler) {
            handlers_.push_back({event, std::move(handler)});
        }
        void stop() { stopped_ = true; }

        HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
        HRESULT GetTypeInfo(UINT, const TypeInfo**) override { return E_NOTIMPL; }
        HRESULT GetIDsOfNames(std::u16string_view, DISPID*) override { return E_NOTIMPL; }
        HRESULT Invoke(DISPID event, WORD, std::span<const VARIANT> arguments, VARIANT*) override {
            for (const auto& [id, handler] : handlers_) {
                if (id == event && !stopped_) return handler(arguments);
            }
            return S_OK;
        }

      private:
        std::vector<std::pair<DISPID, Handler>> handlers_;
        bool stopped_ = false;
    };
    struct Connection {
        ComPtr<IUnknown> source;
        DWORD cookie;
    };

    ComPtr<Receiver> receiver_;
    std::vector<Connection> connections_;
};

}  // namespace tovan
