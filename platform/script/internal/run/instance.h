#pragma once

#include <deque>
#include <set>

#include "platform/script/internal/objects/object.h"
#include "platform/script/internal/run/frame.h"

namespace tovan::script {

class Interpreter;

/// An object of a class of the script.
class Instance final : public Object, public std::enable_shared_from_this<Instance> {
  public:
    Instance(Interpreter& interpreter, std::shared_ptr<const Class> definition, Text className);

    const Class& definition() const { return *definition_; }
    Slots& fields() { return fields_; }
    /// Class_Terminate, which runs only once; null when there is none.
    std::shared_ptr<const Procedure> takeTerminator();

    // From outside, where nothing private is seen.
    Text typeName() const override { return className_; }
    Value call(const Text& member, Arguments arguments) override;
    void put(const Text& member, Arguments arguments, const Value& value) override;

    static void* operator new(std::size_t size);
    static void operator delete(void* block, std::size_t size);

  private:
    const Slot& field(const Text& name) const;

    Interpreter& interpreter_;
    const std::shared_ptr<const Class> definition_;
    const Text className_;
    Slots fields_;
    bool isTerminated_ = false;
};

/// The objects of the script's classes, from New to the end of their last reference.
class Instances {
  public:
    explicit Instances(Interpreter& interpreter) : interpreter_(interpreter) {}
    Instances(const Instances&) = delete;
    /// Without Class_Terminate.
    ~Instances();

    ObjectPtr create(const Text& className, std::shared_ptr<const Class> definition);
    /// Runs Class_Terminate for the objects that have lost their last reference, and deletes them.
    void finishEnded();

  private:
    std::shared_ptr<Instance> share(std::unique_ptr<Instance> instance);

    Interpreter& interpreter_;
    std::set<Instance*, std::less<>, Budgeted<Instance*>> alive_;
    /// They end one by one, since a long chain of objects would else take the stack down, and
    /// between statements, since their last words may change any variable.
    std::deque<std::unique_ptr<Instance>> ended_;
    bool isFinishing_ = false;
};

}  // namespace tovan::script
