#pragma once

#include "gui/key_code.h"

class ScoreView;

// Digits that were typed for a number: they add notes at an interval, or write frets on tablature.
bool IsNumberCommand(int command);
void EnterNumberByCommand(ScoreView& view, int command);

// What a digit key does while the user writes tablature; else -1. Passages keep the values that it
// gives to notes elsewhere.
int FindFretCommand(const ScoreView& view, KeyCode key);
