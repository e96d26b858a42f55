#pragma once

#include <mutex>

/// Locks for what is shared with worker threads.
namespace tovan::launcher {

class BaseCriticalSection {
  public:
    virtual ~BaseCriticalSection() = default;
    virtual void Enter() = 0;
    virtual void Leave() = 0;
};

/// Recursive: the thread that is inside may enter again.
class WinCriticalSection : public BaseCriticalSection {
  public:
    void Enter() override { mutex_.lock(); }
    void Leave() override { mutex_.unlock(); }

  private:
    std::recursive_mutex mutex_;
};

class TovanCriticalSection final : public WinCriticalSection {};

/// Stays inside a section, if it is given one, until the end of the block.
class [[nodiscard]] TovanAutoCriticalSection {
  public:
    explicit TovanAutoCriticalSection(TovanCriticalSection* section) : section_(section) {
        if (section_) section_->Enter();
    }
    TovanAutoCriticalSection(const TovanAutoCriticalSection&) = delete;
    TovanAutoCriticalSection& operator=(const TovanAutoCriticalSection&) = delete;
    ~TovanAutoCriticalSection() {
        if (section_) section_->Leave();
    }

  private:
    TovanCriticalSection* section_;
};

}  // namespace tovan::launcher
