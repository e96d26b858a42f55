#include "platform/display/x_display.h"

#include <xcb/shape.h>
#include <xcb/sync.h>
#include <xcb/xcb.h>

#include <QGuiApplication>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string_view>
#include <vector>

namespace tovan::display {

namespace {

template <class Reply>
using Answer = std::unique_ptr<Reply, decltype(&std::free)>;

template <class Reply>
Answer<Reply> own(Reply* reply) {
    return {reply, &std::free};
}

xcb_connection_t* connection() {
    const auto* x = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x ? x->connection() : nullptr;
}

xcb_atom_t atom(xcb_connection_t* display, std::string_view name) {
    const auto asked =
        xcb_intern_atom(display, false, static_cast<std::uint16_t>(name.size()), name.data());
    const auto answer = own(xcb_intern_atom_reply(display, asked, nullptr));
    return answer ? answer->atom : xcb_atom_t{XCB_ATOM_NONE};
}

/// The window that a property of the given window names.
xcb_window_t namedWindow(xcb_connection_t* display, xcb_window_t window, std::string_view name) {
    const auto asked =
        xcb_get_property(display, false, window, atom(display, name), XCB_ATOM_WINDOW, 0, 1);
    const auto answer = own(xcb_get_property_reply(display, asked, nullptr));
    if (!answer || xcb_get_property_value_length(answer.get()) < 4) return XCB_NONE;
    return *static_cast<const xcb_window_t*>(xcb_get_property_value(answer.get()));
}

/// The states of a window, as ICCCM has them.
constexpr std::uint32_t kNormal = 1;
constexpr std::uint32_t kIconic = 3;

/// Who asks, as EWMH tells window managers.
constexpr std::uint32_t kByApplication = 1;
constexpr std::uint32_t kByUser = 2;

void askWindowManager(xcb_connection_t* display, xcb_window_t window, std::string_view what,
                      const std::array<std::uint32_t, 5>& data) {
    xcb_client_message_event_t request{.response_type = XCB_CLIENT_MESSAGE,
                                       .format = 32,
                                       .window = window,
                                       .type = atom(display, what)};
    std::ranges::copy(data, request.data.data32);
    xcb_send_event(display, false, xcb_setup_roots_iterator(xcb_get_setup(display)).data->root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&request));
    xcb_flush(display);
}

}  // namespace

bool isXDisplayThere() {
    xcb_connection_t* const display = xcb_connect(nullptr, nullptr);
    const bool there = xcb_connection_has_error(display) == 0;
    xcb_disconnect(display);
    return there;
}

bool isXDisplay() {
    return connection() != nullptr;
}

bool hasWindowManager() {
    constexpr std::string_view kSign = "_NET_SUPPORTING_WM_CHECK";
    xcb_connection_t* const display = connection();
    if (!display) return true;
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display)).data->root;
    const xcb_window_t window = namedWindow(display, root, kSign);
    // The sign may have been left by one that is gone; a living one answers for itself.
    return window != XCB_NONE && namedWindow(display, window, kSign) == window;
}

bool hasCompositor() {
    xcb_connection_t* const display = connection();
    if (!display) return true;
    const auto asked = xcb_get_selection_owner(display, atom(display, "_NET_WM_CM_S0"));
    const auto answer = own(xcb_get_selection_owner_reply(display, asked, nullptr));
    return answer && answer->owner != XCB_NONE;
}

void markState(std::uint32_t window, std::string_view state, bool on) {
    if (xcb_connection_t* const display = connection())
        askWindowManager(display, window, "_NET_WM_STATE",
                         {on, atom(display, state), 0, kByApplication});
}

void mapBehind(std::uint32_t window, bool isDialog, std::uint32_t lastUse,
               const std::function<void()>& map) {
    xcb_connection_t* const display = connection();
    if (!display) return map();
    constexpr std::string_view kBelow = "_NET_WM_STATE_BELOW";
    const auto set = [&](std::string_view property, xcb_atom_t type, std::uint32_t value) {
        xcb_change_property(display, XCB_PROP_MODE_REPLACE, window, atom(display, property), type,
                            32, 1, &value);
    };
    // Openbox brings to the front what does not ask for the keyboard, and its owner with it. It
    // leaves a dialog where it is that asks, but whose program was not used of late. Any other
    // window would get the keyboard then, so it comes up below all others and joins them there.
    if (!isDialog) set("_NET_WM_STATE", XCB_ATOM_ATOM, atom(display, kBelow));
    // Qt tells the window manager that nobody asks. It must not see that before it is corrected.
    xcb_grab_server(display);
    map();
    if (isDialog) set("_NET_WM_USER_TIME", XCB_ATOM_CARDINAL, lastUse);
    xcb_ungrab_server(display);
    if (!isDialog) markState(window, kBelow, false);
    xcb_flush(display);
}

