#pragma once

class ScoreView;

// The commands of the House Style menu for texts and fonts.
void EditTextStyles(ScoreView& view);
void EditFonts(ScoreView& view);
