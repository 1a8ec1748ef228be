#pragma once

class EditContext;
class Music;
class ProgressCallback;

// Puts all bars of another score behind those of this one, which takes over the styles and pictures
// that it lacks. Where they meet, clefs, keys and the like change as the other score needs it. The
// other score is left without bars. False, with nothing changed, for another number of staves.
bool AppendScore(Music& music, Music& other, const EditContext& edit,
                 ProgressCallback* progress = nullptr);
