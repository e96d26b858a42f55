#include "launcher/core/tasks/outcome_text.h"

#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

/// A longer one is no headline.
constexpr std::size_t kLongestHeadline = 200;

/// A name may hold anything that looks like the end of a sentence. The quotation mark that opens in
/// English closes in German.
class Quotation {
  public:
    void pass(char16_t c) {
        if (c == closing_) {
            closing_ = 0;
        } else if (!closing_) {
            closing_ = c == u'„' ? u'“' : c == u'“' ? u'”' : u'\0';
        }
    }
    bool isOpen() const { return closing_ != 0; }

  private:
    char16_t closing_ = 0;
};

/// Not a digit, as in "Vol. 2".
bool beginsSentence(std::u16string_view text) {
    const std::u16string_view first = text.substr(0, 1);
    return first == u"“" || first == u"„" || toLower(first) != first;
}

std::size_t endOfSentence(std::u16string_view line) {
    constexpr std::u16string_view kMarks = u".!?";
    Quotation quotation;
    for (std::size_t at = 0; at < line.size(); ++at) {
        quotation.pass(line[at]);
        if (quotation.isOpen() || kMarks.find(line[at]) == kMarks.npos) continue;
        const std::u16string_view rest = line.substr(at + 1);
        if (rest.starts_with(u' ') && beginsSentence(rest.substr(1))) return at + 1;
    }
    return line.size();
}

}  // namespace

OutcomeText outcomeText(std::u16string_view text) {
    text = trim(text);
    const std::size_t end = endOfSentence(text.substr(0, text.find_first_of(u"\r\n")));
    if (end > kLongestHeadline) return {{}, std::u16string(text)};
    std::u16string_view headline = text.substr(0, end);
    if (headline.ends_with(u'.')) headline.remove_suffix(1);
    return {std::u16string(headline), std::u16string(trim(text.substr(end)))};
}

}  // namespace tovan::launcher
