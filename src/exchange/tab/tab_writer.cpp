/*
 * Lays out the tablature staves of a score as blocks of text. Write goes through the bars once:
 * CollectBar measures what stands in a bar and fixes its columns, StartBlock writes the margin
 * whenever a new block begins, and WriteBar puts the bar into the shared grid. The grid's origin
 * moves along with this, so each step depends on where the one before it left the origin. Repeat
 * endings are carried from bar to bar in endings_, so the bars must be written in order.
 */
#include "exchange/tab/tab_writer.h"

#include "score/bars/bar.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/notes/note.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

constexpr int kRowsAbove = 7; // for all that stands over a block
// Leaves room for the lyrics of one stave and the chord symbols of the next: below six strings the
// next stave starts at row 12, so its chord symbols are in row 7, just under the lyrics in row 6.
constexpr int kRowsBetweenStaves = 6;
constexpr int kPageWidth = 80;
constexpr int kEndingRow = -3;
constexpr int kTupletRow = -2;
// Where items write while their room is measured: far enough from the edges.
constexpr TabTextGrid::Place kMeasuring{6, 1000};

} // namespace

TabWriter::TabWriter(const Music& music) : music_(music) {
    for (const auto& stave : music.Staves())
        if (IsTablature(*stave)) {
            staves_.push_back(stave.get());
            // Kept in step with staves_, one entry for each stave. GetStrings hands out pointers
            // to these elements, so the vector must not grow after the constructor.
            chords_.emplace_back(*stave);
        }
}

bool TabWriter::IsTablature(const Stave& stave) {
    // Only the start of the first bar counts here; whether a chosen stave is still tablature later
    // on is asked bar by bar in GetStrings.
    const StaveType* const type = stave.GetStaveTypeAt(1, kBarStart, PartSelection());
    return type && type->GetTuning() && !type->GetTuning()->empty();
}

String TabWriter::Write() {
    int row = WriteHeader() + kRowsAbove;
    int column = 0;
    for (int bar = 1; bar <= music_.GetNumBars(); ++bar) {
        const TabColumnMap columns = CollectBar(bar);
        const std::vector<TabStrings> strings = GetStrings(bar);
        // A bar that would pass the page width opens a new block: at column 60 a bar of 25 gives
        // 85, more than 80. The test for column > 0 lets a bar that is too wide by itself stay in
        // the block it opens.
        if (columns.GetWidth() + column > kPageWidth && column > 0) {
            // With one stave of six strings the next block begins 5 + 1 + 7 = 13 rows further
            // down.
            row += (strings.empty() ? 0 : strings.back().GetLastRow() + 1) + kRowsAbove;
            column = 0;
        }
        // Column 0 means that no block is open. StartBlock answers at least 1, so this cannot be
        // mistaken for a bar's place.
        if (column == 0) column = StartBlock(bar, row);
        WriteBar(bar, row, column, columns);
        // One more than the width, for the bar line that WriteBar puts behind the bar.
        column += columns.GetWidth() + 1;
    }
    return grid_.GetText();
}

int TabWriter::WriteHeader() {
    constexpr struct {
        MusicSummary::Field field;
        const WChar* name;
    } fields[] = {{MusicSummary::Title, u"Title: "},        {MusicSummary::Composer, u"Composer: "},
                  {MusicSummary::Arranger, u"Arranger: "},  {MusicSummary::Lyricist, u"Lyricist: "},
                  {MusicSummary::Artist, u"Artist: "},      {MusicSummary::MoreInfo, u"MoreInfo: "},
                  {MusicSummary::Copyright, u"Copyright: "}};
    int row = 0;
    for (const auto& each : fields) {
        const String text = music_.GetMusicSummary().Get(each.field, PartSelection());
        // Line breaks become blanks so that a field keeps to one row; the returned count of rows
        // depends on it. Empty fields take none.
        if (text.IsNotEmpty()) grid_.Put(row++, 0, each.name + text.Replace(u"\n", u" "));
    }
    return row;
}

// Staves that are no tablature for a while take no rows.
std::vector<TabStrings> TabWriter::GetStrings(int bar) const {
    std::vector<TabStrings> strings;
    int row = 0;
    for (size_t i = 0; i < staves_.size(); ++i) {
        const StaveType* const type = staves_[i]->GetStaveTypeAt(bar, kBarStart, PartSelection());
        const int count =
            type && type->GetTuning() ? static_cast<int>(type->GetTuning()->size()) : 0;
        // A stave without strings still gets an entry, because callers use the same index for
        // staves_ and this list. Two staves of six strings get first rows 0 and 12.
        strings.push_back({row, count, type, &chords_[i]});
        if (count > 0) row += count + kRowsBetweenStaves;
    }
    return strings;
}

