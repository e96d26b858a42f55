#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
struct xml_node_struct;
}

namespace tovan {

struct XMLTree;

enum class XMLNodeType {
    none = 0,
    element = 1,
    text = 3,
    processingInstruction = 7,
    comment = 8,
    document = 9,
};

struct XMLAttribute {
    std::u16string name;
    std::u16string value;

    friend bool operator==(const XMLAttribute&, const XMLAttribute&) = default;
};

/// A piece of an XML document. Copies refer to the same piece and keep the whole document alive; a
/// piece that was replaced can still be read. None has no name, no attributes and no children.
class XMLNode {
  public:
    XMLNode() = default;

    explicit operator bool() const { return node_ != nullptr; }
    friend bool operator==(const XMLNode&, const XMLNode&) = default;

    XMLNodeType type() const;
    std::u16string name() const;
    /// What a text or a comment says.
    std::u16string value() const;
    std::optional<std::u16string> attribute(std::u16string_view name) const;
    /// In the order in which they were written.
    std::vector<XMLAttribute> attributes() const;
    void setAttribute(std::u16string_view name, std::u16string_view value) const;

    std::vector<XMLNode> children() const;
    /// Adds a new element behind the other children.
    XMLNode appendElement(std::u16string_view name) const;
    /// Adds a copy of a node of any document, with all that it holds.
    XMLNode appendCopy(const XMLNode& original) const;
    /// Puts copies of any number of nodes in the place of a child; false when it is no child of
    /// this node.
    bool replaceChild(const XMLNode& child, std::span<const XMLNode> originals) const;

    /// The nodes that an XPath such as "//fonts/*" or "Toolbar[@id = "main"]" selects, in document
    /// order. A path that means nothing throws a _com_error.
    std::vector<XMLNode> selectNodes(std::u16string_view path) const;
    /// The first of them, or none.
    XMLNode selectSingleNode(std::u16string_view path) const;

  private:
    friend class XMLDocument;

    XMLNode(std::shared_ptr<XMLTree> tree, pugi::xml_node_struct* node)
        : tree_(std::move(tree)), node_(node) {}
    XMLNode at(pugi::xml_node_struct* node) const {
        return node ? XMLNode(tree_, node) : XMLNode();
    }

    std::shared_ptr<XMLTree> tree_;
    pugi::xml_node_struct* node_ = nullptr;
};

/// Why a text is no XML. Lines and characters count from 1.
struct XMLParseError {
    int code = 0;
    std::u16string reason;
    int line = 0;
    int position = 0;
};

/// A whole document; as a node it holds the root element. White space between elements is left out.
class XMLDocument : public XMLNode {
  public:
    /// Replaces the document. What cannot be read leaves none, with the reason in parseError().
    /// Bytes are read in the encoding that they declare.
    bool load(std::span<const std::byte> data);
    bool load(std::u16string_view text);
    const XMLParseError& parseError() const { return error_; }

    XMLNode documentElement() const;

  private:
    bool fail(int code, const char* reason, std::string_view source, std::size_t offset);

    XMLParseError error_;
};

}  // namespace tovan
