#include "launcher/foundation/errors.h"

#include <algorithm>

#include "launcher/foundation/log.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/resources/resources.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kCommon = u"TovanCommonErrMessages.txt";
constexpr std::u16string_view kFiles = u"MOFSErrMessages.txt";
constexpr std::u16string_view kSystem = u"OSErrMessages.txt";
constexpr std::u16string_view kDrives = u"SCSIErrMessages.txt";

constexpr ErrorDomain kDomains[] = {
    {"ASer", u"AS_Error", u"AS_Error", {u"AS_ErrorMessages.txt"}},
    {"BRer", u"BR error", u"BRErr", {u"BRErrMessages.txt"}},
    {"DVer", u"DVD error", u"DVDErr", {u"DVDErrMessages.txt", kCommon, kSystem, kDrives, kFiles}},
    {"EDer", u"Editor error", u"EditorError", {}},
    {"HDer", u"HD error", u"HDErr", {}},
    {"MFer", u"File error", u"FileErr", {kCommon, kFiles, kSystem, kDrives}},
    {"OSer", u"OS error", u"OSErr", {kSystem, kDrives, kCommon}},
    {"TVer", u"Tovan error", u"TovanErr", {kCommon, kFiles, kSystem, kDrives}},
    // An older name of the same.
    {"SOer", u"Tovan error", u"TovanErr", {kCommon, kFiles, kSystem, kDrives}},
};
constexpr ErrorDomain kUnknown{"", u"Unknown error", u"UnknownErr", {}};

}  // namespace

const ErrorDomain& errorDomain(std::string_view id) {
    const auto* found = std::ranges::find(kDomains, id, &ErrorDomain::id);
    return found == std::end(kDomains) ? kUnknown : *found;
}

BR_X::BR_X(std::string_view domain, int code, std::u16string text)
    : domain_(errorDomain(domain)),
      code_(code),
      text_(std::move(text)),
      narrow_(toUtf8(this->text())) {
    if (!text_.empty()) {
        DebugPrintf(u"EXCEPTION: %s %s %d\n", text_, domain_.name, code_);
    } else {
        DebugPrintf(u"EXCEPTION: %s %d\n", domain_.name, code_);
    }
}

void BR_X::PrependText(std::u16string_view text) {
    const std::u16string before = text_.empty() ? u"" : u" : " + text_;
    text_ = std::u16string(text) + before;
    narrow_ = toUtf8(this->text());
    isForUser_ = true;
}

FileError::FileError(int code, std::u16string path, std::uint64_t position)
    : BR_X("MFer", code), path_(std::move(path)), position_(position) {}

std::u16string TovanWin32Err::GetErrorText() const {
    return systemMessage(code);
}

std::u16string TovanUIErr::GetErrorText() const {
    if (id == -1) return text;
    return FormatMessage(LoadString(static_cast<UINT>(id)), {text});
}

}  // namespace tovan::launcher
