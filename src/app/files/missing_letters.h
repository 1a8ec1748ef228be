#pragma once

class NotAgainMessages;

// Tells the user which scripts no installed font has, when letters of them were to be drawn.
void TellMissingLetters(NotAgainMessages& messages);
