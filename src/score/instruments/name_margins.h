#pragma once

class EditContext;
class Music;
struct PartSelection;

// Makes room for the names of instruments at the left of systems: the margins follow the widest
// full and the widest short name. Edits of instruments do it when they end.
void UpdateNameMargins(Music& music, const EditContext& edit);

// From the right end of the names to the staves: what the rules say, or what brackets need.
int GetNameGap(const Music& music, const PartSelection& part);
