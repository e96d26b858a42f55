#include <algorithm>
#include <string_view>

#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"

namespace tovan {
namespace {

struct ErrorText {
    DWORD code;
    std::u16string_view text;
};

constexpr ErrorText kErrorTexts[] = {
    {ERROR_SUCCESS, u"The operation was completed."},
    {ERROR_FILE_NOT_FOUND, u"The file was not found."},
    {ERROR_PATH_NOT_FOUND, u"The folder was not found."},
    {ERROR_TOO_MANY_OPEN_FILES, u"Too many files are open."},
    {ERROR_ACCESS_DENIED, u"You have no permission to do this."},
    {ERROR_INVALID_HANDLE, u"The object is no longer there."},
    {ERROR_NOT_ENOUGH_MEMORY, u"There is not enough memory."},
    {ERROR_INVALID_DATA, u"The data is damaged."},
    {ERROR_NOT_SAME_DEVICE, u"Folders cannot be moved to another disk."},
    {ERROR_NO_MORE_FILES, u"There are no more files."},
    {ERROR_WRITE_PROTECT, u"The disk is write-protected."},
    {ERROR_NOT_READY, u"The drive is not ready."},
    {ERROR_SHARING_VIOLATION, u"Another program is using the file."},
    {ERROR_NOT_SUPPORTED, u"This is not supported."},
    {ERROR_FILE_EXISTS, u"The file exists already."},
    {ERROR_INVALID_PARAMETER, u"A value is not valid."},
    {ERROR_DISK_FULL, u"There is not enough space on the disk."},
    {ERROR_INVALID_NAME, u"The name is not valid."},
    {ERROR_MOD_NOT_FOUND, u"A library of the program was not found."},
    {ERROR_PROC_NOT_FOUND, u"A library of the program lacks a function."},
    {ERROR_DIR_NOT_EMPTY, u"The folder is not empty."},
    {ERROR_ALREADY_EXISTS, u"It exists already."},
    {ERROR_BAD_EXE_FORMAT, u"The file is not a program."},
    {ERROR_FILENAME_EXCED_RANGE, u"The name is too long."},
    {ERROR_MORE_DATA, u"There is more data than expected."},
    {ERROR_NO_MORE_ITEMS, u"There are no more items."},
    {ERROR_IO_DEVICE, u"The device reported an error."},
    {ERROR_CANCELLED, u"The operation was cancelled."},
    {ERROR_INVALID_WINDOW_HANDLE, u"The window is no longer there."},
    {ERROR_CANNOT_FIND_WND_CLASS, u"The kind of window is not known."},
    {ERROR_TIMEOUT, u"There was no answer in time."},
    {ERROR_CANT_RESOLVE_FILENAME, u"The folder contains itself."},
    {ERROR_FILE_ENCRYPTED, u"The file is protected and cannot be used."},
    {static_cast<DWORD>(E_NOTIMPL), u"This function is not available."},
    {static_cast<DWORD>(E_NOINTERFACE), u"The component does not offer this service."},
    {static_cast<DWORD>(E_POINTER), u"A required value is missing."},
    {static_cast<DWORD>(E_ABORT), u"The operation was cancelled."},
    {static_cast<DWORD>(E_FAIL), u"The operation failed."},
    {static_cast<DWORD>(E_UNEXPECTED), u"Something unexpected happened."},
    {static_cast<DWORD>(DISP_E_MEMBERNOTFOUND), u"The component lacks this function."},
    {static_cast<DWORD>(DISP_E_PARAMNOTFOUND), u"The component does not know a parameter."},
    {static_cast<DWORD>(DISP_E_TYPEMISMATCH), u"A value is of the wrong type."},
    {static_cast<DWORD>(DISP_E_UNKNOWNNAME), u"The component does not know the name."},
    {static_cast<DWORD>(DISP_E_EXCEPTION), u"An error happened in a component."},
    {static_cast<DWORD>(DISP_E_OVERFLOW), u"A number is too large."},
    {static_cast<DWORD>(DISP_E_BADINDEX), u"There is no item with this number."},
    {static_cast<DWORD>(DISP_E_BADPARAMCOUNT), u"The number of parameters is wrong."},
    {static_cast<DWORD>(CLASS_E_NOAGGREGATION), u"The component cannot be part of another one."},
    {static_cast<DWORD>(CLASS_E_CLASSNOTAVAILABLE), u"The library does not hold the component."},
    {static_cast<DWORD>(REGDB_E_CLASSNOTREG), u"The component is not installed."},
    {static_cast<DWORD>(CO_E_CLASSSTRING), u"The name of the component is not valid."},
    {static_cast<DWORD>(CONNECT_E_NOCONNECTION), u"There is no such connection."},
    {static_cast<DWORD>(CONNECT_E_CANNOTCONNECT), u"The connection was refused."},
    {static_cast<DWORD>(OLE_E_ADVISENOTSUPPORTED), u"The component does not report changes."},
    {static_cast<DWORD>(TYPE_E_LIBNOTREGISTERED), u"The type library is not installed."},
};

/// HRESULTs that stand for a code share its text.
DWORD plainCode(DWORD code) {
    constexpr DWORD kFromWin32 = 0x80070000;
    return (code & 0xFFFF0000) == kFromWin32 ? code & 0xFFFF : code;
}

std::u16string_view find(DWORD code) {
    const auto* found = std::ranges::find(kErrorTexts, plainCode(code), &ErrorText::code);
    return found == std::end(kErrorTexts) ? std::u16string_view() : found->text;
}

}  // namespace

std::u16string systemMessage(DWORD code) {
    const std::u16string_view text = find(code);
    return text.empty() ? std::u16string() : std::u16string(text) + u"\r\n";
}

std::u16string AMGetErrorText(HRESULT error) {
    return std::u16string(find(static_cast<DWORD>(error)));
}

}  // namespace tovan
