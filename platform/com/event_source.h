#pragma once

#include <tuple>
#include <vector>

#include "platform/com/event.h"
#include "platform/com/variant_call.h"

namespace tovan {

/// Where sinks connect to the events of one interface.
struct IConnectionPoint : IUnknown {
    /// The cookie ends the connection again. A sink may connect several times.
    virtual HRESULT Advise(IUnknown* sink, DWORD* cookie) = 0;
    virtual HRESULT Unadvise(DWORD cookie) = 0;
};
template <>
inline constexpr GUID idOf<IConnectionPoint> = "{B196B286-BAB4-101A-B69C-00AA00341D07}"_guid;

struct IConnectionPointContainer : IUnknown {
    virtual HRESULT FindConnectionPoint(const GUID& events, ComPtr<IConnectionPoint>* point) = 0;
};
template <>
inline constexpr GUID idOf<IConnectionPointContainer> =
    "{B196B284-BAB4-101A-B69C-00AA00341D07}"_guid;

/// Connects any object to the events of a source. An EventSink does this by itself.
HRESULT AtlAdvise(IUnknown* source, IUnknown* sink, const GUID& events, DWORD* cookie);
HRESULT AtlUnadvise(IUnknown* source, const GUID& events, DWORD cookie);

namespace detail {

class ConnectionPoint : public IConnectionPoint {
  public:
    /// Is part of its owner and lives as long.
    ConnectionPoint(const GUID& events, IUnknown& owner) : events_(events), owner_(owner) {}
    ConnectionPoint(const ConnectionPoint&) = delete;
    ConnectionPoint& operator=(const ConnectionPoint&) = delete;

    HRESULT QueryInterface(const GUID& id, void** object) override;
    DWORD AddRef() override { return owner_.AddRef(); }
    DWORD Release() override { return owner_.Release(); }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override;
    HRESULT Unadvise(DWORD cookie) override;

    void send(DISPID event, std::span<const VARIANT> arguments);

  private:
    struct Connection {
        DWORD cookie;
        ComPtr<IDispatch> sink;
    };

    const GUID events_;
    IUnknown& owner_;
    std::vector<Connection> connections_;
    DWORD lastCookie_ = 0;
};

}  // namespace detail

/// The sinks of one event interface.
template <class Events>
class ConnectionPoint : public detail::ConnectionPoint {
  public:
    explicit ConnectionPoint(IUnknown& owner) : detail::ConnectionPoint(idOf<Events>, owner) {}

    /// Tells all sinks, one after the other. Each may do as it likes meanwhile: connect, disconnect
    /// or destroy sinks, let go of the source, or cause the next event.
    template <class... Types>
    void fire(const Event<Events, Types...>& event, std::type_identity_t<Types>... arguments) {
        send(event.id, detail::lastFirst(arguments...));
    }
};

/// Gives an object events. It stands among the types that its class names:
///
///     class DiscTask : public ComObject<IDiscTaskQv, EventSource<IDiscTaskQvEvents>> {
///         ...
///         VARIANT_BOOL cancel = false;
///         fire(IDiscTaskQvEvents::OnInsertMedia, drive, mediaType, &cancel);
template <class... Events>
class EventSource : public IConnectionPointContainer {
  public:
    HRESULT FindConnectionPoint(const GUID& events, ComPtr<IConnectionPoint>* point) override {
        if (!point) return E_POINTER;
        *point = nullptr;
        static_cast<void>(
            ((idOf<Events> == events && (*point = &connectionPoint<Events>(), true)) || ...));
        return *point ? S_OK : CONNECT_E_NOCONNECTION;
    }

  protected:
    template <class Interface>
    ConnectionPoint<Interface>& connectionPoint() {
        return std::get<ConnectionPoint<Interface>>(points_);
    }
    template <class Interface, class... Types>
    void fire(const Event<Interface, Types...>& event, std::type_identity_t<Types>... arguments) {
        connectionPoint<Interface>().fire(event, arguments...);
    }

  private:
    template <class>
    IUnknown& self() {
        return *this;
    }

    std::tuple<ConnectionPoint<Events>...> points_{self<Events>()...};
};
template <class... Events>
inline constexpr GUID idOf<EventSource<Events...>> = idOf<IConnectionPointContainer>;

}  // namespace tovan
