#pragma once

#include <type_traits>
#include <variant>

#include "platform/com/com_ptr.h"
#include "platform/com/dispatch.h"
#include "platform/com/safe_array.h"

namespace tovan {

/// One value of any type that components exchange by number or name. A copy shares nothing but
/// objects and what the value refers to.
///
///     VARIANT index = 3;                                  // VT_I4
///     VARIANT path = u"D:\\";                             // VT_BSTR
///     VARIANT cancel = &answer;                           // VT_BYREF | VT_BOOL
///     if (const BSTR* text = path.get<BSTR>()) open(*text);
///     LONG number = 0;
///     if (FAILED(convert(path, &number))) ...             // "D:\" is none
class VARIANT {
  public:
    /// A failure in place of a value.
    struct Error {
        HRESULT result = S_OK;
        friend bool operator==(Error, Error) = default;
    };

    VARIANT() = default;
    VARIANT(std::int16_t value) : value_(value) {}
    VARIANT(LONG value) : value_(value) {}
    VARIANT(BYTE value) : value_(value) {}
    VARIANT(DWORD value) : value_(static_cast<LONG>(value)) {}
    template <class Enum>
    requires std::is_enum_v<Enum> VARIANT(Enum value) : value_(static_cast<LONG>(value)) {}
    VARIANT(VARIANT_BOOL value) : value_(value) {}
    template <std::same_as<bool> Bool>
    VARIANT(Bool value) : value_(VARIANT_BOOL(value)) {}
    VARIANT(BSTR text) : value_(std::move(text)) {}
    template <class Text>
    requires std::convertible_to<Text, std::u16string_view> VARIANT(const Text& text)
        : value_(BSTR(text)) {}
    VARIANT(SAFEARRAY array) : value_(std::move(array)) {}
    VARIANT(Error error) : value_(error) {}

    template <std::derived_from<IUnknown> Interface>
    VARIANT(ComPtr<Interface> object) {
        if constexpr (std::derived_from<Interface, IDispatch>) {
            value_ = ComPtr<IDispatch>(std::move(object));
        } else {
            value_ = ComPtr<IUnknown>(std::move(object));
        }
    }
    template <std::derived_from<IUnknown> Interface>
    VARIANT(Interface* object) : VARIANT(ComPtr<Interface>(object)) {}

    // References: who gets the value may change what it refers to, while the call lasts.
    VARIANT(VARIANT_BOOL* target) : value_(target) {}
    VARIANT(LONG* target) : value_(target) {}
    VARIANT(VARIANT* target) : value_(target) {}

    VARTYPE vt() const;
    bool empty() const { return value_.index() == 0; }

    /// The value if it has exactly this type, else null: std::int16_t, LONG, BYTE, VARIANT_BOOL,
    /// BSTR, SAFEARRAY, VARIANT::Error, ComPtr<IDispatch>, ComPtr<IUnknown>, or a pointer for a
    /// reference.
    template <class Type>
    const Type* get() const {
        return std::get_if<Type>(&value_);
    }
    /// What a reference refers to, as a value; any other value as it is.
    VARIANT dereferenced() const;

    friend bool operator==(const VARIANT&, const VARIANT&) = default;

  private:
    std::variant<std::monostate, std::int16_t, LONG, BYTE, VARIANT_BOOL, BSTR, Error,
                 ComPtr<IDispatch>, ComPtr<IUnknown>, SAFEARRAY, VARIANT_BOOL*, LONG*, VARIANT*>
        value_;
};

/// Reads a value as another type; the target stays as it is when that fails. Texts become numbers
/// when they are written as one, and truth values also from "true" and "false" in any case.
/// DISP_E_TYPEMISMATCH when the value doesn't read as that type, DISP_E_OVERFLOW when it doesn't
/// fit.
HRESULT convert(const VARIANT& from, LONG* to);
HRESULT convert(const VARIANT& from, std::int16_t* to);
HRESULT convert(const VARIANT& from, BYTE* to);
HRESULT convert(const VARIANT& from, DWORD* to);
HRESULT convert(const VARIANT& from, VARIANT_BOOL* to);
HRESULT convert(const VARIANT& from, BSTR* to);
HRESULT convert(const VARIANT& from, SAFEARRAY* to);
HRESULT convert(const VARIANT& from, GUID* to);
HRESULT convert(const VARIANT& from, VARIANT* to);
HRESULT convert(const VARIANT& from, ComPtr<IUnknown>* to);

template <class Enum>
requires std::is_enum_v<Enum> HRESULT convert(const VARIANT& from, Enum* to) {
    LONG number = 0;
    const HRESULT result = convert(from, &number);
    if (SUCCEEDED(result)) *to = static_cast<Enum>(number);
    return result;
}

template <class Interface>
HRESULT convert(const VARIANT& from, ComPtr<Interface>* to) {
    ComPtr<IUnknown> object;
    const HRESULT result = convert(from, &object);
    if (FAILED(result)) return result;
    auto wanted = object.template query<Interface>();
    if (object && !wanted) return DISP_E_TYPEMISMATCH;
    *to = std::move(wanted);
    return S_OK;
}

/// The same with the type known only at run time: VT_I2, VT_I4, VT_UI1, VT_BOOL or VT_BSTR.
HRESULT VariantChangeType(const VARIANT& from, VARTYPE type, VARIANT* to);

}  // namespace tovan
