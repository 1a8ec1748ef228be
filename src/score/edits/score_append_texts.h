#pragma once

class Music;

// Texts of a score that becomes part of another one go on saying what they say: its title, its
// composer and the like are written out, as the other score has its own. Running texts that only
// name parts go, since the other score's name them on its later pages, too. Nothing is recorded.
void SettleTexts(Music& music);
