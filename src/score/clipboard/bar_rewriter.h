#pragma once

#include <memory>

class EditContext;
class Music;
class TimeSignature;

// Whether there are notes or rests from a bar up to the next time signature.
bool HasNotesInTime(const Music& music, int fromBar);

// Puts a time signature at a bar, or takes away the one there (null), and writes the music up to
// the next one anew in bars and beams of its time. Where the bars stay as long as they were, only
// the beams change. False, with nothing changed at all, when a new barline would cut a tuplet. The
// notes keep their fingering as pasted ones do (Paster::Target).
bool ChangeTime(Music& music, int bar, std::shared_ptr<TimeSignature> time, const EditContext& edit,
                bool keepsFingering = true);
