#pragma once

#include <unicode/smpdtfmt.h>

#include <memory>

namespace tovan {

/// Writes dates, times or both as ICU's style has them in that country, but always with all digits
/// of the year. Times are written as they are, in no zone of their own.
std::unique_ptr<icu::SimpleDateFormat> dateTimeFormat(icu::DateFormat::EStyle date,
                                                      icu::DateFormat::EStyle time,
                                                      const icu::Locale& locale);

}  // namespace tovan
