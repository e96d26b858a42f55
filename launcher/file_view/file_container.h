#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/interfaces/engine_types.h"
#include "launcher/file_view/entry.h"
#include "platform/com/unknown.h"

namespace tovan::launcher::file_view {

/// The engine's file container, in values. Until it is bound it is empty and refuses every change.
class FileContainer {
  public:
    /// A name is taken while files are added, by whomever.
    using OnReplace = std::function<ReplaceResultType(const Entry& existing,
                                                      std::u16string_view source, bool several)>;

    explicit FileContainer(OnReplace onReplace);
    ~FileContainer();

    /// To an Ostrel::IFileContainerQv, in place of the one before.
    void bind(IUnknown& container);

    std::vector<Entry> entriesOf(std::u16string_view folder) const;
    std::optional<Entry> find(std::u16string_view mediaPath) const;
    bool empty() const;

    /// Whether it was recorded. Its disc keeps it until its user agrees, even once it is removed.
    bool isOnDiscs(std::u16string_view mediaPath) const;
    /// Whether that was all added.
    [[nodiscard]] bool add(std::u16string_view folder, std::span<const std::u16string> sources);
    [[nodiscard]] bool addFolder(std::u16string_view mediaPath);
    [[nodiscard]] bool rename(std::u16string_view mediaPath, std::u16string_view name);
    [[nodiscard]] bool remove(std::u16string_view mediaPath);
    void clear();

  private:
    class Binding;
    /// A copy keeps the container for a call in which the task binds another one.
    std::shared_ptr<Binding> binding_;
    const OnReplace onReplace_;
};

}  // namespace tovan::launcher::file_view
