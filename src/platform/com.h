#pragma once

// Objects of other programs by their class. None is installed, so that making one fails; new
// identifiers work.

#include "platform/types.h"

using HRESULT = int32_t; // negative: it failed
constexpr HRESULT S_OK = 0;
constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
constexpr DWORD CLSCTX_INPROC_SERVER = 1;

struct GUID {
    DWORD Data1;
    WORD Data2;
    WORD Data3;
    BYTE Data4[8];
};

HRESULT CoInitialize(void* reserved);
void CoUninitialize();
HRESULT CoCreateInstance(const GUID& classId, void* outer, DWORD context, const GUID& interfaceId,
                         void** object);
HRESULT CoCreateGuid(GUID* id); // random, unlike any other
