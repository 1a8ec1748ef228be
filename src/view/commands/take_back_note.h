#pragma once

class ScoreView;

// What was typed before the caret goes, and the caret goes back there: so one can do it again and
// again. False when no notes are typed now, or on a tablature, where the caret stays on its note.
bool TakeBackNote(ScoreView& view);
