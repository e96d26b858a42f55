#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <utility>

#include "platform/base/types.h"

namespace tovan {

/// Text that components give to each other. It may hold any character, NUL among them; an absent
/// text is an empty one.
class BSTR {
  public:
    constexpr BSTR() = default;
    constexpr BSTR(std::nullptr_t) {}
    BSTR(const char16_t* text) : BSTR(text ? std::u16string_view(text) : std::u16string_view()) {}
    template <std::convertible_to<std::u16string_view> Text>
    BSTR(const Text& text) : raw_(allocate(text)) {}
    BSTR(const BSTR& other) : raw_(allocate(other)) {}
    BSTR(BSTR&& other) noexcept : raw_(other.detach()) {}
    ~BSTR();
    BSTR& operator=(BSTR other) noexcept {
        std::swap(raw_, other.raw_);
        return *this;
    }

    operator std::u16string_view() const { return read(raw_); }
    std::u16string_view view() const { return read(raw_); }
    std::u16string str() const { return std::u16string(view()); }
    std::size_t size() const { return view().size(); }
    bool empty() const { return view().empty(); }

    template <std::convertible_to<std::u16string_view> Text>
    friend bool operator==(const BSTR& a, const Text& b) {
        return a.view() == std::u16string_view(b);
    }

    // The raw form is what travels where only a number fits, such as a message parameter: the
    // characters, a NUL, and in the four bytes before them the length in bytes. Null is empty.
    static std::u16string_view read(const char16_t* raw);
    const char16_t* raw() const { return raw_; }
    /// Gives the text away; who gets it attaches it.
    char16_t* detach() { return std::exchange(raw_, nullptr); }
    static BSTR attach(char16_t* raw) {
        BSTR text;
        text.raw_ = raw;
        return text;
    }

  private:
    /// Throws E_OUTOFMEMORY as a _com_error.
    static char16_t* allocate(std::u16string_view text);

    char16_t* raw_ = nullptr;
};

}  // namespace tovan
