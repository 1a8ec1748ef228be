#pragma once

// The calls that the program offers to libraries are used by nobody in it. This keeps the linker
// from dropping them.
void KeepLibraryCalls();
