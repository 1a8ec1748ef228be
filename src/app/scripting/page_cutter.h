#pragma once

class DiskFolder;
class GuiWindow;
class ScoreSaver;

// Asks for a folder of scores, from `start` on, and where each is cut off. What is left of them is
// saved beside them, under their names with "_V" added.
void CutPagesFromFolder(GuiWindow& window, const DiskFolder& start, const ScoreSaver& saver);
