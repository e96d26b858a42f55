#pragma once

#include <ranges>
#include <span>
#include <variant>
#include <vector>

#include "platform/com/bstr.h"
#include "platform/com/variant_type.h"

namespace tovan {

/// A row of texts, numbers or bytes that components give to each other.
///
///     for (const BSTR& path : files.elements<BSTR>()) add(path);
class SAFEARRAY {
  public:
    /// No texts.
    SAFEARRAY() = default;
    SAFEARRAY(std::vector<BSTR> texts) : elements_(std::move(texts)) {}
    SAFEARRAY(std::vector<LONG> numbers) : elements_(std::move(numbers)) {}
    SAFEARRAY(std::vector<BYTE> bytes) : elements_(std::move(bytes)) {}
    /// From texts of any kind.
    template <std::ranges::forward_range Texts>
    requires std::convertible_to<std::ranges::range_reference_t<Texts>, std::u16string_view>
    SAFEARRAY(const Texts& texts)
        : elements_(std::vector<BSTR>(std::ranges::begin(texts), std::ranges::end(texts))) {}

    /// VT_BSTR, VT_I4 or VT_UI1.
    VARTYPE elementType() const {
        constexpr VARTYPE types[] = {VT_BSTR, VT_I4, VT_UI1};
        return types[elements_.index()];
    }
    std::size_t size() const {
        return std::visit([](const auto& elements) { return elements.size(); }, elements_);
    }
    bool empty() const { return size() == 0; }

    /// Empty when the elements have another type.
    template <class Element>
    std::span<const Element> elements() const {
        const auto* elements = std::get_if<std::vector<Element>>(&elements_);
        return elements ? std::span<const Element>(*elements) : std::span<const Element>();
    }

    friend bool operator==(const SAFEARRAY&, const SAFEARRAY&) = default;

  private:
    std::variant<std::vector<BSTR>, std::vector<LONG>, std::vector<BYTE>> elements_;
};

}  // namespace tovan
