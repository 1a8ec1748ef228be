#pragma once

class GuiDialog;

// The number that was typed into a field. Outside the range the user is told what fits, and the
// answer is false: the dialog stays.
bool ReadNumber(GuiDialog& dialog, int field, int lowest, int highest, int& number);
