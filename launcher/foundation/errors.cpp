/*
 * Gives errors their names and texts and turns them into result codes. A table translates each
 * domain into words; BR_X uses them as its text until it is given one of its own, and keeps a
 * UTF-8 copy for what(). Whatever changes the text or the domain must renew that copy. The
 * throwing functions at the end fix the domain, so callers pass just a code and its details.
 */
#include "launcher/foundation/errors.h"

#include <algorithm>

#include "launcher/foundation/log.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

struct DomainWords {
    ErrorDomain domain;
    std::u16string_view name;
    std::u16string_view tag;
};

constexpr DomainWords kDomains[] = {
    {"ASer", u"AS_Error", u"AS_Error"},
    {"BRer", u"BR error", u"BRErr"},
    {"DVer", u"DVD error", u"DVDErr"},
    {"EDer", u"Editor error", u"EditorError"},
    {"HDer", u"HD error", u"HDErr"},
    {"MFer", u"File error", u"FileErr"},
    {"OSer", u"OS error", u"OSErr"},
    {"TVer", u"Tovan error", u"TovanErr"},
    // An older name of the same.
    {"SOer", u"Tovan error", u"TovanErr"},
};

// Returns a copy because the words for an unlisted domain are made on the spot. The views in it
// point to literals and outlive it.
DomainWords wordsOf(ErrorDomain domain) {
    const auto* found = std::ranges::find(kDomains, domain, &DomainWords::domain);
    if (found != std::end(kDomains)) return *found;
    return {domain, u"Unknown error", u"UnknownErr"};
}

}  // namespace

std::u16string_view DomainName(ErrorDomain domain) {
    return wordsOf(domain).name;
}

std::u16string_view DomainTag(ErrorDomain domain) {
    return wordsOf(domain).tag;
}

BR_X::BR_X(ErrorDomain domain, int code)
    : domain_(domain), code_(code), narrow_(toUtf8(DomainName(domain))) {
    DebugPrintf(u"EXCEPTION: %s %d\n", DomainName(domain), code);
}

BR_X::BR_X(ErrorDomain domain, int code, std::u16string_view text) : domain_(domain), code_(code) {
    // Must come before the log line, which reads *text_.
    SetText(text);
    DebugPrintf(u"EXCEPTION: %s %s %d\n", *text_, DomainName(domain), code);
}

void BR_X::SetDomain(ErrorDomain domain) {
    domain_ = domain;
    narrow_ = toUtf8(GetText());
}

std::u16string BR_X::GetText() const {
    return text_.value_or(std::u16string(DomainName(domain_)));
}

void BR_X::SetText(std::u16string_view text) {
    // Cuts the text at the first null character, where what() would end for its readers anyway, so
    // both say the same.
    text_ = text.substr(0, text.find(u'\0'));
    narrow_ = toUtf8(*text_);
}

void BR_X::PrependText(std::u16string_view text) {
    // Takes text_ and not GetText(), so that a mere domain name such as "OS error" isn't added as
    // the cause.
    const std::u16string cause = text_.value_or(u"");
    SetText(cause.empty() ? std::u16string(text) : format(u"%s : %s", text, cause));
    SetHasText(true);
}

HRESULT BR_X::result() const noexcept {
    // Comes before the test of the domain, so cancelling is an abort whatever domain it has.
    if (code_ == kCancelled) return E_ABORT;
    // The codes that these two domains add to those of the system are negative.
    const bool isOfSystem = code_ > 0 && (domain_ == "OSer" || domain_ == "MFer");
    return isOfSystem ? HRESULT_FROM_WIN32(static_cast<DWORD>(code_)) : E_FAIL;
}

FileError::FileError(int code, std::u16string path, std::uint64_t position)
    : BR_X("MFer", code), path_(std::move(path)), position_(position) {}

std::u16string TovanWin32Err::GetErrorText() const {
    return systemMessage(code);
}

std::u16string TovanUIErr::GetErrorText() const {
    if (id == -1) return text;
    // The text replaces "%1" in the loaded message: "12" can become "12 KB".
    return FormatMessage(LoadResString(id), {text});
}

void ThrowOSError(int code) {
    throw BR_X("OSer", code);
}

void ThrowBRError(int code) {
    throw BR_X("BRer", code);
}

void ThrowDVDError(int code) {
    throw BR_X("DVer", code);
}

// The text is shown only if the message files don't know the code.
void ThrowDVDErrorText(int code, std::u16string_view text) {
    throw BR_X("DVer", code, text);
}

void ThrowFileError(int code, std::u16string_view path, std::uint64_t position) {
    throw FileError(code, std::u16string(path), position);
}

int ThrowFileErrorIf(int code, std::u16string_view text) {
    // Throws a plain BR_X in the domain of files, so the message has no path or position.
    if (code != 0) throw BR_X("MFer", code, text);
    return 0;
}

}  // namespace tovan::launcher
