#include "platform/com/variant.h"

#include <cmath>
#include <limits>
#include <optional>

#include "platform/base/real_number.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

template <class... Calls>
struct Overloaded : Calls... {
    using Calls::operator()...;
};

std::optional<double> numberOf(const VARIANT& from) {
    if (from.empty()) return 0;
    if (const auto* value = from.get<LONG>()) return *value;
    if (const auto* value = from.get<std::int16_t>()) return *value;
    if (const auto* value = from.get<BYTE>()) return *value;
    if (const auto* value = from.get<VARIANT_BOOL>()) return *value ? -1 : 0;
    if (const auto* value = from.get<BSTR>()) return parseReal(*value);
    return std::nullopt;
}

template <class Number>
HRESULT convertNumber(const VARIANT& from, Number* to) {
    const std::optional<double> number = numberOf(from.dereferenced());
    if (!number) return DISP_E_TYPEMISMATCH;
    const double whole = std::nearbyint(*number);
    if (whole < std::numeric_limits<Number>::min() || whole > std::numeric_limits<Number>::max()) {
        return DISP_E_OVERFLOW;
    }
    *to = static_cast<Number>(whole);
    return S_OK;
}

template <class Type>
HRESULT changeType(const VARIANT& from, VARIANT* to) {
    Type value{};
    const HRESULT result = convert(from, &value);
    if (SUCCEEDED(result)) *to = std::move(value);
    return result;
}

}  // namespace

VARTYPE VARIANT::vt() const {
    if (const auto* array = get<SAFEARRAY>()) return VT_ARRAY | array->elementType();
    constexpr VARTYPE types[] = {VT_EMPTY,
                                 VT_I2,
                                 VT_I4,
                                 VT_UI1,
                                 VT_BOOL,
                                 VT_BSTR,
                                 VT_ERROR,
                                 VT_DISPATCH,
                                 VT_UNKNOWN,
                                 VT_ARRAY,
                                 VT_BYREF | VT_BOOL,
                                 VT_BYREF | VT_I4,
                                 VT_BYREF | VT_VARIANT};
    static_assert(std::size(types) == std::variant_size_v<decltype(value_)>);
    return types[value_.index()];
}

VARIANT VARIANT::dereferenced() const {
    return std::visit(Overloaded{[this](const auto&) { return *this; },
                                 [](VARIANT_BOOL* target) { return VARIANT(*target); },
                                 [](LONG* target) { return VARIANT(*target); },
                                 [](VARIANT* target) { return target->dereferenced(); }},
                      value_);
}

HRESULT convert(const VARIANT& from, LONG* to) {
    return convertNumber(from, to);
}
HRESULT convert(const VARIANT& from, std::int16_t* to) {
    return convertNumber(from, to);
}
HRESULT convert(const VARIANT& from, BYTE* to) {
    return convertNumber(from, to);
}

HRESULT convert(const VARIANT& from, DWORD* to) {
    LONG bits = 0;
    const HRESULT result = convert(from, &bits);
    if (SUCCEEDED(result)) *to = static_cast<DWORD>(bits);
    return result;
}

HRESULT convert(const VARIANT& from, VARIANT_BOOL* to) {
    const VARIANT value = from.dereferenced();
    if (const auto* truth = value.get<VARIANT_BOOL>()) {
        *to = *truth;
        return S_OK;
    }
    if (const auto* text = value.get<BSTR>()) {
        const std::u16string_view word = trim(*text);
        const bool isTrue = equalIgnoringCase(word, u"true");
        if (isTrue || equalIgnoringCase(word, u"false")) {
            *to = isTrue;
            return S_OK;
        }
    }
    const std::optional<double> number = numberOf(value);
    if (!number) return DISP_E_TYPEMISMATCH;
    *to = *number != 0;
    return S_OK;
}

HRESULT convert(const VARIANT& from, BSTR* to) {
    const VARIANT value = from.dereferenced();
    if (const auto* text = value.get<BSTR>()) {
        *to = *text;
        return S_OK;
    }
    if (value.empty()) {
        *to = {};
        return S_OK;
    }
    LONG number = 0;
    const HRESULT result = convert(value, &number);
    if (SUCCEEDED(result)) *to = fromUtf8(std::to_string(number));
    return result;
}

HRESULT convert(const VARIANT& from, SAFEARRAY* to) {
    const VARIANT value = from.dereferenced();
    const auto* array = value.get<SAFEARRAY>();
    if (!array && !value.empty()) return DISP_E_TYPEMISMATCH;
    *to = array ? *array : SAFEARRAY();
    return S_OK;
}

HRESULT convert(const VARIANT& from, GUID* to) {
    const VARIANT value = from.dereferenced();
    const auto* text = value.get<BSTR>();
    const auto guid = text ? parseGuid(text->view()) : std::nullopt;
    if (!guid) return DISP_E_TYPEMISMATCH;
    *to = *guid;
    return S_OK;
}

HRESULT convert(const VARIANT& from, VARIANT* to) {
    *to = from.dereferenced();
    return S_OK;
}

HRESULT convert(const VARIANT& from, ComPtr<IUnknown>* to) {
    const VARIANT value = from.dereferenced();
    if (const auto* dispatch = value.get<ComPtr<IDispatch>>()) {
        *to = *dispatch;
    } else if (const auto* unknown = value.get<ComPtr<IUnknown>>()) {
        *to = *unknown;
    } else if (value.empty()) {
        *to = nullptr;
    } else {
        return DISP_E_TYPEMISMATCH;
    }
    return S_OK;
}

HRESULT VariantChangeType(const VARIANT& from, VARTYPE type, VARIANT* to) {
    switch (type) {
        case VT_I2:
            return changeType<std::int16_t>(from, to);
        case VT_I4:
            return changeType<LONG>(from, to);
        case VT_UI1:
            return changeType<BYTE>(from, to);
        case VT_BOOL:
            return changeType<VARIANT_BOOL>(from, to);
        case VT_BSTR:
            return changeType<BSTR>(from, to);
        default:
            return DISP_E_TYPEMISMATCH;
    }
}

}  // namespace tovan
