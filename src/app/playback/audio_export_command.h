#pragma once

class DialogOwner;
class DiskFolder;
class OpenScore;
class VellomarMainWindowPlay;

// Asks where the score's sound shall go, and writes it there.
void ExportAudioOf(OpenScore& score, VellomarMainWindowPlay& play, const DiskFolder& scores,
                   DialogOwner& dialogs);
