#pragma once

#include <array>
#include <atomic>
#include <compare>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/base/types.h"

namespace tovan {

/// The number of an object that the platform keeps. It is small and positive, so it also travels in
/// 32-bit fields; zero is "none", and the number of an object that is gone finds nothing.
template <class Object>
class Handle {
  public:
    constexpr Handle() = default;
    constexpr Handle(std::nullptr_t) {}
    constexpr explicit Handle(std::int32_t number) : number_(number) {}

    /// Out of a message parameter or any other integer that carried it.
    static constexpr Handle from(std::uintptr_t value) {
        return Handle(static_cast<std::int32_t>(value));
    }

    constexpr std::int32_t number() const { return number_; }
    constexpr WPARAM wparam() const { return static_cast<WPARAM>(number_); }
    constexpr LPARAM lparam() const { return number_; }
    constexpr explicit operator bool() const { return number_ != 0; }
    friend constexpr auto operator<=>(Handle, Handle) = default;

  private:
    std::int32_t number_ = 0;
};

/// Numbers for objects of one kind. Looking up takes no lock and works on every thread; who removes
/// an object sees to it that nobody still uses it.
template <class Object>
class HandleTable {
  public:
    Handle<Object> add(Object* object) {
        std::scoped_lock lock(changing_);
        const std::uint32_t index = freePlace();
        Slot& slot = slotAt(index);
        const std::uint32_t generation = (slot.generation.load() + 1) % kGenerations;
        slot.generation.store(generation, std::memory_order_relaxed);
        slot.object.store(object, std::memory_order_release);
        return Handle<Object>(static_cast<std::int32_t>(generation * kPlaces + index));
    }

    Object* find(Handle<Object> handle) const noexcept {
        const auto number = static_cast<std::uint32_t>(handle.number());
        const std::size_t index = placeOf(handle);
        const Chunk* chunk = chunks_[index / kChunkSize].load(std::memory_order_acquire);
        if (!chunk) return nullptr;
        const Slot& slot = (*chunk)[index % kChunkSize];
        Object* object = slot.object.load(std::memory_order_acquire);
        const bool current = slot.generation.load(std::memory_order_relaxed) == number / kPlaces;
        return current ? object : nullptr;
    }

    /// Finds as well, and keeps the object from being removed until `use` has returned.
    template <class Use>
    auto find(Handle<Object> handle, Use use) {
        std::scoped_lock lock(changing_);
        return use(find(handle));
    }

    void remove(Handle<Object> handle) {
        std::scoped_lock lock(changing_);
        if (!find(handle)) return;
        const auto index = static_cast<std::uint32_t>(placeOf(handle));
        slotAt(index).object.store(nullptr, std::memory_order_release);
        free_.push_back(index);
    }

    /// Small numbers, one for every object at a time: for tables of one's own.
    static constexpr std::size_t placeOf(Handle<Object> handle) {
        return static_cast<std::uint32_t>(handle.number()) % kPlaces;
    }

  private:
    static constexpr std::uint32_t kChunkSize = 1024;
    static constexpr std::uint32_t kChunks = 1024;
    static constexpr std::uint32_t kPlaces = kChunks * kChunkSize;
    static constexpr std::uint32_t kGenerations = 2048;
    static constexpr std::size_t kRestingPlaces = 256;

    struct Slot {
        std::atomic<Object*> object{nullptr};
        std::atomic<std::uint32_t> generation{0};
    };
    using Chunk = std::array<Slot, kChunkSize>;

    std::uint32_t freePlace() {
        // Free places rest for a while, so that a stale number does not soon mean something else.
        if (free_.size() > kRestingPlaces) {
            const std::uint32_t index = free_.front();
            free_.pop_front();
            return index;
        }
        const std::uint32_t index = last_ + 1;
        if (index >= kPlaces) throw std::bad_alloc();
        auto& chunk = chunks_[index / kChunkSize];
        if (!chunk.load(std::memory_order_relaxed)) {
            storage_.push_back(std::make_unique<Chunk>());
            chunk.store(storage_.back().get(), std::memory_order_release);
        }
        last_ = index;
        return index;
    }

    Slot& slotAt(std::uint32_t index) {
        return (*chunks_[index / kChunkSize].load(std::memory_order_relaxed))[index % kChunkSize];
    }

    std::array<std::atomic<Chunk*>, kChunks> chunks_{};
    std::vector<std::unique_ptr<Chunk>> storage_;
    std::deque<std::uint32_t> free_;
    std::uint32_t last_ = 0;
    std::mutex changing_;
};

/// Base of the data behind a counted object with a number: a font, a bitmap, a menu.
template <class Data>
class Numbered : public std::enable_shared_from_this<Data> {
  public:
    Numbered(const Numbered&) = delete;
    Numbered& operator=(const Numbered&) = delete;

    Handle<Data> handle() const { return handle_; }
    static std::shared_ptr<Data> find(Handle<Data> handle) {
        return table().find(
            handle, [](Data* data) { return data ? data->weak_from_this().lock() : nullptr; });
    }

  protected:
    Numbered() : handle_(table().add(static_cast<Data*>(this))) {}
    ~Numbered() { table().remove(handle_); }

  private:
    // Never destroyed: objects with static lifetime still take themselves out at exit.
    static HandleTable<Data>& table() {
        static auto* const numbers = new HandleTable<Data>;
        return *numbers;
    }

    Handle<Data> handle_;
};

/// Base of the counted objects themselves: a value that refers to its data and keeps it alive. Its
/// number may travel through messages; whoever keeps what came in makes an object of it.
///
/// Only the source file of a kind knows its data, so the header says
/// `extern template class Counted<FontData>;` and the source file instantiates it.
template <class Data>
class Counted {
  public:
    using Number = Handle<Data>;

    Counted() = default;
    explicit Counted(std::shared_ptr<Data> data) : data_(std::move(data)) {}
    explicit Counted(Number handle);

    Number handle() const;
    explicit operator bool() const { return data_ != nullptr; }
    Data* data() const { return data_.get(); }
    friend bool operator==(const Counted&, const Counted&) = default;

  protected:
    std::shared_ptr<Data> data_;
};

template <class Data>
Counted<Data>::Counted(Number handle) : data_(Numbered<Data>::find(handle)) {}

template <class Data>
Handle<Data> Counted<Data>::handle() const {
    return data_ ? data_->handle() : Number();
}

}  // namespace tovan
