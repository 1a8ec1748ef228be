#pragma once

class EditContext;
class Score;

// Staves and systems get the room that their notes and signs need, where nobody has chosen another.
//
// Pages are laid out from the gaps that bars keep, so that nothing moves when a file is opened. So
// the room is given where something comes that needs it: when an edit brings signs, with an import,
// and with a new part. Bars are counted from 1, and both count.
void MakeStaveRoom(Score& score, int firstBar, int lastBar, const EditContext& edit);
// In all bars of the edit's part, whose pages nobody has seen yet.
void MakeStaveRoomEverywhere(Score& score, const EditContext& edit);
// Its systems have other neighbours than those of the score. The part is that of the edit.
void MakeRoomInNewPart(Score& score, const EditContext& edit);
