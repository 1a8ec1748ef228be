#pragma once

#include <cstdint>

class EditContext;
class LyricItem;
class StaveBase;

// The line behind a word ends with the last note that is sung to it, hyphens with the next
// syllable.

// The last note before that time becomes the last one that is sung to it.
void EndAtNoteBefore(LyricItem& word, int32_t time, const EditContext& edit);
// After notes went from some bars.
void EndWordsAtNotes(const StaveBase& stave, int firstBar, int lastBar, const EditContext& edit);
// After a syllable came to a note to which another one was held.
void EndWordsBefore(const LyricItem& syllable, const EditContext& edit);
