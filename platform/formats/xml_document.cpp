#include "platform/formats/xml_document.h"

#include <algorithm>
#include <pugixml.hpp>

#include "platform/base/code_page.h"
#include "platform/base/com_error.h"
#include "platform/base/text.h"

namespace tovan {

struct XMLTree {
    pugi::xml_document document;
    /// An element at the document's end that keeps what was replaced, as somebody may still hold
    /// it. Readers of the document never see it.
    pugi::xml_node attic;

    bool inAttic(pugi::xml_node node) const {
        while (node && node != attic) node = node.parent();
        return attic && node;
    }
};

XMLNodeType XMLNode::type() const {
    switch (pugi::xml_node(node_).type()) {
        case pugi::node_document:
            return XMLNodeType::document;
        case pugi::node_element:
            return XMLNodeType::element;
        case pugi::node_pcdata:
        case pugi::node_cdata:
            return XMLNodeType::text;
        case pugi::node_comment:
            return XMLNodeType::comment;
        case pugi::node_pi:
        case pugi::node_declaration:
            return XMLNodeType::processingInstruction;
        default:
            return XMLNodeType::none;
    }
}

std::u16string XMLNode::name() const {
    return fromUtf8(pugi::xml_node(node_).name());
}

std::u16string XMLNode::value() const {
    return fromUtf8(pugi::xml_node(node_).value());
}

std::optional<std::u16string> XMLNode::attribute(std::u16string_view name) const {
    const pugi::xml_attribute found = pugi::xml_node(node_).attribute(toUtf8(name).c_str());
    return found ? std::optional(fromUtf8(found.value())) : std::nullopt;
}

std::vector<XMLAttribute> XMLNode::attributes() const {
    std::vector<XMLAttribute> attributes;
    for (const pugi::xml_attribute& attribute : pugi::xml_node(node_).attributes()) {
        attributes.push_back({fromUtf8(attribute.name()), fromUtf8(attribute.value())});
    }
    return attributes;
}

void XMLNode::setAttribute(std::u16string_view name, std::u16string_view value) const {
    pugi::xml_node node(node_);
    const std::string key = toUtf8(name);
    pugi::xml_attribute attribute = node.attribute(key.c_str());
    if (!attribute) attribute = node.append_attribute(key.c_str());
    attribute.set_value(toUtf8(value).c_str());
}

std::vector<XMLNode> XMLNode::children() const {
    std::vector<XMLNode> children;
    for (const pugi::xml_node& child : pugi::xml_node(node_)) {
        if (child != tree_->attic) children.push_back(at(child.internal_object()));
    }
    return children;
}

XMLNode XMLNode::appendElement(std::u16string_view name) const {
    return at(pugi::xml_node(node_).append_child(toUtf8(name).c_str()).internal_object());
}

XMLNode XMLNode::appendCopy(const XMLNode& original) const {
    return at(pugi::xml_node(node_).append_copy(pugi::xml_node(original.node_)).internal_object());
}

bool XMLNode::replaceChild(const XMLNode& child, std::span<const XMLNode> originals) const {
    pugi::xml_node parent(node_);
    const pugi::xml_node old(child.node_);
    if (!parent || !old || old.parent() != parent) return false;
    for (const XMLNode& original : originals) {
        parent.insert_copy_before(pugi::xml_node(original.node_), old);
    }
    if (!tree_->attic) tree_->attic = tree_->document.append_child("replaced");
    tree_->attic.append_move(old);
    return true;
}

std::vector<XMLNode> XMLNode::selectNodes(std::u16string_view path) const {
    if (!node_) throw _com_error(E_POINTER);
    const pugi::xml_node context(node_);
    try {
        pugi::xpath_node_set found = context.select_nodes(toUtf8(path).c_str());
        found.sort();
        std::vector<XMLNode> nodes;
        for (const pugi::xpath_node& hit : found) {
            if (!hit.node() || tree_->inAttic(hit.node()) != tree_->inAttic(context)) continue;
            nodes.push_back(at(hit.node().internal_object()));
        }
        return nodes;
    } catch (const pugi::xpath_exception& error) {
        throw _com_error(E_INVALIDARG, fromUtf8(error.what()));
    }
}

XMLNode XMLNode::selectSingleNode(std::u16string_view path) const {
    const std::vector<XMLNode> nodes = selectNodes(path);
    return nodes.empty() ? XMLNode() : nodes.front();
}

namespace {

/// The name of the encoding that XML data is in.
std::string encodingOf(std::string_view data) {
    if (data.starts_with("\xFF\xFE") || data.starts_with("\xFE\xFF")) return "UTF-16";
    const std::string_view declaration = data.substr(0, std::min(data.find("?>"), data.size()));
    const std::size_t name =
        declaration.starts_with("<?xml") ? declaration.find("encoding") : declaration.npos;
    if (name == declaration.npos) return "UTF-8";
    const std::size_t start = declaration.find_first_of("\"'", name);
    if (start == declaration.npos) return "UTF-8";
    const std::size_t end = declaration.find(declaration[start], start + 1);
    return std::string(declaration.substr(start + 1, end - start - 1));
}

}  // namespace

bool XMLDocument::load(std::span<const std::byte> data) {
    std::string_view bytes(reinterpret_cast<const char*>(data.data()), data.size());
    const std::u16string text = decodeText(bytes, encodingOf(bytes).c_str());
    if (bytes.empty()) return load(text);
    const std::string source = toUtf8(text);
    return fail(pugi::status_bad_pcdata, "The characters do not fit the encoding", source,
                source.size());
}

bool XMLDocument::load(std::u16string_view text) {
    const std::string source = toUtf8(text);
    auto tree = std::make_shared<XMLTree>();
    // As a fragment, text beside the root element shows instead of being skipped.
    const unsigned options =
        pugi::parse_default | pugi::parse_comments | pugi::parse_pi | pugi::parse_fragment;
    const pugi::xml_parse_result result =
        tree->document.load_buffer(source.data(), source.size(), options, pugi::encoding_utf8);
    if (!result) {
        return fail(result.status, result.description(), source,
                    static_cast<std::size_t>(std::max<std::ptrdiff_t>(result.offset, 0)));
    }
    bool hasRoot = false;
    for (const pugi::xml_node& node : tree->document) {
        const bool element = node.type() == pugi::node_element;
        if (node.type() == pugi::node_pcdata || (element && hasRoot)) {
            const auto start = static_cast<std::size_t>(node.offset_debug());
            return fail(pugi::status_bad_end_element, "Something stands beside the root element",
                        source, source.find_first_not_of(" \t\r\n", start));
        }
        hasRoot = hasRoot || element;
    }
    if (!hasRoot) {
        return fail(pugi::status_no_document_element, "There is no root element", source,
                    source.size());
    }
    error_ = {};
    pugi::xml_node_struct* const root = tree->document.internal_object();
    static_cast<XMLNode&>(*this) = XMLNode(std::move(tree), root);
    return true;
}

bool XMLDocument::fail(int code, const char* reason, std::string_view source, std::size_t offset) {
    static_cast<XMLNode&>(*this) = {};
    const std::string_view before = source.substr(0, offset);
    const std::string_view line = before.substr(before.rfind('\n') + 1);
    error_ = {.code = code,
              .reason = fromUtf8(reason),
              .line = static_cast<int>(std::ranges::count(before, '\n')) + 1,
              .position = static_cast<int>(fromUtf8(line).size()) + 1};
    return false;
}

XMLNode XMLDocument::documentElement() const {
    return *this ? selectSingleNode(u"*") : XMLNode();
}

}  // namespace tovan
