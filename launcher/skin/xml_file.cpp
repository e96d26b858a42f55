#include "launcher/skin/xml_file.h"

#include "launcher/foundation/log.h"
#include "launcher/skin/skin_document.h"
#include "launcher/skin/skin_limits.h"
#include "platform/base/code_page.h"

namespace tovan::launcher {

XMLFile::XMLFile(ref_ptr<ZipFile> package, std::u16string folder)
    : package_(std::move(package)), folder_(std::move(folder)) {}

bool XMLFile::Load(std::u16string_view entry) {
    document_ = {};
    const auto content = package_->ReadEntry(entry, skin_limit::kXmlSize);
    if (!content) return false;
    const std::u16string path = folder_ + u'\\' + std::u16string(entry);
    // Old skins are written in the code page of their authors and don't say so.
    const std::string_view bytes(reinterpret_cast<const char*>(content->data()), content->size());
    if (document_.load(*content) || document_.load(fromAnsi(bytes))) {
        if (keepToLimits(document_)) return true;
        LogMessage(u"%s: Elements past the limits are left out", path);
        // A document keeps what was taken out of it, and every search would walk through that.
        const XMLNode root = document_.documentElement();
        document_.load(u"<empty/>");
        document_.replaceChild(document_.documentElement(), {&root, 1});
        return true;
    }
    const XMLParseError& error = document_.parseError();
    LogMessage(u"XML parsing error: %s Code = 0x%x Source = Line : %i; Char : %i : %s", path,
               error.code, error.line, error.position, error.reason);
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
