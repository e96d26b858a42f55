#pragma once

#include "platform/base/types.h"

namespace tovan {

/// The result of a call across a component border: negative values are failures. Failures are also
/// thrown as this bare number, so it has the same type everywhere.
using HRESULT = std::int32_t;

constexpr HRESULT makeResult(std::uint32_t bits) {
    return static_cast<HRESULT>(bits);
}

inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
inline constexpr HRESULT E_NOTIMPL = makeResult(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = makeResult(0x80004002);
inline constexpr HRESULT E_POINTER = makeResult(0x80004003);
inline constexpr HRESULT E_ABORT = makeResult(0x80004004);
inline constexpr HRESULT E_FAIL = makeResult(0x80004005);
inline constexpr HRESULT E_UNEXPECTED = makeResult(0x8000FFFF);
inline constexpr HRESULT E_ACCESSDENIED = makeResult(0x80070005);
inline constexpr HRESULT E_OUTOFMEMORY = makeResult(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = makeResult(0x80070057);
inline constexpr HRESULT DISP_E_MEMBERNOTFOUND = makeResult(0x80020003);
inline constexpr HRESULT DISP_E_PARAMNOTFOUND = makeResult(0x80020004);
inline constexpr HRESULT DISP_E_TYPEMISMATCH = makeResult(0x80020005);
inline constexpr HRESULT DISP_E_UNKNOWNNAME = makeResult(0x80020006);
inline constexpr HRESULT DISP_E_EXCEPTION = makeResult(0x80020009);
inline constexpr HRESULT DISP_E_OVERFLOW = makeResult(0x8002000A);
inline constexpr HRESULT DISP_E_BADINDEX = makeResult(0x8002000B);
inline constexpr HRESULT DISP_E_BADPARAMCOUNT = makeResult(0x8002000E);
inline constexpr HRESULT CLASS_E_NOAGGREGATION = makeResult(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = makeResult(0x80040111);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = makeResult(0x80040154);
inline constexpr HRESULT CO_E_CLASSSTRING = makeResult(0x800401F3);
inline constexpr HRESULT CONNECT_E_NOCONNECTION = makeResult(0x80040200);
inline constexpr HRESULT CONNECT_E_CANNOTCONNECT = makeResult(0x80040202);
inline constexpr HRESULT OLE_E_ADVISENOTSUPPORTED = makeResult(0x80040003);
inline constexpr HRESULT TYPE_E_LIBNOTREGISTERED = makeResult(0x8002801D);

constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}
constexpr bool FAILED(HRESULT result) {
    return result < 0;
}

/// The failure that stands for one of the codes of last_error.h.
constexpr HRESULT HRESULT_FROM_WIN32(DWORD code) {
    return code == 0 ? S_OK : makeResult(0x80070000 | (code & 0xFFFF));
}

}  // namespace tovan
