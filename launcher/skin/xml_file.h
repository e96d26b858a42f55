#pragma once

#include <string>
#include <string_view>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/zip_file.h"
#include "platform/formats/xml_document.h"

namespace tovan::launcher {

/// An XML document out of a skin package.
class XMLFile {
  public:
    /// `folder` is where the package stands, for messages.
    XMLFile(ref_ptr<ZipFile> package, std::u16string folder = {});

    /// Reads the package entry. False when the package lacks it or it is no XML; the log then tells
    /// the place, and the document before is gone.
    bool Load(std::u16string_view entry);

    /// None before the first load.
    const XMLDocument& GetDocument() const { return document_; }
    /// The first node in document order that the path selects; none when there is none.
    XMLNode SelectSingleNode(std::u16string_view path) const;
    /// Adds a copy of the root element to a node of any document.
    void AppendTo(const XMLNode& target) const { CopyChildren(target, document_); }
    /// Adds copies of the elements in `source`, with all that they hold, to `target`.
    static void CopyChildren(const XMLNode& target, const XMLNode& source);

    const std::u16string& folder() const { return folder_; }

  protected:
    ref_ptr<ZipFile> package_;
    std::u16string folder_;

  private:
    XMLDocument document_;
};

}  // namespace tovan::launcher
