#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/base/time.h"
#include "platform/base/types.h"

namespace tovan::script {

/// How a script writes dates and numbers, and in which order it reads dates: as the user does,
/// until SetLocale changes it.
class ScriptLocale {
  public:
    ScriptLocale();
    /// By its number (LCID), which is 0 for the user's own, or by a name such as "de-ch". Nothing
    /// when there is none.
    static std::optional<ScriptLocale> find(DWORD id);
    static std::optional<ScriptLocale> find(std::u16string_view name);

    DWORD id() const { return id_; }

    enum class DateStyle { longDate, shortDate, longTime };
    std::u16string date(const SYSTEMTIME& date, DateStyle style) const;

    enum class NumberKind { plain, currency, percent };
    struct NumberStyle {
        NumberKind kind = NumberKind::plain;
        /// What is missing is as usual here.
        std::optional<int> decimals;
        std::optional<bool> leadingZero;
        std::optional<bool> parentheses;
        std::optional<bool> groups;
    };
    std::u16string number(double number, const NumberStyle& style) const;

    /// From 1 for January, and from 1 for Sunday.
    std::u16string monthName(int month, bool isShort) const;
    std::u16string weekdayName(int day, bool isShort) const;
    int firstWeekday() const;

    /// "d", "m" and "y" as a date in digits has them.
    std::u16string dateOrder() const;

  private:
    struct DateFormats;

    ScriptLocale(std::string name, DWORD id);

    /// As ICU has it.
    std::string name_;
    DWORD id_ = 0;
    std::shared_ptr<const DateFormats> dates_;
};

}  // namespace tovan::script
