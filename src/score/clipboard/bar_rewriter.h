#pragma once

class EditContext;
class Music;

// Whether there is music that another bar length would not fit, from a bar up to the next time
// signature.
bool HasNotesOfOtherLength(const Music& music, int fromBar, int length);

// Writes the music from a bar up to the next time signature anew, in bars of the time that is in
// force there. False, with nothing changed, when a new barline would cut a tuplet.
bool RewriteBars(Music& music, int fromBar, const EditContext& edit);
