#pragma once

class EditContext;
class FontFace;
class Music;
class String;

// The fonts of a whole score. Each change is a part of the edit.

// That of ordinary texts. Every text style in the old one takes the new one, and so do single words.
void SetMainTextFont(Music& music, const String& name, const EditContext& edit);
// The same for signs in texts, such as dynamics.
void SetMusicTextFont(Music& music, const String& name, const EditContext& edit);

// The font of notes, rests and the like. A music font has faces of its own for special signs, chord
// symbols and percussion, which the styles of those take if `changesSpecialSigns`.
FontFace GetMusicFont(const Music& music);
void SetMusicFont(Music& music, const FontFace& font, bool changesSpecialSigns,
                  const EditContext& edit);
