#pragma once

class StaveBase;

// Files have the words of all voices at one height. Where some of a stave meet there, those of each
// lower voice go below all of the voices above it.
void PartWordsOfVoices(const StaveBase& stave);
