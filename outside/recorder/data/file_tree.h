#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "outside/recorder/values.h"

namespace tovan::recorder {

/// What shall be on a data disc. Nothing of the files themselves is read here. Paths are those of
/// the disc, with slashes, beginning with one. Names that differ only in case are two names.
class FileTree {
  public:
    struct Node;
    using Nodes = std::map<std::string, Node, std::less<>>;

    /// Half a million of them must fit into little memory, so the path is kept in two parts: many
    /// files share a folder, and most are called on the disc what they are called there.
    struct Node {
        const std::string* sourceFolder = nullptr;
        std::unique_ptr<std::string> sourceName;
        std::unique_ptr<Nodes> children;
        std::uint64_t size = 0;
        /// 100-nanosecond steps since 1601, UTC.
        std::uint64_t lastWrite = 0;
        /// Where the content of a file lies that an earlier session recorded; 0 without any.
        std::uint32_t block = 0;
        std::uint16_t attributes = 0;
        /// Recorded by an earlier session; the source is its path there.
        bool onDisc = false;
        /// What an earlier session recorded under this name. It comes back when this entry goes.
        std::unique_ptr<Node> replaced;

        bool isFolder() const { return children != nullptr; }
        /// A symbolic link that is recorded as one.
        bool isLink() const;
        bool isMadeForDisc() const { return attributes & kMadeForDisc; }
        /// For an entry of that name; empty for a folder that was made here.
        std::string source(const std::string& name) const;
        const std::string& nameAtSource(const std::string& name) const {
            return sourceName ? *sourceName : name;
        }
    };
    using Entry = std::pair<const std::string, Node>;

    struct Boot {
        BootMedia media = BootMedia::none;
        std::string image;
        std::uint64_t size = 0;
        int loadSegment = 0;
        int sectors = 0;
    };

    FileTree();
    /// A tree of its own with the same in it, at the same revision.
    FileTree copy() const;

    Result addFolder(std::string_view path, std::uint32_t attributes, std::uint64_t lastWrite,
                     std::string_view source = {}, bool onDisc = false);
    Result addFile(std::string_view path, const std::string& source, std::uint64_t size,
                   std::uint64_t lastWrite, std::uint32_t attributes);
    /// With all that is known of it but its source.
    Result addFile(std::string_view path, std::string_view source, Node node);
    /// Has another entry added in the place of what has its name, if that can be done.
    Result replace(std::string_view path, const std::function<Result()>& add);
    Result rename(std::string_view path, std::string_view newName);
    Result remove(std::string_view path);

    /// The disk of a folder from which files are about to be added, for who must not look at it.
    void noteSourceDisk(std::string folder, std::uint64_t disk) {
        sourceFolders_.try_emplace(std::move(folder)).first->second = disk;
    }
    /// Where the source of a node lay when it was added. Only for those from the host.
    std::uint64_t diskOf(const Node& node) const { return *sourceFolders_.at(*node.sourceFolder); }

    /// Null when there is none.
    const Entry* find(std::string_view path) const;
    /// The first entry of a folder that comes after a name; null at the end.
    const Entry* after(std::string_view folder, std::string_view name) const;
    const Nodes& root() const { return *root_.children; }

    void setBoot(Boot boot);
    const Boot& boot() const { return boot_; }

    /// Changes with every change.
    std::uint64_t revision() const { return revision_; }

    /// Whether a disc can hold such a name.
    static Result checkName(std::string_view name);

  private:
    Node* folder(std::string_view path, bool make);
    Result add(std::string_view path, Node node);
    Node copyOf(const Node& node);
    void copyInto(Nodes& copies, const Nodes& nodes);
    const std::string* sourceFolder(std::string_view path, bool onDisc);
    void setSource(Node& node, std::string_view path, std::string_view source);

    Node root_;
    Boot boot_;
    /// Each with its disk, unless nothing in it is from the host.
    using SourceFolders = std::unordered_map<std::string, std::optional<std::uint64_t>>;
    SourceFolders sourceFolders_;
    /// The next file mostly comes from the same.
    SourceFolders::value_type* lastSourceFolder_ = nullptr;
    std::uint64_t revision_ = 0;
};

}  // namespace tovan::recorder