// Frets and system signs claim room among everything in the bar, whereas lyrics and chord symbols
// are gathered for each stave and only kept clear of each other. A long syllable may therefore
// reach past the next note as long as no other text stands there.
TabColumnMap TabWriter::CollectBar(int index) const {
    TabColumnMap columns;
    const auto measure = [](auto write) {
        TabTextGrid scratch;
        // The origin leaves room for what is written above and to the left of it, which would
        // otherwise be cut off or spoil the measurement.
        scratch.SetOrigin(kMeasuring);
        write(scratch);
        return scratch.Measure();
    };
    const std::vector<TabStrings> strings = GetStrings(index);
    std::vector<std::map<int16_t, TabTextGrid::Extent>> texts(staves_.size());
    for (size_t i = 0; i < staves_.size(); ++i) {
        if (strings[i].count == 0) continue;
        TabStrings own = strings[i];
        // Every stave is measured as if it were the first, so that its string rows stay low enough
        // to have a bit in the extent.
        own.firstRow = 0;
        for (const Item* const item : staves_[i]->GetBarAt(index)->Items()) {
            const TabText kind = GetTabText(*item);
            if (kind == TabText::None) continue;
            const auto extent = measure([&](TabTextGrid& grid) { WriteToTab(*item, own, grid); });
            if (kind == TabText::Frets) {
                columns.AddFrets(item->Position(), static_cast<int>(i), extent);
                continue;
            }
            columns.AddPosition(item->Position());
            if (kind != TabText::FreeText) continue;
            TabTextGrid::Extent& room = texts[i][item->Position()];
            room.start = std::min(room.start, extent.start);
            room.end = std::max(room.end, extent.end);
        }
    }
    for (const Item* const item : music_.GetSystemStave().GetBarAt(index)->Items())
        if (HasSystemTabText(*item))
            columns.AddText(item->Position(), measure([&](TabTextGrid& grid) {
                                // One plain stave of six strings is enough, as the signs are
                                // equally wide on every stave.
                                WriteToSystemTab(*item, {TabStrings()}, grid);
                            }));
    // Has to come before MakeRoomForTexts, which compares columns already assigned and only ever
    // widens them.
    columns.AssignColumns(music_.GetBarLength(index));
    for (const auto& ofStave : texts)
        MakeRoomForTexts(ofStave, columns);
    return columns;
}

void TabWriter::MakeRoomForTexts(const std::map<int16_t, TabTextGrid::Extent>& texts,
                                 TabColumnMap& columns) {
    int16_t previous = kBarStart;
    int end = 0;
    for (const auto& [position, extent] : texts) {
        // Room for the left part of this text, the right part of the previous one and a blank: an
        // end of 3 followed by a start of -1 needs 1 + 3 + 1 = 5 columns. The first text only
        // needs its left part.
        columns.EnsureDistance(previous, position, -extent.start + (end > 0 ? end + 1 : 0));
        previous = position;
        end = extent.end;
    }
    if (end > 0) columns.EnsureDistance(previous, kBarEnd, end + 1);
}

int TabWriter::StartBlock(int bar, int row) {
    constexpr const WChar* kPitches[] = {u"C",  u"C#", u"D",  u"D#", u"E",  u"F",
                                         u"F#", u"G",  u"G#", u"A",  u"A#", u"B"};
    const std::vector<TabStrings> strings = GetStrings(bar);
    grid_.SetOrigin({row, 0});
    int margin = 0;
    // Only the first block names the instruments; the margin becomes the longest name and one
    // blank.
    if (bar == 1) {
        for (size_t i = 0; i < staves_.size(); ++i) {
            const Instrument* const player = staves_[i]->GetInstrument();
            if (!player) continue;
            const String name =
                player->GetNameText(Instrument::FullName, PartSelection()).GetPlainText({});
            grid_.Put(strings[i].GetMiddleRow(), 0, name);
            margin = std::max(margin, name.Length());
        }
        ++margin;
    }
    int nameWidth = 0;
    int lastRow = -1;
    for (const TabStrings& each : strings)
        for (int i = 0; i < each.count; ++i) {
            const int pitch = (*each.type->GetTuning())[i];
            // Pitches count quarter tones, so the remainder within the octave is halved to get a
            // semitone: 32 % 24 / 2 = 4 is E. The pitch must not be negative.
            const String name = kPitches[pitch % kQuarterTonesInOctave / 2];
            grid_.Put(each.GetLastRow() - i, margin, name);
            nameWidth = std::max(nameWidth, name.Length());
            lastRow = std::max(lastRow, each.GetLastRow());
        }
    // Runs through the rows between the staves as well, which joins them at the left edge.
    for (int line = 0; line <= lastRow; ++line)
        grid_.Put(line, margin + nameWidth, u"|");
    return margin + nameWidth + 1;
}

