#pragma once

#include <cstdint>
#include <functional>

class Bar;
class Music;
class StaveBase;

// Values beside the bars of a score file name them by numbers: those of their stave in the file,
// which can be that of a part, and of the bar.

// The system stave first.
void ForEachStaveInFile(const Music& music, int32_t writtenPart,
                        const std::function<void(const StaveBase& stave, int number)>& visit);
// Null where a damaged file names one that isn't there.
Bar* FindBarInFile(const Music& music, int stave, int bar);
