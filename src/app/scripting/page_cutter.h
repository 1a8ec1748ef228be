#pragma once

class VellomarMainWindow;

// Asks for a folder of scores, and where each is cut off. What is left of them is saved beside
// them, under their names with "_V" added.
void CutPagesFromFolder(VellomarMainWindow& window);
