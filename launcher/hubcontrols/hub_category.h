#pragma once

#include <functional>
#include <vector>

#include "launcher/core/tasks/outcome.h"
#include "launcher/hubcontrols/list_header.h"
#include "platform/base/guid.h"

namespace tovan::launcher {

struct CategoryTaskItem {
    GUID taskId;
    std::u16string text;
    /// Its run has a mark: the outcome, and before that the value, a percentage.
    bool marked = false;
    int value = 0;
    std::optional<Outcome> outcome;
    /// It wants the user.
    bool flashes = false;
};

struct CategoryContent {
    /// Its type, such as "Audio".
    std::u16string name;
    std::u16string title;
    std::u16string toolTip;
    ref_ptr<BitmapElement> icon;
    std::vector<CategoryTaskItem> items;
};

/// A category: a header and, while it is expanded, a row for each task. It selects no task itself.
/// Its owner hears of the user's choice, and says which one is current.
class HubCategory : public ListHeader {
  public:
    using Activate = std::function<void(const GUID& task)>;
    /// This command and those after it choose the tasks, in their order.
    static constexpr int kFirstTaskCommand = 100;

    /// The owner calls create(), and gives the window its wantedHeight().
    HubCategory(const TaskListStyle& style, CategoryContent content, Activate activate);

    const std::u16string& GetName() const { return content_.name; }
    bool HasTask(const GUID& task) const { return indexOf(task).has_value(); }
    std::optional<GUID> GetItemTaskID(int index) const;
    std::optional<GUID> GetSelectedTaskID() const;
    /// What opening the category leads to: a flashing task, else the last one, else the first.
    std::optional<GUID> taskToResume() const;
    /// False when the task is none of this category's.
    bool SelectTaskItem(const GUID& task, bool select);

    bool isExpanded() const { return expanded_; }
    void SetExpanded(bool expand);
    LONG wantedHeight() const;
    /// Of the rows, while they fade in.
    void setAlpha(BYTE alpha);

    void FlashTask(const GUID& task, bool flash = true);
    void SetTaskMark(const GUID& task, bool mark);
    /// The task is at work. 0 marks it too.
    void SetTaskValue(const GUID& task, int value);
    /// Its run has ended, which marks the task.
    void SetTaskOutcome(const GUID& task, Outcome outcome);
    /// The task whose mark stands for all of them: one at work, else the worst outcome.
    const CategoryTaskItem* chiefMark() const;

  protected:
    const MessageMap& messages() const override;
    int shownRows() const override { return expanded_ ? itemCount() : 0; }
    bool isClickable(int row) const override { return row != kHeader || !expanded_; }
    void click(int row) override;
    std::optional<int> rowForKey(int key) const override;
    void paint(DC& dc) override;

    /// One that is always open has neither icon nor indicator.
    bool popup_ = false;

  private:
    int itemCount() const { return static_cast<int>(content_.items.size()); }
    CategoryTaskItem& item(int index) { return content_.items[static_cast<std::size_t>(index)]; }
    std::optional<int> indexOf(const GUID& task) const;
    LONG textLeft() const;
    void showFlashing();
    void paintHeader(DC& dc);
    void paintItem(DC& dc, int index);
    void paintMark(DC& dc, int row, const CategoryTaskItem& task) const;

    Answer OnCreate();
    Answer OnSetFocus();
    Answer OnCommand(int id, int code);

    CategoryContent content_;
    const Activate activate_;
    bool expanded_ = false;
    /// The task that was selected last, and whether it still is.
    std::optional<int> selectedIndex_;
    bool selected_ = false;
    /// In the order in which they were marked.
    std::vector<int> marked_;
    BYTE alpha_ = 255;
};

}  // namespace tovan::launcher
