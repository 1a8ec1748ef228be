#pragma once

// The procedures that pictures are drawn with.
extern const char* const kPostScriptProlog;
// The start of what is set up before the drawing begins.
extern const char* const kPostScriptSetup;
