/*
 * Puts the mark for a damaged disc behind a stem and cuts off an earlier one first, so that marks
 * do not pile up.
 */
#include "outside/recorder/images/damaged_name.h"

namespace tovan::recorder {

namespace {

constexpr std::string_view kMark = " (damaged";

/// Where the mark begins, or the end of the name.
std::size_t markIn(std::string_view stem) {
    const std::size_t at = stem.rfind(kMark);
    if (at == stem.npos || !stem.ends_with(')')) return stem.size();
    const std::string_view number = stem.substr(at + kMark.size());
    // "a (damaged 2)" is cut to "a", but "a (damaged box)" stays whole.
    return number.find_first_not_of(" 0123456789)") == number.npos ? at : stem.size();
}

}  // namespace

std::string damagedName(const std::string& stem, int number) {
    return stem.substr(0, markIn(stem)).append(kMark) +
           (number > 1 ? ' ' + std::to_string(number) : "") + ')';
}

}  // namespace tovan::recorder
