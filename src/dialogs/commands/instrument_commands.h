#pragma once

class ScoreView;

// Lets the user add, remove and order the instruments of the view's score.
void EditInstruments(ScoreView& view);
