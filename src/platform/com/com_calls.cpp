/*
 * Answers the COM calls without any COM behind them; only CoCreateGuid does work, with random
 * bytes from the system.
 */
#include "platform/com.h"

#include <sys/random.h>

HRESULT CoInitialize(void*) {
    return S_OK;
}

void CoUninitialize() {}

HRESULT CoCreateInstance(const GUID&, void*, DWORD, const GUID&, void** object) {
    *object = nullptr;
    return REGDB_E_CLASSNOTREG;
}

HRESULT CoCreateGuid(GUID* id) {
    constexpr HRESULT kUnexpected = static_cast<HRESULT>(0x8000FFFF);
    // Fewer bytes than asked for count as a failure too.
    if (getrandom(id, sizeof *id, 0) != static_cast<ssize_t>(sizeof *id)) return kUnexpected;
    // These bits say that the others are random.
    id->Data3 = static_cast<WORD>((id->Data3 & 0x0FFF) | 0x4000);
    // The top two bits become 10: 0xFF turns into 0xBF.
    id->Data4[0] = static_cast<BYTE>((id->Data4[0] & 0x3F) | 0x80);
    return S_OK;
}
