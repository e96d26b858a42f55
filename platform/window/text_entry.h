#pragma once

#include <functional>
#include <vector>

namespace tovan {

/// Text that is being typed and belongs to the user's work already, although nobody has taken it
/// over yet. It counts as soon as `until` comes: SendMessage() has the entry end before.
class TextEntry {
  public:
    enum class Until {
        /// For a field that stands for a moment over something else, such as a label: any command,
        /// whether by click, key or menu, the closing of a window, or the end of the session.
        command,
        /// For a dialog, whose user may still cancel.
        endOfSession,
    };

    /// `end` takes over the text, and asks nothing. It may destroy this object.
    explicit TextEntry(std::function<void()> end, Until until = Until::command);
    TextEntry(const TextEntry&) = delete;
    ~TextEntry();

    /// Ends those open on the calling thread that last no longer than that.
    static void endAll(Until reached);

    /// Hears when a text changes while an entry is open, and when one has ended. One per thread.
    class Listener {
      public:
        explicit Listener(std::function<void()> changed);
        Listener(const Listener&) = delete;
        ~Listener();
    };
    static bool isOpen();
    /// For text fields, after each change.
    static void noteChange();

  private:
    static thread_local std::vector<TextEntry*> open_;
    static thread_local std::function<void()> changed_;

    const std::function<void()> end_;
    const Until until_;
};

}  // namespace tovan
