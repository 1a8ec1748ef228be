#pragma once

class OpenScore;
class VellomarMainWindow;

// Asks where the score's sound shall go, and writes it there.
void ExportAudioOf(OpenScore& score, VellomarMainWindow& window);
