#pragma once

#include <memory>
#include <vector>

namespace tovan::launcher {

/// Keeps an object known to somebody who calls it. That ends with this, whichever of the two dies
/// first.
class [[nodiscard]] Subscription {
  public:
    Subscription() = default;
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&&) = default;

  private:
    template <class>
    friend class Subscriber;

    std::shared_ptr<void> alive_;
};

/// One object, for as long as its subscription lasts; else null.
template <class Object>
class Subscriber {
  public:
    Subscription set(Object& object) {
        const std::shared_ptr<Object> notOwned(&object, [](Object*) {});
        object_ = notOwned;
        Subscription subscription;
        subscription.alive_ = notOwned;
        return subscription;
    }

    Object* get() const { return object_.lock().get(); }
    Object* operator->() const { return get(); }
    explicit operator bool() const { return !object_.expired(); }

  private:
    std::weak_ptr<Object> object_;
};

/// Any number of them, in the order in which they came.
template <class Object>
class Subscribers {
  public:
    Subscription add(Object& object) {
        std::erase_if(all_, [](const Subscriber<Object>& each) { return !each; });
        return all_.emplace_back().set(object);
    }

    /// Subscriptions may begin and end meanwhile.
    template <class Call>
    void forEach(const Call& call) const {
        for (const Subscriber<Object>& each : std::vector(all_)) {
            if (each) call(*each.get());
        }
    }

  private:
    std::vector<Subscriber<Object>> all_;
};

}  // namespace tovan::launcher
