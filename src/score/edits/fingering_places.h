#pragma once

class EditContext;
class Music;

// Fingerings that are selected go from their place over the stave to the left of their noteheads,
// past the accidentals. Those of a chord go to its notes from the top down.
void PutFingeringsBesideNotes(Music& music, const EditContext& edit);
