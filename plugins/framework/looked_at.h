#pragma once

#include <mutex>
#include <string>
#include <string_view>

namespace tovan::plugin {

/// To be called within the question of a DiskQuestion, before it looks at a file or folder: when
/// that takes its time, the pane names it. Elsewhere it does nothing.
void lookAt(std::u16string_view path);

/// The file or folder at which a question looks. It may do so for longer than anybody waits.
class LookedAt {
  public:
    explicit LookedAt(std::u16string path = {}) : path_(std::move(path)) {}

    std::u16string path() const;
    void set(std::u16string_view path);
    /// Calls a question whose lookAt() is meant for this.
    template <class Question>
    auto during(const Question& question) {
        const Turn turn(*this);
        return question();
    }

  private:
    class Turn {
      public:
        explicit Turn(LookedAt& place);
        Turn(const Turn&) = delete;
        ~Turn();
    };

    mutable std::mutex changing_;
    std::u16string path_;
};

}  // namespace tovan::plugin
