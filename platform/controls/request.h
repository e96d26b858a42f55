#pragma once

#include <tuple>

#include "platform/window/message_loop.h"
#include "platform/window/message_map.h"

namespace tovan {

/// The number of a message that asks a control for something, together with the function that it
/// stands for. Sender and control share the one declaration, so nobody packs parameters:
///
///     inline constexpr Request<int(const LVITEM&)> LVM_INSERTITEM{0x104D};
///     int place = ask(list, LVM_INSERTITEM, {.text = u"Open road"});
///     onRequest(LVM_INSERTITEM, &ListViewControl::insertItem)
template <class Signature>
struct Request;

template <class Result, class... Arguments>
struct Request<Result(Arguments...)> {
    UINT number;
    constexpr operator UINT() const { return number; }

    using Packed = std::tuple<Arguments&&...>;
};

/// The control's answer. A window that does not know the request gives an empty one.
template <class Result, class... Arguments>
Result ask(HWND window, Request<Result(Arguments...)> request,
           std::type_identity_t<Arguments>... arguments) {
    std::tuple<Arguments&&...> packed(std::forward<Arguments>(arguments)...);
    const auto lparam = reinterpret_cast<LPARAM>(&packed);
    if constexpr (std::is_void_v<Result>) {
        SendMessage(window, request, 0, lparam);
    } else {
        Result result{};
        SendMessage(window, request, reinterpret_cast<WPARAM>(&result), lparam);
        return result;
    }
}

/// Answers a request with a member of the same signature.
template <class Result, class... Arguments, class Member>
MessageMap::Entry onRequest(Request<Result(Arguments...)> request, Member member) {
    return {request, request, [member](MessageTarget& target, const MSG& m) -> Answer {
                auto& packed = *reinterpret_cast<std::tuple<Arguments&&...>*>(m.lparam);
                const auto call = [&](Arguments&&... arguments) -> decltype(auto) {
                    return std::invoke(member, detail::targetOf<Member>(target),
                                       std::forward<Arguments>(arguments)...);
                };
                if constexpr (std::is_void_v<Result>) {
                    std::apply(call, std::move(packed));
                } else {
                    *reinterpret_cast<Result*>(m.wparam) = std::apply(call, std::move(packed));
                }
                return 0;
            }};
}

}  // namespace tovan
