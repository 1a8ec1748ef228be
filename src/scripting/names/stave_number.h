#pragma once

class StaveBase;
struct ScriptPlace;

// From 1, among the staves that the script sees; one more than there are for another stave.
int GetStaveNumber(const ScriptPlace& place, const StaveBase& stave);
