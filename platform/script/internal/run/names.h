#pragma once

#include "platform/script/internal/objects/host_object.h"
#include "platform/script/internal/override.h"
#include "platform/script/internal/run/frame.h"

namespace tovan::script {

/// What the host lends to a script.
struct Surroundings {
    /// By their names in lower case.
    std::map<std::u16string, ComPtr<IDispatch>> objects;
    /// Its members need no name before them. May be missing.
    ComPtr<IDispatch> context;
};

/// What names mean where the script is. The finders give null for what there is not.
class Names {
  public:
    Names(const Surroundings& surroundings, ObjectPtr error);

    Frame& frame() { return *frame_; }
    Frame& globals() { return globals_; }
    /// Goes there for as long as the result lives.
    [[nodiscard]] Override<Frame*> enter(Frame& frame) { return {frame_, &frame}; }

    /// Adds what the program declares; its variables and procedures hold where the script is.
    void declare(const Program& program);
    /// Makes a new variable, unless those have to be declared.
    Cell addVariable(const Text& name);

    Slot* findVariable(const Text& name);
    /// Of the object whose method runs.
    std::shared_ptr<const Procedure> findMethod(const Text& name) const;
    std::shared_ptr<const Procedure> findProcedure(const Text& name) const;
    std::shared_ptr<const Class> findClass(const Text& name) const;
    ObjectPtr findObject(const Text& name) const;
    /// The context, if it has that member.
    HostObject* findContextWith(const Text& member) const;

  private:
    Map<Text, ObjectPtr> objects_;
    std::shared_ptr<HostObject> context_;
    Map<Text, std::shared_ptr<const Class>> classes_;
    /// Option Explicit
    bool isExplicit_ = false;
    Frame globals_;
    Frame* frame_ = &globals_;
};

}  // namespace tovan::script
