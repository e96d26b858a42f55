/*
 * Replaces the includes one by one and searches the document anew after each, until none is left
 * or a limit is passed. Includes that arrive inside a part are thus found without recursion. The
 * sums run over all parts together.
 */
#include "launcher/skin/skin_includes.h"

#include "launcher/foundation/log.h"
#include "launcher/skin/skin_limits.h"

namespace tovan::launcher {
namespace {

int depthOf(XMLNode node) {
    int depth = 0;
    while ((node = node.selectSingleNode(u".."))) ++depth;
    return depth;
}

}  // namespace

void expandIncludes(const XMLDocument& skin, const ref_ptr<ZipFile>& package,
                    const std::u16string& folder) {
    const XMLNode definition = skin.selectSingleNode(u"//TovanSkinDefinition");
    std::uint64_t length = 0;
    std::size_t nodes = 0;
    for (int parts = 0;; ++parts) {
        // A direct include is expected in this definition. One in an inner definition is not its
        // child, so the replacement below fails and ends a loop that would find the same include
        // for ever.
        XMLNode parent = definition;
        XMLNode include = skin.selectSingleNode(u"//TovanSkinDefinition/include");
        if (!include) {
            // Windows can take their children from files, too.
            include = skin.selectSingleNode(u"//TovanSkinDefinition//include");
            if (include) parent = include.selectSingleNode(u"..");
        }
        if (!include) return;
        const std::u16string entry = include.attribute(u"file").value_or(std::u16string());
        // Added before loading, and again each time an entry is named: three includes of 400 KB
        // exceed the 1 MB of kXmlSize.
        length += package->sizeOf(entry);
        // A part may include itself.
        if (parts == skin_limit::kIncludes || length > skin_limit::kXmlSize ||
            nodes > skin_limit::kElements || depthOf(include) > skin_limit::kDepth) {
            LogMessage(u"%s\\%s: The skin includes too much", folder, entry);
            return;
        }
        XMLFile part(package, folder);
        // Stays empty when loading fails. The include is removed all the same, or the next search
        // would find it again.
        std::vector<XMLNode> root;
        if (part.Load(entry)) {
            root.push_back(part.GetDocument().documentElement());
            nodes += part.GetDocument().selectNodes(u"//node()").size();
        }
        // Those in a part that is a whole skin again stay as they are.
        if (!parent.replaceChild(include, root)) return;
    }
}

}  // namespace tovan::launcher
