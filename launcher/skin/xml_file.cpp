#include "launcher/skin/xml_file.h"

#include "launcher/foundation/log.h"
#include "platform/base/code_page.h"

namespace tovan::launcher {
namespace {

/// A parsed document takes many times the room of its text.
constexpr std::uint32_t kLongestText = 8u << 20;

}  // namespace

XMLFile::XMLFile(ref_ptr<ZipFile> package, std::u16string folder)
    : package_(std::move(package)), folder_(std::move(folder)) {}

bool XMLFile::Load(std::u16string_view entry) {
    document_ = {};
    const auto content = package_->ReadEntry(entry, kLongestText);
    if (!content) return false;
    if (document_.load(*content)) return true;
    // Old skins are written in the code page of their authors and don't say so.
    const std::string_view bytes(reinterpret_cast<const char*>(content->data()), content->size());
    if (document_.load(fromAnsi(bytes))) return true;
    const XMLParseError& error = document_.parseError();
    LogMessage(u"XML parsing error: %s Code = 0x%x Source = Line : %i; Char : %i : %s",
               folder_ + u'\\' + std::u16string(entry), error.code, error.line, error.position,
               error.reason);
    return false;
}

XMLNode XMLFile::SelectSingleNode(std::u16string_view path) const {
    return document_.selectSingleNode(path);
}

void XMLFile::CopyChildren(const XMLNode& target, const XMLNode& source) {
    for (const XMLNode& child : source.children()) {
        if (child.type() == XMLNodeType::element) target.appendCopy(child);
    }
}

}  // namespace tovan::launcher
