#pragma once

#include <array>
#include <tuple>
#include <utility>

#include "platform/com/variant.h"

/// Typed functions called with VARIANTs, and the other way round. Dual interfaces and events share
/// it; nobody else needs it.
namespace tovan::detail {

/// How a parameter is kept while its function runs. Plain parameters are read from the argument.
template <class Type>
struct Parameter {
    std::remove_cvref_t<Type> value{};

    static constexpr bool isOut = false;
    Type pass() { return value; }
};
template <>
struct Parameter<std::u16string_view> {
    BSTR value;

    static constexpr bool isOut = false;
    std::u16string_view pass() { return value; }
};
/// An object is kept alive for the call.
template <std::derived_from<IUnknown> Interface>
struct Parameter<Interface*> {
    ComPtr<Interface> value;

    static constexpr bool isOut = false;
    Interface* pass() { return value.get(); }
};
/// Any other pointer is a place for what comes out. The function gets a value of its own, which
/// begins as what the caller has put there.
template <class Type>
struct Parameter<Type*> {
    Type value{};

    static constexpr bool isOut = true;
    Type* pass() { return &value; }
};

template <class... Types>
constexpr bool endsWithOut() {
    bool isOut = false;
    ((isOut = Parameter<Types>::isOut), ...);
    return isOut;
}

/// Puts a value where a reference points.
HRESULT assignReferred(const VARIANT& reference, VARIANT value);

template <class Type>
HRESULT takeArgument(const VARIANT& argument, Parameter<Type>& parameter) {
    if constexpr (Parameter<Type>::isOut) {
        if (!(argument.vt() & VT_BYREF)) return DISP_E_TYPEMISMATCH;
        // What stands there may mean nothing yet.
        if (!argument.dereferenced().empty()) convert(argument, &parameter.value);
        return S_OK;
    } else {
        return convert(argument, &parameter.value);
    }
}

template <class Type>
HRESULT giveBack(const VARIANT& argument, Parameter<Type>& parameter) {
    if constexpr (Parameter<Type>::isOut) {
        return assignReferred(argument, std::move(parameter.value));
    } else {
        return S_OK;
    }
}

/// Calls `function(Types...)`, which returns an HRESULT or nothing. If its last parameter is for
/// something that comes out, that may be left to `result`.
template <class... Types, class Function>
HRESULT callWithVariants(const Function& function, std::span<const VARIANT> lastFirst,
                         VARIANT* result) {
    const std::size_t given = lastFirst.size();
    if (given != sizeof...(Types) && !(endsWithOut<Types...>() && given + 1 == sizeof...(Types))) {
        return DISP_E_BADPARAMCOUNT;
    }
    VARIANT returned;
    const VARIANT toResult = &returned;
    const auto argument = [&](std::size_t i) -> const VARIANT& {
        return i < given ? lastFirst[given - 1 - i] : toResult;
    };

    const auto call = [&]<std::size_t... i>(std::index_sequence<i...>) {
        std::tuple<Parameter<Types>...> parameters;
        HRESULT failure = S_OK;
        [[maybe_unused]] const auto succeeds = [&](HRESULT step) {
            return SUCCEEDED(failure = step);
        };
        if (!(succeeds(takeArgument(argument(i), std::get<i>(parameters))) && ...)) return failure;
        const HRESULT outcome =
            resultOf([&] { return function(std::get<i>(parameters).pass()...); });
        if (FAILED(outcome)) return outcome;
        return (succeeds(giveBack(argument(i), std::get<i>(parameters))) && ...) ? outcome
                                                                                 : failure;
    };
    const HRESULT outcome = call(std::index_sequence_for<Types...>());
    if (result) *result = std::move(returned);
    return outcome;
}

/// The arguments in the order in which they are sent.
template <class... Types>
std::array<VARIANT, sizeof...(Types)> lastFirst(const Types&... arguments) {
    std::array<VARIANT, sizeof...(Types)> sent;
    std::size_t place = sizeof...(Types);
    ((sent[--place] = VARIANT(arguments)), ...);
    return sent;
}

}  // namespace tovan::detail
