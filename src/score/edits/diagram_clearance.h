#pragma once

class EditContext;
class GuitarFrame;
class SystemTextItem;

// Tempo marks and other words of the whole system stand above the chord diagrams that they would be
// printed over. Both items have to be in the score.
void LiftWordsOver(const GuitarFrame& diagram, const EditContext& edit);
void LiftOverDiagrams(SystemTextItem& words, const EditContext& edit);
