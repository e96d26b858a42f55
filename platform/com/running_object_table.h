#pragma once

#include "platform/com/com_ptr.h"

/// Where programs find objects of others that are running. A disc that is inserted would look here
/// for somebody who keeps it from starting by itself. Nothing starts by itself on this system, so
/// entries are accepted and have no effect.
namespace tovan {

inline constexpr DWORD ROTFLAGS_REGISTRATIONKEEPSALIVE = 1;

/// The name under which an object is entered.
struct IMoniker : IUnknown {};
template <>
inline constexpr GUID idOf<IMoniker> = "{0000000F-0000-0000-C000-000000000046}"_guid;

struct IRunningObjectTable : IUnknown {
    virtual HRESULT Register(DWORD flags, IUnknown* object, IMoniker* name, DWORD* cookie) = 0;
    virtual HRESULT Revoke(DWORD cookie) = 0;
};
template <>
inline constexpr GUID idOf<IRunningObjectTable> = "{00000010-0000-0000-C000-000000000046}"_guid;

HRESULT GetRunningObjectTable(ComPtr<IRunningObjectTable>* table);
HRESULT CreateClassMoniker(const GUID& classId, ComPtr<IMoniker>* name);

}  // namespace tovan
