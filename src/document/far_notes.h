#pragma once

class EditContext;
class Music;

// Finds the notes that came to the edit's bars and reach so far out of their stave that they may
// meet what stands at the neighbour staves or systems. They want room as new signs do.
void AskRoomForFarNotes(const Music& music, const EditContext& edit, int staveGap);
