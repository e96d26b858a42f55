/*
 * Builds an ICU formatter for a country's style and then edits its pattern.
 */
#include "platform/base/date_time_format.h"

namespace tovan {

std::unique_ptr<icu::SimpleDateFormat> dateTimeFormat(icu::DateFormat::EStyle date,
                                                      icu::DateFormat::EStyle time,
                                                      const icu::Locale& locale) {
    std::unique_ptr<icu::SimpleDateFormat> format(dynamic_cast<icu::SimpleDateFormat*>(
        icu::DateFormat::createDateTimeInstance(date, time, locale)));
    if (!format) throw std::bad_alloc();
    icu::UnicodeString pattern;
    format->toPattern(pattern);
    // "M/d/yy" becomes "M/d/yyyy". Without the check, "yyyy" would count as two "yy" and double.
    if (pattern.indexOf(u"yyyy") < 0) pattern.findAndReplace(u"yy", u"yyyy");
    // The narrow space before "PM" looks like any other, but no search finds it.
    pattern.findAndReplace(u"\u202F", u" ");
    format->applyPattern(pattern);
    // GMT adds no offset, so 14:00 given as GMT is written as 14:00.
    format->setTimeZone(*icu::TimeZone::getGMT());
    return format;
}

}  // namespace tovan
