/*
 * Cuts the XML of a skin down to its limits and finds elements in it by comparing names. Pruning
 * changes the document in place and remembers whether anything went. The two searches only read,
 * and give an empty node when nothing fits.
 */
#include "launcher/skin/skin_document.h"

#include "launcher/skin/skin_limits.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

class Pruning {
  public:
    // The root is level 1 and its children come with depth 1, so the deepest that stay have depth
    // 15 and lie on level 16.
    void visit(const XMLNode& parent, int depth, bool holdsViews) {
        for (const XMLNode& child : parent.children()) {
            // Each child of a definition starts a new count, so one view that is too large does
            // not use up the share of the next.
            if (holdsViews) ofView_ = 0;
            if (depth < skin_limit::kDepth && all_ < skin_limit::kElements &&
                ofView_ < skin_limit::kElementsOfView) {
                ++all_;
                ++ofView_;
                // An include may be a whole skin again.
                visit(child, depth + 1, holdsViews && child.name() == u"TovanSkinDefinition");
            } else {
                // The whole subtree goes and is not visited.
                parent.replaceChild(child, {});
                hasCut_ = true;
            }
        }
    }
    bool hasCut() const { return hasCut_; }

  private:
    int all_ = 0;
    int ofView_ = 0;
    bool hasCut_ = false;
};

}  // namespace

bool keepToLimits(const XMLDocument& document) {
    Pruning pruning;
    pruning.visit(document.documentElement(), 1, true);
    return !pruning.hasCut();
}

XMLNode findByTags(const XMLNode& from, std::span<const std::u16string_view> tags) {
    if (tags.empty()) return from;
    for (const XMLNode& child : from.children()) {
        if (child.type() != XMLNodeType::element || child.name() != tags.front()) continue;
        // A child without the remaining tags does not end the search: the next one of the same
        // name is tried.
        if (const XMLNode found = findByTags(child, tags.subspan(1))) return found;
    }
    return {};
}

XMLNode findPage(const XMLNode& owner, std::u16string_view path) {
    const std::u16string_view tag = path.substr(0, path.find(u'['));
    const std::u16string_view choice = path.substr(tag.size());
    int number = 0;
    for (const XMLNode& child : owner.children()) {
        if (child.type() != XMLNodeType::element || child.name() != tag) continue;
        const std::u16string id = child.attribute(u"id").value_or(u"");
        // The number counts only children of this tag, from 1: "tag[2]" fits when it reaches 2.
        if (choice.empty() || choice == format(u"[%d]", ++number) ||
            choice == format(u"[@id='%s']", id) || choice == format(u"[@id=\"%s\"]", id)) {
            return XMLAttributeParser(child).GetBool(u"preCreate", true) ? XMLNode() : child;
        }
    }
    return {};
}

}  // namespace tovan::launcher
