/*
 * Turns error codes of the system and HRESULTs of components into a short sentence in English or
 * German. Both public functions go through find(), which reduces the code with plainCode() and
 * scans kErrorTexts; they differ in the line end that one of them adds. A code that the table
 * lacks yields an empty text, so callers must be ready for that. The language is chosen at each
 * lookup, when SystemText::get() is called.
 */
#include <algorithm>
#include <string_view>

#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/system_text.h"

namespace tovan {
namespace {

struct ErrorText {
    // In the form that plainCode() returns: Win32 codes as they are, other HRESULTs with all 32
    // bits. A row with a key of 0x8007xxxx would never be found, since the lookup strips that
    // upper half first.
    DWORD code;
    // English first, then German.
    SystemText text;
};

// Searched from the top, so of two rows with the same code only the first counts; otherwise the
// order does not matter. HRESULTs need the cast because failures are negative, the key is
// unsigned, and braces forbid such a narrowing. The texts have no line end, as AMGetErrorText()
// passes them on unchanged. A canceled operation may arrive as either kind of code, so
// ERROR_CANCELLED and E_ABORT both have a row.
constexpr ErrorText kErrorTexts[] = {
    {ERROR_SUCCESS, {u"The operation was completed.", u"Der Vorgang wurde abgeschlossen."}},
    {ERROR_FILE_NOT_FOUND, {u"The file was not found.", u"Die Datei wurde nicht gefunden."}},
    {ERROR_PATH_NOT_FOUND, {u"The folder was not found.", u"Der Ordner wurde nicht gefunden."}},
    {ERROR_TOO_MANY_OPEN_FILES, {u"Too many files are open.", u"Zu viele Dateien sind geöffnet."}},
    {ERROR_ACCESS_DENIED,
     {u"You have no permission to do this.", u"Dazu fehlt Ihnen die Berechtigung."}},
    {ERROR_INVALID_HANDLE,
     {u"The object is no longer there.", u"Das Objekt ist nicht mehr vorhanden."}},
    {ERROR_NOT_ENOUGH_MEMORY,
     {u"There is not enough memory.", u"Der Arbeitsspeicher reicht nicht aus."}},
    {ERROR_INVALID_DATA, {u"The data is damaged.", u"Die Daten sind beschädigt."}},
    {ERROR_NOT_SAME_DEVICE,
     {u"Folders cannot be moved to another disk.",
      u"Ordner lassen sich nicht auf einen anderen Datenträger verschieben."}},
    {ERROR_NO_MORE_FILES, {u"There are no more files.", u"Es gibt keine weiteren Dateien."}},
    {ERROR_WRITE_PROTECT,
     {u"The disk is write-protected.", u"Der Datenträger ist schreibgeschützt."}},
    {ERROR_NOT_READY, {u"The drive is not ready.", u"Das Laufwerk ist nicht bereit."}},
    {ERROR_SHARING_VIOLATION,
     {u"Another program is using the file.", u"Ein anderes Programm verwendet die Datei."}},
    {ERROR_NOT_SUPPORTED, {u"This is not supported.", u"Das wird nicht unterstützt."}},
    {ERROR_FILE_EXISTS, {u"The file exists already.", u"Die Datei gibt es bereits."}},
    {ERROR_INVALID_PARAMETER, {u"A value is not valid.", u"Ein Wert ist ungültig."}},
    {ERROR_DISK_FULL,
     {u"There is not enough space on the disk.", u"Auf dem Datenträger ist nicht genug Platz."}},
    {ERROR_INVALID_NAME, {u"The name is not valid.", u"Der Name ist ungültig."}},
    {ERROR_MOD_NOT_FOUND,
     {u"A library of the program was not found.",
      u"Eine Bibliothek des Programms wurde nicht gefunden."}},
    {ERROR_PROC_NOT_FOUND,
     {u"A library of the program lacks a function.",
      u"Einer Bibliothek des Programms fehlt eine Funktion."}},
    {ERROR_DIR_NOT_EMPTY, {u"The folder is not empty.", u"Der Ordner ist nicht leer."}},
    {ERROR_ALREADY_EXISTS, {u"It exists already.", u"Das gibt es bereits."}},
    {ERROR_BAD_EXE_FORMAT, {u"The file is not a program.", u"Die Datei ist kein Programm."}},
    {ERROR_FILENAME_EXCED_RANGE, {u"The name is too long.", u"Der Name ist zu lang."}},
    {ERROR_MORE_DATA, {u"There is more data than expected.", u"Es gibt mehr Daten als erwartet."}},
    {ERROR_NO_MORE_ITEMS, {u"There are no more items.", u"Es gibt keine weiteren Einträge."}},
    {ERROR_IO_DEVICE, {u"The device reported an error.", u"Das Gerät hat einen Fehler gemeldet."}},
    {ERROR_CANCELLED, {u"The operation was canceled.", u"Der Vorgang wurde abgebrochen."}},
    {ERROR_INVALID_WINDOW_HANDLE,
     {u"The window is no longer there.", u"Das Fenster ist nicht mehr vorhanden."}},
    {ERROR_CANNOT_FIND_WND_CLASS,
     {u"The kind of window is not known.", u"Die Art des Fensters ist unbekannt."}},
    {ERROR_TIMEOUT, {u"There was no answer in time.", u"Es kam nicht rechtzeitig eine Antwort."}},
    {ERROR_CANT_RESOLVE_FILENAME,
     {u"The folder contains itself.", u"Der Ordner enthält sich selbst."}},
    {ERROR_FILE_ENCRYPTED,
     {u"The file is protected and cannot be used.",
      u"Die Datei ist geschützt und lässt sich nicht verwenden."}},
    {static_cast<DWORD>(E_NOTIMPL),
     {u"This function is not available.", u"Diese Funktion ist nicht verfügbar."}},
    {static_cast<DWORD>(E_NOINTERFACE),
     {u"The component does not offer this service.",
      u"Die Komponente bietet diesen Dienst nicht an."}},
    {static_cast<DWORD>(E_POINTER), {u"A required value is missing.", u"Ein nötiger Wert fehlt."}},
    {static_cast<DWORD>(E_ABORT),
     {u"The operation was canceled.", u"Der Vorgang wurde abgebrochen."}},
    {static_cast<DWORD>(E_FAIL), {u"The operation failed.", u"Der Vorgang ist fehlgeschlagen."}},
    {static_cast<DWORD>(E_UNEXPECTED),
     {u"Something unexpected happened.", u"Etwas Unerwartetes ist geschehen."}},
    {static_cast<DWORD>(DISP_E_MEMBERNOTFOUND),
     {u"The component lacks this function.", u"Der Komponente fehlt diese Funktion."}},
    {static_cast<DWORD>(DISP_E_PARAMNOTFOUND),
     {u"The component does not know a parameter.", u"Die Komponente kennt einen Parameter nicht."}},
    {static_cast<DWORD>(DISP_E_TYPEMISMATCH),
     {u"A value is of the wrong type.", u"Ein Wert hat den falschen Typ."}},
    {static_cast<DWORD>(DISP_E_UNKNOWNNAME),
     {u"The component does not know the name.", u"Die Komponente kennt den Namen nicht."}},
    {static_cast<DWORD>(DISP_E_EXCEPTION),
     {u"An error happened in a component.", u"In einer Komponente ist ein Fehler aufgetreten."}},
    {static_cast<DWORD>(DISP_E_OVERFLOW), {u"A number is too large.", u"Eine Zahl ist zu groß."}},
    {static_cast<DWORD>(DISP_E_BADINDEX),
     {u"There is no item with this number.", u"Es gibt keinen Eintrag mit dieser Nummer."}},
    {static_cast<DWORD>(DISP_E_BADPARAMCOUNT),
     {u"The number of parameters is wrong.", u"Die Zahl der Parameter stimmt nicht."}},
    {static_cast<DWORD>(CLASS_E_NOAGGREGATION),
     {u"The component cannot be part of another one.",
      u"Die Komponente kann nicht Teil einer anderen sein."}},
    {static_cast<DWORD>(CLASS_E_CLASSNOTAVAILABLE),
     {u"The library does not hold the component.",
      u"Die Bibliothek enthält die Komponente nicht."}},
    {static_cast<DWORD>(REGDB_E_CLASSNOTREG),
     {u"The component is not installed.", u"Die Komponente ist nicht installiert."}},
    {static_cast<DWORD>(CO_E_CLASSSTRING),
     {u"The name of the component is not valid.", u"Der Name der Komponente ist ungültig."}},
    {static_cast<DWORD>(CONNECT_E_NOCONNECTION),
     {u"There is no such connection.", u"Diese Verbindung gibt es nicht."}},
    {static_cast<DWORD>(CONNECT_E_CANNOTCONNECT),
     {u"The connection was refused.", u"Die Verbindung wurde abgelehnt."}},
    {static_cast<DWORD>(OLE_E_ADVISENOTSUPPORTED),
     {u"The component does not report changes.", u"Die Komponente meldet keine Änderungen."}},
    {static_cast<DWORD>(TYPE_E_LIBNOTREGISTERED),
     {u"The type library is not installed.", u"Die Typbibliothek ist nicht installiert."}},
};

/// HRESULTs that stand for a code share its text.
DWORD plainCode(DWORD code) {
    // The upper half of HRESULTs made from Win32 codes: the failure bit and the facility 7. The
    // code itself is in the lower 16 bits.
    constexpr DWORD kFromWin32 = 0x80070000;
    // E_ACCESSDENIED is 0x80070005, so 5 is left, which is ERROR_ACCESS_DENIED. E_FAIL is
    // 0x80004005: its upper half differs, so it stays whole and finds its own row. A plain code
    // such as 112, for a full disk, has an upper half of zero and passes unchanged.
    return (code & 0xFFFF0000) == kFromWin32 ? code & 0xFFFF : code;
}

// Success has a row as well, so an empty result means only that the code is not in the table.
std::u16string_view find(DWORD code) {
    const auto* found = std::ranges::find(kErrorTexts, plainCode(code), &ErrorText::code);
    return found == std::end(kErrorTexts) ? u"" : found->text.get();
}

}  // namespace

std::u16string systemMessage(DWORD code) {
    const std::u16string_view text = find(code);
    // Messages of Windows end in a line break, and so do these. An unknown code gets none, or
    // callers could not tell by an empty text that there is no message.
    return text.empty() ? std::u16string() : std::u16string(text) + u"\r\n";
}

std::u16string AMGetErrorText(HRESULT error) {
    // The cast keeps all 32 bits: the negative HRESULT of a full disk becomes 0x80070070, which
    // plainCode() then cuts to 112.
    return std::u16string(find(static_cast<DWORD>(error)));
}

}  // namespace tovan
