#pragma once

// Writes the dump that the editor's crash handler asks for in its block of shared memory, and
// answers there.
void WriteDumpFromSharedBlock();
