#pragma once

// Enhanced metafiles: drawing kept as its calls.

#include "platform/types.h"

// A context whose drawing goes into a metafile at `path`; `frame` is in 0.01 mm, null: the bounds
// of the drawing. The device that it stands for has 1,200 dots an inch.
HDC CreateEnhMetaFile(HDC reference, const WCHAR* path, const RECT* frame,
                      const WCHAR* description);
// Writes the file, and ends the context. Null when it can't be written; the file that was there
// then stays.
HENHMETAFILE CloseEnhMetaFile(HDC dc);
BOOL DeleteEnhMetaFile(HENHMETAFILE file); // the handle; the file stays
