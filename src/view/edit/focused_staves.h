#pragma once

class Music;
class SelectionRange;
struct PartSelection;

// While the view shows only some staves, a passage from one of them to another leaves out those
// between: their music is not to be seen, and must not go with it.
void LeaveOutHiddenStaves(SelectionRange& range, const Music& music, const PartSelection& part);
