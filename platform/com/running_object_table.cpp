/*
 * Makes a table that accepts registrations without keeping them, and monikers without content.
 * Each call creates a new object, so callers share no table.
 */
#include "platform/com/running_object_table.h"

#include "platform/com/object.h"

namespace tovan {
namespace {

class ClassMoniker : public ComObject<IMoniker> {};

class RunningObjectTable : public ComObject<IRunningObjectTable> {
  public:
    HRESULT Register(DWORD, IUnknown* object, IMoniker* name, DWORD* cookie) override {
        // The object gets no reference here, and each entry gets the same cookie, 1, so cookies do
        // not tell entries apart.
        if (!object || !name || !cookie) return E_POINTER;
        *cookie = 1;
        return S_OK;
    }
    HRESULT Revoke(DWORD) override { return S_OK; }
};

}  // namespace

HRESULT GetRunningObjectTable(ComPtr<IRunningObjectTable>* table) {
    if (!table) return E_POINTER;
    return resultOf([&] { *table = makeObject<RunningObjectTable>(); });
}

HRESULT CreateClassMoniker(const GUID&, ComPtr<IMoniker>* name) {
    if (!name) return E_POINTER;
    return resultOf([&] { *name = makeObject<ClassMoniker>(); });
}

}  // namespace tovan
