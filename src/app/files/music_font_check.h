#pragma once

class NotAgainMessages;

// Tells the user which of the editor's music fonts are missing.
void CheckMusicFonts(NotAgainMessages& messages);
