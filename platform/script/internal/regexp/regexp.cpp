#include "platform/script/internal/regexp/regexp.h"

#include "platform/base/text.h"
#include "platform/script/internal/objects/collection.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

class Match final : public Object {
  public:
    Match(const RegExpSearch& found, List<Value> groups)
        : firstIndex_(static_cast<LONG>(found.begin())),
          value_(found.group(0)),
          subMatches_(makeShared<Collection>(u"SubMatches", std::move(groups))) {}

    Text typeName() const override { return u"Match"; }
    Value call(const Text& member, Arguments arguments) override {
        if (member.empty() || member == u"value") return value_;
        if (member == u"firstindex") return firstIndex_;
        if (member == u"length") return static_cast<LONG>(value_.size());
        if (member != u"submatches") failMember(member);
        return arguments.empty() ? Value(subMatches_) : subMatches_->call({}, arguments);
    }

  private:
    const LONG firstIndex_;
    const Text value_;
    const ObjectPtr subMatches_;
};

ObjectPtr matchOf(const RegExpSearch& found) {
    List<Value> groups;
    for (int i = 1; i <= found.groupCount(); ++i) groups.push_back(Text(found.group(i)));
    return makeShared<Match>(found, std::move(groups));
}

struct Insert {
    std::u16string_view text;
    /// Of what stands for it.
    std::size_t length;
};

/// "$1" to "$99", "$&", "$`", "$'" and "$$" stand for something, all else for itself.
Insert insertAt(std::u16string_view replacement, const RegExpSearch& found,
                std::u16string_view text) {
    if (replacement.starts_with(u"$$")) return {u"$", 2};
    if (replacement.starts_with(u"$&")) return {found.group(0), 2};
    if (replacement.starts_with(u"$`")) return {text.substr(0, found.begin()), 2};
    if (replacement.starts_with(u"$'")) return {text.substr(found.end()), 2};
    for (const std::size_t digits : {2, 1}) {
        const std::u16string_view number = replacement.substr(1, digits);
        const bool isGroup = replacement.front() == u'$' && number.size() == digits &&
                             number.find_first_not_of(u"0123456789") == number.npos;
        const LONG group = isGroup ? wcstol(number) : 0;
        if (group > 0 && group <= found.groupCount()) return {found.group(group), 1 + digits};
    }
    return {replacement.substr(0, 1), 1};
}

}  // namespace

bool* RegExp::optionNamed(const Text& member) {
    return member == u"global"       ? &options_.global
           : member == u"ignorecase" ? &options_.ignoreCase
           : member == u"multiline"  ? &options_.multiline
                                     : nullptr;
}

void RegExp::put(const Text& member, Arguments, const Value& value) {
    if (bool* const option = optionNamed(member))
        *option = truthOf(value);
    else if (member == u"pattern")
        pattern_ = textOf(value);
    else
        failMember(member);
}

Value RegExp::call(const Text& member, Arguments arguments) {
    if (const bool* const option = optionNamed(member)) return *option;
    if (member == u"pattern") return pattern_;
    if (member == u"test") return searchIn(textOf(arguments[0])).next();
    if (member == u"execute") return execute(textOf(arguments[0]));
    if (member == u"replace") return replace(textOf(arguments[0]), textOf(arguments[1]));
    failMember(member);
}

Value RegExp::execute(const Text& text) const {
    RegExpSearch search = searchIn(text);
    List<Value> matches;
    while ((options_.global || matches.empty()) && search.next())
        matches.push_back(matchOf(search));
    return makeShared<Collection>(u"Matches", std::move(matches));
}

Value RegExp::replace(const Text& text, const Text& replacement) const {
    RegExpSearch search = searchIn(text);
    std::u16string result;
    std::size_t done = 0;
    for (bool isFirst = true; (options_.global || isFirst) && search.next(); isFirst = false) {
        result.append(text.view(), done, search.begin() - done);
        for (std::u16string_view rest = replacement; !rest.empty();) {
            const Insert insert = insertAt(rest, search, text);
            result += insert.text;
            rest.remove_prefix(insert.length);
            if (result.size() > kLongestText) fail(Fault::textTooLong);
        }
        done = search.end();
    }
    return Text(result.append(text.view(), done));
}

}  // namespace tovan::script
