#pragma once

// Conversations with other programs. A program can register a service, but so far nobody reaches it
// and no other service is found; texts by handle work.

#include "platform/types.h"

using HSZ = struct DdeText*;
using HCONV = struct DdeConversation*;
using HDDEDATA = struct DdeData*;
using PFNCALLBACK = HDDEDATA (*)(UINT type, UINT format, HCONV conversation, HSZ topic, HSZ service,
                                 HDDEDATA data, DWORD_PTR first, DWORD_PTR second);

constexpr int CP_WINANSI = 1004; // code page 1252
constexpr DWORD CBF_SKIP_ALLNOTIFICATIONS = 0x003C0000;
constexpr UINT DNS_REGISTER = 1;
constexpr UINT DNS_UNREGISTER = 2;
constexpr DWORD QID_SYNC = 0xFFFFFFFF;
constexpr UINT XTYP_CONNECT = 0x1062;
constexpr UINT XTYP_EXECUTE = 0x4050;
constexpr UINT DDE_FACK = 0x8000;
constexpr UINT DMLERR_NO_ERROR = 0;
constexpr UINT DMLERR_NO_CONV_ESTABLISHED = 0x400A;

struct CONVINFO {
    DWORD cb;
    DWORD_PTR hUser;
    HCONV hConvPartner;
    HSZ hszSvcPartner;
    HSZ hszServiceReq; // the service that was asked for
    HSZ hszTopic;
    HSZ hszItem;
};

UINT DdeInitializeA(DWORD* instance, PFNCALLBACK callback, DWORD flags, DWORD reserved);
BOOL DdeUninitialize(DWORD instance);
UINT DdeGetLastError(DWORD instance);
HDDEDATA DdeNameService(DWORD instance, HSZ name, HSZ reserved, UINT command); // null: it failed

// Texts are counted: each Create and Keep needs a Free.
HSZ DdeCreateStringHandleA(DWORD instance, const char* text, int codePage);
BOOL DdeKeepStringHandle(DWORD instance, HSZ text);
BOOL DdeFreeStringHandle(DWORD instance, HSZ text);
DWORD DdeQueryStringA(DWORD instance, HSZ text, char* target, DWORD capacity, int codePage);

HCONV DdeConnect(DWORD instance, HSZ service, HSZ topic, void* context);
BOOL DdeDisconnect(HCONV conversation);
HDDEDATA DdeClientTransaction(BYTE* data, DWORD size, HCONV conversation, HSZ item, UINT format,
                              UINT type, DWORD timeout, DWORD* result);
UINT DdeQueryConvInfo(HCONV conversation, DWORD transaction, CONVINFO* info);
BYTE* DdeAccessData(HDDEDATA data, DWORD* size);
BOOL DdeUnaccessData(HDDEDATA data);
