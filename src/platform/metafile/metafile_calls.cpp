#include "platform/metafile.h"

HDC CreateEnhMetaFile(HDC, const WCHAR*, const RECT*, const WCHAR*) {
    return nullptr;
}

HENHMETAFILE CloseEnhMetaFile(HDC) {
    return nullptr;
}

BOOL DeleteEnhMetaFile(HENHMETAFILE) {
    return FALSE;
}
