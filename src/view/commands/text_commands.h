#pragma once

class ScoreView;
class StyleId;

// Commands for texts on the page.
void EditSelectedText(ScoreView& view);
// In a style of the score: at the selection, or where the user clicks next.
void CreateText(ScoreView& view, const StyleId& style);
