#pragma once

#include <compare>
#include <concepts>
#include <memory>
#include <string>
#include <string_view>

namespace tovan::script {

inline constexpr std::size_t kLongestText = 16 << 20;

/// A text or a name. It never changes, so copies share its characters.
class Text {
  public:
    Text() = default;
    /// Throws a ScriptError when it would be too long.
    template <std::convertible_to<std::u16string_view> Characters>
    Text(const Characters& characters) : Text(std::u16string_view(characters), {}) {}

    static Text joined(const Text& a, const Text& b);
    /// The functions for bytes can make a text that ends in the middle of a character.
    static Text ofBytes(std::string_view bytes);

    /// Without such a half.
    std::u16string_view view() const { return {characters_.get(), byteCount_ / sizeof(char16_t)}; }
    operator std::u16string_view() const { return view(); }
    std::u16string str() const { return std::u16string(view()); }
    /// As a little-endian machine keeps them.
    std::string_view bytes() const {
        return {reinterpret_cast<const char*>(characters_.get()), byteCount_};
    }
    std::size_t size() const { return view().size(); }
    bool empty() const { return byteCount_ == 0; }

    template <std::convertible_to<std::u16string_view> Other>
    friend bool operator==(const Text& a, const Other& b) {
        return a.view() == std::u16string_view(b);
    }
    template <std::convertible_to<std::u16string_view> Other>
    friend std::strong_ordering operator<=>(const Text& a, const Other& b) {
        return a.view() <=> std::u16string_view(b);
    }

  private:
    Text(std::u16string_view characters, std::nullptr_t);
    Text(std::string_view first, std::string_view second);

    std::shared_ptr<const char16_t[]> characters_;
    std::size_t byteCount_ = 0;
};

}  // namespace tovan::script
