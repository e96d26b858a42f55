#pragma once

#include "platform/com/object.h"

/// What hosts of scripts ask of an object before they use it.
namespace tovan {

struct IProvideClassInfo : IUnknown {
    /// The class's id, with the members of its default interface.
    virtual HRESULT GetClassInfo(const TypeInfo** info) = 0;
};
template <>
inline constexpr GUID idOf<IProvideClassInfo> = "{B196B283-BAB4-101A-B69C-00AA00341D07}"_guid;

inline constexpr DWORD GUIDKIND_DEFAULT_SOURCE_DISP_IID = 1;

struct IProvideClassInfo2 : IProvideClassInfo {
    /// The only kind is the id of the events that the class fires.
    virtual HRESULT GetGUID(DWORD kind, GUID* id) = 0;
};
template <>
inline constexpr GUID idOf<IProvideClassInfo2> = "{A6BC3AC0-DBAA-11CE-9DE3-00AA004BB851}"_guid;

inline constexpr DWORD INTERFACESAFE_FOR_UNTRUSTED_CALLER = 1;
inline constexpr DWORD INTERFACESAFE_FOR_UNTRUSTED_DATA = 2;

struct IObjectSafety : IUnknown {
    virtual HRESULT GetInterfaceSafetyOptions(const GUID& id, DWORD* supported, DWORD* enabled) = 0;
    /// Fails when `mask` names an option that the interface does not support.
    virtual HRESULT SetInterfaceSafetyOptions(const GUID& id, DWORD mask, DWORD enabled) = 0;
};
template <>
inline constexpr GUID idOf<IObjectSafety> = "{CB5BDC81-93C1-11CF-8F20-00805F2CD064}"_guid;

/// `Class` with those three interfaces added. It never claims to be safe for untrusted callers or
/// data.
template <class Class, const GUID& classId, class Default, class Events>
class WithClassInfo : public Class {
  public:
    HRESULT QueryInterface(const GUID& id, void** object) override {
        if (!object) return E_POINTER;
        if (id == idOf<IObjectSafety>) {
            *object = static_cast<IObjectSafety*>(&answers_);
        } else if (id == idOf<IProvideClassInfo> || id == idOf<IProvideClassInfo2>) {
            *object = static_cast<IProvideClassInfo2*>(&answers_);
        } else {
            return Class::QueryInterface(id, object);
        }
        this->AddRef();
        return S_OK;
    }

  private:
    /// Is part of its owner and lives as long.
    class Answers final : public IProvideClassInfo2, public IObjectSafety {
      public:
        explicit Answers(WithClassInfo& owner) : owner_(owner) {}

        HRESULT QueryInterface(const GUID& id, void** object) override {
            return owner_.QueryInterface(id, object);
        }
        DWORD AddRef() override { return owner_.AddRef(); }
        DWORD Release() override { return owner_.Release(); }

        HRESULT GetClassInfo(const TypeInfo** info) override { return info_.describe(0, info); }
        HRESULT GetGUID(DWORD kind, GUID* id) override {
            if (!id) return E_POINTER;
            if (kind != GUIDKIND_DEFAULT_SOURCE_DISP_IID) return E_INVALIDARG;
            *id = idOf<Events>;
            return S_OK;
        }

        HRESULT GetInterfaceSafetyOptions(const GUID& id, DWORD* supported,
                                          DWORD* enabled) override {
            if (!supported || !enabled) return E_POINTER;
            *supported = *enabled = 0;
            return has(id) ? S_OK : E_NOINTERFACE;
        }
        HRESULT SetInterfaceSafetyOptions(const GUID& id, DWORD mask, DWORD) override {
            if (!has(id)) return E_NOINTERFACE;
            return mask == 0 ? S_OK : E_FAIL;
        }

      private:
        bool has(const GUID& id) {
            void* found = nullptr;
            if (FAILED(QueryInterface(id, &found))) return false;
            Release();
            return true;
        }

        WithClassInfo& owner_;
        const TypeInfo info_{classId, typeInfoOf<Default>.library, typeInfoOf<Default>.members};
    };

    Answers answers_{*this};
};

}  // namespace tovan
