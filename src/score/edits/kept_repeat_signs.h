#pragma once

class EditContext;
class Music;

// Before the bars from `first` to the one before `behind` go: "D.C. al Coda", "To Coda" or "Fine"
// stands one bar earlier then, unless what it needs goes, too. A second ending whose first one goes
// is none any more. Segno and coda are those of KeepHeldSigns.
void KeepRepeatSigns(Music& music, int first, int behind, const EditContext& edit);
