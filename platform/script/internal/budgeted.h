#pragma once

#include <map>
#include <memory>
#include <vector>

/// A script has one budget of memory. What it can make more and more of is allocated from that;
/// when it is used up, the allocation throws a ScriptError.
namespace tovan::script {

void takeMemory(std::size_t bytes);
void giveBackMemory(std::size_t bytes) noexcept;

/// The allocator for it.
template <class Type>
struct Budgeted {
    using value_type = Type;

    Budgeted() = default;
    template <class Other>
    Budgeted(const Budgeted<Other>&) {}

    Type* allocate(std::size_t count) {
        takeMemory(count * sizeof(Type));
        return std::allocator<Type>().allocate(count);
    }
    void deallocate(Type* block, std::size_t count) noexcept {
        giveBackMemory(count * sizeof(Type));
        std::allocator<Type>().deallocate(block, count);
    }
    template <class Other>
    bool operator==(const Budgeted<Other>&) const {
        return true;
    }
};

template <class Type>
using List = std::vector<Type, Budgeted<Type>>;
template <class Key, class Type>
using Map = std::map<Key, Type, std::less<>, Budgeted<std::pair<const Key, Type>>>;

template <class Type, class... Arguments>
std::shared_ptr<Type> makeShared(Arguments&&... arguments) {
    return std::allocate_shared<Type>(Budgeted<Type>(), std::forward<Arguments>(arguments)...);
}

}  // namespace tovan::script
