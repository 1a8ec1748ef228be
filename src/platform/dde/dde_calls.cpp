/*
 * Keeps texts as counted heap objects behind their handles and answers the other calls with fixed
 * results. Connections and transactions fail and leave an error, which DdeGetLastError hands out
 * once and then clears.
 */
#include "platform/dde.h"

#include <string>
#include <utility>

struct DdeText {
    std::string text;
    // Starts at 1 for the creator; the free that brings it to 0 deletes the text.
    int references = 1;
};

namespace {

constexpr DWORD kInstance = 1;
UINT g_lastError = DMLERR_NO_ERROR;

} // namespace

UINT DdeInitializeA(DWORD* instance, PFNCALLBACK, DWORD, DWORD) {
    *instance = kInstance;
    return DMLERR_NO_ERROR;
}

BOOL DdeUninitialize(DWORD instance) {
    return instance == kInstance;
}

UINT DdeGetLastError(DWORD) {
    return std::exchange(g_lastError, DMLERR_NO_ERROR);
}

HDDEDATA DdeNameService(DWORD, HSZ, HSZ, UINT) {
    // A non-null mark of success that points to nothing and must not be read through.
    return reinterpret_cast<HDDEDATA>(uintptr_t{TRUE});
}

HSZ DdeCreateStringHandleA(DWORD, const char* text, int) {
    return new DdeText{text ? text : ""};
}

BOOL DdeKeepStringHandle(DWORD, HSZ text) {
    if (!text) return FALSE;
    ++text->references;
    return TRUE;
}

BOOL DdeFreeStringHandle(DWORD, HSZ text) {
    if (!text) return FALSE;
    if (--text->references == 0) delete text;
    return TRUE;
}

DWORD DdeQueryStringA(DWORD, HSZ text, char* target, DWORD capacity, int) {
    if (!text) return 0;
    // Without a target this asks for the length, not counting the closing zero.
    if (!target || capacity == 0) return static_cast<DWORD>(text->text.size());
    // Leaves room for the zero: "abcdef" with a capacity of 4 gives "abc" and returns 3.
    const size_t length = text->text.copy(target, capacity - 1);
    target[length] = 0;
    return static_cast<DWORD>(length);
}

HCONV DdeConnect(DWORD, HSZ, HSZ, void*) {
    g_lastError = DMLERR_NO_CONV_ESTABLISHED;
    return nullptr;
}

BOOL DdeDisconnect(HCONV) {
    return FALSE;
}

HDDEDATA DdeClientTransaction(BYTE*, DWORD, HCONV, HSZ, UINT, UINT, DWORD, DWORD*) {
    g_lastError = DMLERR_NO_CONV_ESTABLISHED;
    return nullptr;
}

UINT DdeQueryConvInfo(HCONV, DWORD, CONVINFO*) {
    return 0;
}

BYTE* DdeAccessData(HDDEDATA, DWORD* size) {
    if (size) *size = 0;
    return nullptr;
}

BOOL DdeUnaccessData(HDDEDATA) {
    return FALSE;
}
