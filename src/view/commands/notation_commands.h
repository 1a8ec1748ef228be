#pragma once

class ScoreView;

// How selected notes are written, without a change of what they sound like.
void ResetBeamGroups(ScoreView& view); // by the time signature
void ResetStemsAndBeams(ScoreView& view);
void ClearArticulations(ScoreView& view);
void RedoTablatureFingering(ScoreView& view);

// A colour of the user's for what is selected; then the same one again.
void ChooseColour(ScoreView& view);
void ReapplyColour(ScoreView& view);
