#pragma once

class ScoreView;

// Exchanges two voices, 0 to 3, in the selected passage.
void ExchangeVoices(ScoreView& view, int first, int second);
// What is selected belongs to all voices; notes and rests stay in theirs.
void PutIntoAllVoices(ScoreView& view);
// What can be in several voices joins this one, 0 to 3, or leaves it; notes and rests move to it.
void ToggleVoice(ScoreView& view, int voice);
// Makes a tuplet of so many notes that begins with the selected one: 3 in the time of 2.
void MakeQuickTuplet(ScoreView& view, int notes);