void TabWriter::WriteBar(int index, int row, int column, const TabColumnMap& columns) {
    const TabTextGrid::Place start{row, column};
    // Moves the origin to the item's column and back to the start of the bar, from where
    // WriteLines and WriteEndings count their columns.
    const auto writeAt = [&](const Item& item, auto write) {
        grid_.SetOrigin({row, column + columns.GetColumn(item.Position())});
        write();
        grid_.SetOrigin(start);
    };
    const int width = columns.GetWidth();
    std::vector<TabStrings> strings = GetStrings(index);
    for (size_t i = 0; i < staves_.size(); ++i) {
        if (strings[i].count == 0) continue;
        grid_.SetOrigin(start);
        for (int line = strings[i].firstRow; line <= strings[i].GetLastRow(); ++line) {
            // The dashes come first, since frets and signs are then written over them.
            grid_.Fill(line, 0, width - 1, u'-');
            grid_.Put(line, width, u"|");
        }
        const Bar& bar = *staves_[i]->GetBarAt(index);
        for (const Item* const item : bar.Items())
            if (GetTabText(*item) != TabText::None)
                writeAt(*item, [&] { WriteToTab(*item, strings[i], grid_); });
        WriteLines(bar, strings[i], columns);
    }
    // Must wait until the loop is done, because it breaks the match with staves_. Without it
    // barlines would be drawn for staves that have no strings in this bar.
    std::erase_if(strings, [](const TabStrings& each) { return each.count == 0; });
    for (const Item* const item : music_.GetSystemStave().GetBarAt(index)->Items())
        if (HasSystemTabText(*item))
            writeAt(*item, [&] { WriteToSystemTab(*item, strings, grid_); });
    WriteEndings(index, columns);
}

// |--3--|
void TabWriter::WriteLines(const Bar& bar, const TabStrings& strings, const TabColumnMap& columns) {
    for (const Item* const item : bar.Items()) {
        const auto* tuplet = As<Tuplet>(item);
        if (!tuplet) continue;
        const int end = tuplet->Position() + tuplet->GetDuration();
        // A tuplet that reaches past its bar is not drawn.
        if (end > bar.GetLength()) continue;
        const int from = std::max(columns.GetColumnUpTo(tuplet->Position()), 0);
        const int to = columns.GetColumnFrom(end);
        const int row = strings.firstRow + kTupletRow;
        grid_.Fill(row, from, to, u'-');
        grid_.Put(row, from, u"|");
        grid_.Put(row, to, u"|");
        // Written over the dashes: between columns 2 and 10 the number begins at 6.
        grid_.Put(row, from + (to - from) / 2, String(tuplet->GetLeft()));
    }
}

// |1.
//  ______
void TabWriter::WriteEndings(int index, const TabColumnMap& columns) {
    const Bar& bar = *music_.GetSystemStave().GetBarAt(index);
    const int32_t barStart = bar.GetStartPosition();
    for (const Item* const item : bar.Items()) {
        // Kept with positions in the score, because an ending may go on through later bars.
        if (const auto* line = As<RepeatTimeLine>(item))
            endings_.push_back({line, line->GetStart(), line->GetEnd()});
    }
    const int width = columns.GetWidth();
    for (const LineInProgress& each : endings_) {
        const bool startsHere = each.start >= barStart;
        const bool endsHere = each.end <= barStart + bar.GetLength();
        // An ending from an earlier bar goes on at -1, the column of the bar line before this bar,
        // so that its line has no hole.
        int from = -1;
        if (startsHere) {
            const int before = columns.GetColumnUpTo(each.start - barStart);
            // The bracket stands one column before what it begins at; for column 0 that is the bar
            // line to the left.
            from = before < 0 ? 0 : before - 1;
            const LineStyle* const style = each.line->GetLineStyle();
            grid_.Put(kEndingRow, from, u"|");
            if (style) grid_.Put(kEndingRow, from + 1, style->GetCaption().GetPlainText({}));
            ++from;
        }
        const int end = endsHere ? columns.GetColumnFrom(each.end - barStart) : width;
        if (endsHere) grid_.Put(kEndingRow, end, u"|");
        // The line goes one row higher, where underscores look like the top of the bracket. An
        // ending within one bar is drawn up to and including its closing column, others stop one
        // column short.
        grid_.Fill(kEndingRow - 1, from, startsHere && endsHere ? end : end - 1, u'_');
    }
    // Finished endings go only after they were drawn, or their last bar would lack its line.
    std::erase_if(endings_, [&](const LineInProgress& each) {
        return each.end <= barStart + bar.GetLength();
    });
}
