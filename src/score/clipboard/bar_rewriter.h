#pragma once

class EditContext;
class Music;

// Whether there are notes or rests from a bar up to the next time signature.
bool HasNotesInTime(const Music& music, int fromBar);

// Writes the music from a bar up to the next time signature anew, in bars and beams of the time
// that is in force there. False, with nothing changed, when a new barline would cut a tuplet.
// The notes keep their fingering as pasted ones do (Paster::Target).
bool RewriteBars(Music& music, int fromBar, const EditContext& edit, bool keepsFingering = true);
