#pragma once

#include "exchange/tab/tab_chords.h"
#include "exchange/tab/tab_column_map.h"
#include "exchange/tab/tab_items.h"
#include "exchange/tab/tab_text_grid.h"

#include <vector>

class Bar;
class Line;
class Music;
class Stave;

// Writes the tablature staves of a score as people read them in plain text: a row for each string,
// frets for notes, rhythm above them. Blocks of bars stand below each other.
class TabWriter {
public:
    explicit TabWriter(const Music& music);

    static bool IsTablature(const Stave& stave);
    String Write();

private:
    struct LineInProgress {
        const Line* line;
        int32_t start; // in the score
        int32_t end;
    };

    int WriteHeader();
    std::vector<TabStrings> GetStrings(int bar) const;
    TabColumnMap CollectBar(int bar) const;
    static void MakeRoomForTexts(const std::map<int16_t, TabTextGrid::Extent>& texts,
                                 TabColumnMap& columns);
    int StartBlock(int bar, int row); // answers the column of the first bar
    void WriteBar(int bar, int row, int column, const TabColumnMap& columns);
    void WriteLines(const Bar& bar, const TabStrings& strings, const TabColumnMap& columns);
    void WriteEndings(int bar, const TabColumnMap& columns);

    const Music& music_;
    std::vector<const Stave*> staves_;
    std::vector<TabChords> chords_; // of each of them
    std::vector<LineInProgress> endings_;
    TabTextGrid grid_;
};
