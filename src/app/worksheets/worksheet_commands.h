#pragma once

class VellomarMainWindow;

// Opens what the user makes in the worksheet creator. False when nothing was made.
bool RunWorksheetCreator(VellomarMainWindow& window);
// The current score goes into the library.
void SaveAsWorksheet(VellomarMainWindow& window);
void EditWorksheetLibrary(VellomarMainWindow& window);
