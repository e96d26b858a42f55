#pragma once

#include <functional>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// Adds files, and folders with all that they hold, to a list. Folders that meet are joined. What
/// cannot be added the list remembers as left out.
class TreeAdder final : private TreeVisitor {
  public:
    enum class Links { kept, reported };
    /// A name is taken: by what, where, and which source wants it.
    using AskToReplace = std::function<ReplaceResultType(const recorder::CatalogEntry& existing,
                                                         const std::u16string& mediaPath,
                                                         const std::u16string& source)>;

    TreeAdder(FileList& files, Links links, AskToReplace ask)
        : files_(files), links_(links), ask_(std::move(ask)) {}

    /// The source is the host's path.
    void add(const std::string& source, std::u16string mediaPath);

  private:
    bool enter(const TreeEntry& folder) override;
    void leave() override { folders_.pop_back(); }
    void meet(const TreeEntry& entry) override;
    bool isCancelled() const override { return answer_ == RRT_Cancel; }

    std::u16string pathOf(const TreeEntry& entry) const;
    bool place(const std::u16string& path, const TreeEntry& entry);

    FileList& files_;
    const Links links_;
    const AskToReplace ask_;
    ReplaceResultType answer_ = RRT_No;
    /// On the disc: the place of the source, and the folders that the walk is in.
    std::u16string top_;
    std::vector<std::u16string> folders_;
};

}  // namespace tovan::engine
