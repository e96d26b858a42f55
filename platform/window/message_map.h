#pragma once

#include <functional>
#include <initializer_list>
#include <optional>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/window/message_arguments.h"

/// Message maps: what a class answers, listed in one place.
///
///     const MessageMap& SuiteFrame::messages() const {
///         static const MessageMap map{
///             on<WM_SIZE>(&SuiteFrame::resized),
///             onCommand(1005, &SuiteFrame::save),
///             onNotify(kList, LVN_KEYDOWN, &SuiteFrame::keyPressed),
///             reflectNotifications(),
///         };
///         return map;
///     }
///
/// A handler takes the message's parts as message_arguments.h unpacks them, and may do without the
/// last ones or all. What it returns is the answer; returning nothing answers 0. A handler that may
/// leave the message to others returns an Answer, and passOn() when it does. Entries are asked from
/// top to bottom.
namespace tovan {

/// The result of a message, or nothing when it was not answered.
using Answer = std::optional<LRESULT>;
constexpr Answer passOn() {
    return std::nullopt;
}

/// What a message map belongs to.
class MessageTarget {
  public:
    virtual ~MessageTarget() = default;
};

class MessageMap {
  public:
    struct Entry {
        UINT first;
        UINT last;
        std::function<Answer(MessageTarget&, const MSG&)> call;
    };

    MessageMap(std::initializer_list<Entry> entries) : entries_(entries) {}
    /// A class's own entries over those of the class it extends, which is asked afterwards.
    MessageMap(std::initializer_list<Entry> entries, const MessageMap& rest)
        : entries_(entries), rest_(&rest) {}

    /// The first answer. An error in a handler is reported and counts as no answer of that map; but
    /// a window whose WM_CREATE fails is refused with -1, and a failed command is passed to nobody.
    Answer answer(MessageTarget& target, const MSG& message) const;

  private:
    Answer ownAnswer(MessageTarget& target, const MSG& message) const;

