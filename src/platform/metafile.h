#pragma once

// Enhanced metafiles: drawing kept as its calls.

#include "platform/types.h"

// A context whose drawing goes into a metafile, at `path` or in memory; `frame` is in 0.01 mm,
// null: the bounds of the drawing. Not written yet: there is never such a context, which callers
// take as a file that cannot be made.
HDC CreateEnhMetaFile(HDC reference, const WCHAR* path, const RECT* frame,
                      const WCHAR* description);
HENHMETAFILE CloseEnhMetaFile(HDC dc);
BOOL DeleteEnhMetaFile(HENHMETAFILE file);
