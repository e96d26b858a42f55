/*
 * Connects sinks to the events of a source and delivers each event to them in turn. The free
 * functions look up the connection point for an event interface and pass the request on; the point
 * keeps its sinks in a list that Advise, Unadvise and send share. Sinks may change that list while
 * they are called, so send keeps its place by cookie, not by iterator.
 */
#include "platform/com/event_source.h"

#include <algorithm>

namespace tovan {
namespace {

HRESULT findPoint(IUnknown* source, const GUID& events, ComPtr<IConnectionPoint>* point) {
    if (!source) return E_POINTER;
    const auto container = ComPtr<IUnknown>(source).query<IConnectionPointContainer>();
    return container ? container->FindConnectionPoint(events, point) : E_NOINTERFACE;
}

}  // namespace

HRESULT AtlAdvise(IUnknown* source, IUnknown* sink, const GUID& events, DWORD* cookie) {
    ComPtr<IConnectionPoint> point;
    const HRESULT found = findPoint(source, events, &point);
    return FAILED(found) ? found : point->Advise(sink, cookie);
}

HRESULT AtlUnadvise(IUnknown* source, const GUID& events, DWORD cookie) {
    ComPtr<IConnectionPoint> point;
    const HRESULT found = findPoint(source, events, &point);
    return FAILED(found) ? found : point->Unadvise(cookie);
}

namespace detail {

HRESULT ConnectionPoint::QueryInterface(const GUID& id, void** object) {
    if (!object) return E_POINTER;
    const bool known = id == idOf<IConnectionPoint> || id == idOf<IUnknown>;
    *object = known ? this : nullptr;
    if (!known) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

HRESULT ConnectionPoint::Advise(IUnknown* sink, DWORD* cookie) {
    if (!sink || !cookie) return E_POINTER;
    // Event interfaces add nothing to IDispatch, so this is what their pointer is.
    void* events = nullptr;
    if (FAILED(sink->QueryInterface(events_, &events)) &&
        FAILED(sink->QueryInterface(idOf<IDispatch>, &events))) {
        return CONNECT_E_CANNOTCONNECT;
    }
    // Takes over the reference that QueryInterface added. Cookies begin at 1 and are appended in
    // rising order, which send relies on.
    connections_.push_back(
        {++lastCookie_, ComPtr<IDispatch>::attach(static_cast<IDispatch*>(events))});
    *cookie = lastCookie_;
    return S_OK;
}

HRESULT ConnectionPoint::Unadvise(DWORD cookie) {
    const auto connection = std::ranges::find(connections_, cookie, &Connection::cookie);
    if (connection == connections_.end()) return CONNECT_E_NOCONNECTION;
    // The sink may be destroyed by this, and come back here.
    const ComPtr<IDispatch> sink = std::move(connection->sink);
    // The entry goes before the local reference does, so a sink that calls back while it is
    // released finds the list already updated.
    connections_.erase(connection);
    return S_OK;
}

void ConnectionPoint::send(DISPID event, std::span<const VARIANT> arguments) {
    // The point is part of its owner, which a sink may let go of during the loop.
    const ComPtr<IUnknown> alive(&owner_);
    // Sinks that connect meanwhile are newer than the event; those that disconnect want no more.
    const DWORD newest = lastCookie_;
    DWORD told = 0;
    while (true) {
        // If sink 1 disconnects sink 2, the search for a cookie above 1 goes on to 3.
        const auto next = std::ranges::find_if(
            connections_, [&](const Connection& c) { return c.cookie > told; });
        if (next == connections_.end() || next->cookie > newest) return;
        told = next->cookie;
        const ComPtr<IDispatch> sink = next->sink;
        // The result is ignored, so a failing sink doesn't keep the event from later ones.
        sink->Invoke(event, DISPATCH_METHOD, arguments, nullptr);
    }
}

}  // namespace detail
}  // namespace tovan
