#pragma once

// When the desktop's display goes, nobody can be asked any more: `hook` is called, and the program
// ends as soon as it returns.
void SetDisplayLostHook(void (*hook)());
