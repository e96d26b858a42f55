#pragma once

#include <string>
#include <string_view>

#include "launcher/foundation/ref_ptr.h"
#include "platform/formats/xml_document.h"

namespace tovan {

class ZipFile;

/// An XML document out of a skin package.
class XMLFile {
  public:
    explicit XMLFile(ref_ptr<ZipFile> package, std::u16string folder = {});
    virtual ~XMLFile() = default;

    /// Parses the package entry. What is not well-formed is logged with its place and gives false;
    /// the document before is gone then.
    bool Load(std::u16string_view entry);

    const XMLDocument& GetDocument() const { return document_; }
    /// The first node in document order that the path selects; none when there is none.
    XMLNode SelectSingleNode(std::u16string_view path) const;
    /// Appends deep copies of the source's element children.
    static void CopyChildren(XMLNode target, const XMLNode& source);

  protected:
    ref_ptr<ZipFile> package_;
    std::u16string folder_;
    XMLDocument document_;
};

}  // namespace tovan
