#pragma once

class Music;
class ScoreInStream;

// Scores in the files of older versions of the editor.

// Takes what such a file cannot hold out of the music, or puts it into the form that it had then:
// for a copy that is only written. `version` is that of the editor.
void PrepareForOlderVersion(Music& music, int version);

// Brings music that was read into today's form. Answers whether notes or signs of the staves had
// another one.
bool UpdateOlderMusic(Music& music, ScoreInStream& stream);
