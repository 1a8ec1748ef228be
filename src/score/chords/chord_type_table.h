#pragma once

#include "core/text/string_list.h"

#include <cstdint>
#include <span>
#include <vector>

// The types of chord that can be chosen, and how they are written. Stored scores hold their
// numbers, 0 to 81. Intervals are in quarter tones above the root, one bit for each.
class ChordTypeTable {
public:
    // Each line of `extraSuffixes` is the name of a type and further ways to write its suffix,
    // with commas between them; lines that begin with "#" are comments.
    explicit ChordTypeTable(const String& extraSuffixes = {});
    // The table of this run, with the suffixes of "Extra chord mappings.txt" beside the program.
    static const ChordTypeTable& Get();

    static int GetCount();
    // Where a type stands in a list; 0 for one that doesn't exist.
    static int GetDisplayPosition(int id);
    static int GetAtDisplayPosition(int position);

    int FindBySuffix(const String& suffix) const;               // -1 for none
    int FindByName(const String& name) const;                   // -1 for none
    static int FindByIntervals(std::span<const int> intervals); // 0 for none

    String GetSuffix(int id) const;
    String GetName(int id) const;
    static uint32_t GetIntervals(int id);
    static uint32_t GetRequired(int id);   // what a fingering must hold
    static uint32_t GetNotDoubled(int id); // what at most one string may sound

    // The 17 ways to spell a note, from "C" to "B".
    const StringList& GetNoteNames() const { return noteNames_; }

private:
    struct ExtraSuffix {
        int id;
        String text;
    };

    void ReadExtraSuffixes(const String& text);

    StringList noteNames_;
    StringList suffixes_; // by display position, as the names
    StringList names_;
    std::vector<ExtraSuffix> extraSuffixes_;
};