    std::vector<Entry> entries_;
    const MessageMap* rest_ = nullptr;
};

namespace detail {

template <class Result>
Answer toAnswer(Result&& result) {
    using Plain = std::remove_cvref_t<Result>;
    if constexpr (std::is_same_v<Plain, Answer>) {
        return result;
    } else if constexpr (requires { result.lparam(); }) {
        return result.lparam();
    } else {
        return static_cast<LRESULT>(result);
    }
}

/// How many arguments, counted from the first, the member takes.
template <class Member, class Class, class Arguments, std::size_t... all>
consteval std::size_t countTaken(std::index_sequence<all...>) {
    constexpr std::size_t count = sizeof...(all);
    if constexpr (std::is_invocable_v<Member, Class&, std::tuple_element_t<all, Arguments>...>) {
        return count;
    } else {
        static_assert(count > 0, "the handler takes other arguments than the message has");
        return countTaken<Member, Class, Arguments>(std::make_index_sequence<count - 1>());
    }
}

/// Calls the member with as many of the arguments as it takes.
template <class Class, class Member, class... Arguments>
Answer callMember(Class& object, Member member, Arguments&&... arguments) {
    using Packed = std::tuple<Arguments&&...>;
    Packed packed(std::forward<Arguments>(arguments)...);
    constexpr std::size_t kTaken =
        countTaken<Member, Class, Packed>(std::index_sequence_for<Arguments...>());
    return [&]<std::size_t... taken>(std::index_sequence<taken...>)->Answer {
        const auto call = [&]() -> decltype(auto) {
            return std::invoke(member, object, std::get<taken>(std::move(packed))...);
        };
        if constexpr (std::is_void_v<decltype(call())>) {
            call();
            return 0;
        } else {
            return toAnswer(call());
        }
    }
    (std::make_index_sequence<kTaken>());
}

template <class Member>
struct MemberClass;
template <class Class, class Type>
struct MemberClass<Type Class::*> {
    using type = Class;
};

template <class Member>
auto& targetOf(MessageTarget& target) {
    return static_cast<typename MemberClass<Member>::type&>(target);
}

template <UINT message, class Member>
auto unpackAndCall(Member member) {
    return [member](MessageTarget& target, const MSG& m) -> Answer {
        return std::apply(
            [&](auto&&... arguments) {
                return callMember(targetOf<Member>(target), member,
                                  std::forward<decltype(arguments)>(arguments)...);
            },
            MessageArguments<message>::unpack(m));
    };
}

}  // namespace detail

/// Answers a message.
template <UINT message, class Member>
MessageMap::Entry on(Member member) {
    return {message, message, detail::unpackAndCall<message>(member)};
}

/// Answers a notification that the parent has sent back to this control.
template <UINT message, class Member>
MessageMap::Entry onReflected(Member member) {
    return {message + OCM_BASE, message + OCM_BASE, detail::unpackAndCall<message>(member)};
}

/// Answers messages whose numbers are known only to the program: `member(MSG)`, or with no
/// argument.
template <class Member>
MessageMap::Entry onMessages(UINT first, UINT last, Member member) {
    return {first, last, [member](MessageTarget& target, const MSG& m) {
                return detail::callMember(detail::targetOf<Member>(target), member, m);
            }};
}
template <class Member>
MessageMap::Entry onMessage(UINT message, Member member) {
    return onMessages(message, message, member);
}

/// Answers a command, whatever it came from: `member(id, code, control)`, or with no argument.
template <class Member>
MessageMap::Entry onCommand(int id, Member member) {
    auto call = detail::unpackAndCall<WM_COMMAND>(member);
    return {WM_COMMAND, WM_COMMAND, [id, call](MessageTarget& target, const MSG& m) {
                return LOWORD(m.wparam) == id ? call(target, m) : passOn();
            }};
}
/// Answers one code of a command only, such as a changed selection.
template <class Member>
MessageMap::Entry onCommand(int id, int code, Member member) {
    auto call = detail::unpackAndCall<WM_COMMAND>(member);
    return {WM_COMMAND, WM_COMMAND, [id, code, call](MessageTarget& target, const MSG& m) {
                const bool meant = LOWORD(m.wparam) == id && HIWORD(m.wparam) == code;
                return meant ? call(target, m) : passOn();
            }};
}
template <class Member>
MessageMap::Entry onCommandRange(int firstId, int lastId, Member member) {
    auto call = detail::unpackAndCall<WM_COMMAND>(member);
    return {WM_COMMAND, WM_COMMAND, [firstId, lastId, call](MessageTarget& target, const MSG& m) {
                const int id = LOWORD(m.wparam);
                return id >= firstId && id <= lastId ? call(target, m) : passOn();
            }};
}

inline constexpr int kAnyControl = -1;

/// Answers a notification; the handler gets the record that the code comes with.
template <class Record, class Member>
MessageMap::Entry onNotify(int id, NotifyCode<Record> code, Member member,
                           UINT message = WM_NOTIFY) {
    return {message, message, [id, code, member](MessageTarget& target, const MSG& m) -> Answer {
                auto* header = reinterpret_cast<NMHDR*>(m.lparam);
                if (!header || header->code != code) return passOn();
                if (id != kAnyControl && static_cast<int>(m.wparam) != id) return passOn();
                return detail::callMember(detail::targetOf<Member>(target), member,
                                          static_cast<Record&>(*header));
            }};
}
template <class Record, class Member>
MessageMap::Entry onNotify(NotifyCode<Record> code, Member member) {
    return onNotify(kAnyControl, code, member);
}
template <class Record, class Member>
MessageMap::Entry onReflectedNotify(NotifyCode<Record> code, Member member) {
    return onNotify(kAnyControl, code, member, WM_NOTIFY + OCM_BASE);
}

/// Sends notifications of child controls back to the controls and answers what they answer. What a
/// control leaves is answered by the default procedure under the original number. Stands last.
MessageMap::Entry reflectNotifications();

/// Whether a parent sends this message back to the control it came from, and to which.
HWND reflectionTarget(const MSG& message);

}  // namespace tovan