void limitInput(std::uint32_t window, const QRegion& area, double scale) {
    xcb_connection_t* const display = connection();
    if (!display) return;
    if (area.isEmpty()) {
        xcb_shape_mask(display, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, window, 0, 0, XCB_NONE);
        return;
    }
    std::vector<xcb_rectangle_t> pixels;
    for (const QRect& part : area) {
        const QRect exact =
            QRectF(part.x() * scale, part.y() * scale, part.width() * scale, part.height() * scale)
                .toAlignedRect();
        pixels.push_back({static_cast<std::int16_t>(exact.x()),
                          static_cast<std::int16_t>(exact.y()),
                          static_cast<std::uint16_t>(exact.width()),
                          static_cast<std::uint16_t>(exact.height())});
    }
    xcb_shape_rectangles(display, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED,
                         window, 0, 0, static_cast<std::uint32_t>(pixels.size()), pixels.data());
}

void activateForUser(std::uint32_t window) {
    if (xcb_connection_t* const display = connection())
        askWindowManager(display, window, "_NET_ACTIVE_WINDOW", {kByUser});
}

void setInitialState(std::uint32_t window, bool minimized) {
    xcb_connection_t* const display = connection();
    if (!display) return;
    constexpr std::uint32_t kLength = 9;
    constexpr std::uint32_t kStateHint = 1 << 1;
    const auto asked =
        xcb_get_property(display, false, window, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 0, kLength);
    const auto answer = own(xcb_get_property_reply(display, asked, nullptr));
    std::array<std::uint32_t, kLength> hints{};
    if (answer && xcb_get_property_value_length(answer.get()) == sizeof hints)
        std::memcpy(hints.data(), xcb_get_property_value(answer.get()), sizeof hints);
    hints[0] |= kStateHint;
    hints[2] = minimized ? kIconic : kNormal;
    xcb_change_property(display, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_HINTS,
                        XCB_ATOM_WM_HINTS, 32, kLength, hints.data());
}

bool tellsOfReturn(const void* event) {
    const auto& change = *static_cast<const xcb_property_notify_event_t*>(event);
    if (change.response_type != XCB_PROPERTY_NOTIFY) return false;
    xcb_connection_t* const display = connection();
    const xcb_atom_t state = atom(display, "WM_STATE");
    if (change.atom != state) return false;
    const auto answer = own(xcb_get_property_reply(
        display, xcb_get_property(display, false, change.window, state, state, 0, 1), nullptr));
    return answer && xcb_get_property_value_length(answer.get()) == sizeof kNormal &&
           *static_cast<const std::uint32_t*>(xcb_get_property_value(answer.get())) == kNormal;
}

bool tellsOfDrag(const void* event) {
    // One that another program has sent is marked as such.
    constexpr std::uint8_t kKind = 0x7F;
    const auto& message = *static_cast<const xcb_client_message_event_t*>(event);
    return (message.response_type & kKind) == XCB_CLIENT_MESSAGE &&
           message.type == atom(connection(), "XdndEnter");
}

bool isOtherProgramActive() {
    xcb_connection_t* const display = connection();
    if (!display) return false;
    const xcb_setup_t* const setup = xcb_get_setup(display);
    const auto clientOf = [&](xcb_window_t window) { return window & ~setup->resource_id_mask; };
    const xcb_window_t active =
        namedWindow(display, xcb_setup_roots_iterator(setup).data->root, "_NET_ACTIVE_WINDOW");
    if (active == XCB_NONE || clientOf(active) == setup->resource_id_base) return false;
    // The name is old while the keyboard comes back to this program, or goes on to its next window.
    const auto keyboard =
        own(xcb_get_input_focus_reply(display, xcb_get_input_focus(display), nullptr));
    return keyboard && clientOf(keyboard->focus) == clientOf(active);
}

std::optional<std::uint32_t> sinceLastKey() {
    // The X server counts that for each device (XSync), and 3 is always the keyboard that stands
    // for all.
    constexpr std::string_view kCounter = "DEVICEIDLETIME 3";
    xcb_connection_t* const display = connection();
    if (!display) return std::nullopt;
    // Nobody may use the extension before.
    own(xcb_sync_initialize_reply(display, xcb_sync_initialize(display, 3, 1), nullptr));
    const auto counters = own(xcb_sync_list_system_counters_reply(
        display, xcb_sync_list_system_counters(display), nullptr));
    if (!counters) return std::nullopt;
    auto each = xcb_sync_list_system_counters_counters_iterator(counters.get());
    for (; each.rem; xcb_sync_systemcounter_next(&each)) {
        // Right behind its length; xcb_sync_systemcounter_name() skips two letters.
        const auto* const name =
            reinterpret_cast<const char*>(&each.data->name_len) + sizeof each.data->name_len;
        if (std::string_view(name, each.data->name_len) != kCounter) continue;
        const auto time = own(xcb_sync_query_counter_reply(
            display, xcb_sync_query_counter(display, each.data->counter), nullptr));
        return time ? std::optional(time->counter_value.lo) : std::nullopt;
    }
    return std::nullopt;
}

std::bitset<256> pressedKeys() {
    std::bitset<256> keys;
    xcb_connection_t* const display = connection();
    if (!display) return keys;
    const auto state = own(xcb_query_keymap_reply(display, xcb_query_keymap(display), nullptr));
    for (std::size_t key = 0; state && key < keys.size(); ++key)
        keys[key] = state->keys[key / 8] >> key % 8 & 1;
    return keys;
}

void ringBell() {
    xcb_connection_t* const display = connection();
    if (!display) return;
    xcb_bell(display, 0);
    xcb_flush(display);
}

}  // namespace tovan::display
