/*
 * Decides which items appear in a tab and writes their characters. GetTabText and HasSystemTabText
 * are asked first, and only items they accept may go to the matching write function. Everything is
 * placed relative to the grid's origin, so the same code serves to measure an item in a scratch
 * grid and to write it in the final one.
 */
#include "exchange/tab/tab_items.h"

#include "exchange/tab/tab_chords.h"
#include "score/housestyle/stave_type.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/note_rest.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

constexpr int kChordSymbolRow = -5;
constexpr int kTimeRow = -2;
constexpr int kDurationRow = -1;
constexpr int kLyricsRow = 6; // below six strings

void WriteNotes(const NoteRest& noteRest, const TabStrings& strings, TabTextGrid& grid) {
    const TabChords::Chord& chord = strings.chords->Get(noteRest);
    // Strings count upwards from the lowest row: of six strings in rows 0 to 5, string 0 is
    // written in row 5 and string 5 in row 0.
    for (const TabChords::Fret& fret : chord.frets)
        grid.Put(strings.GetLastRow() - fret.string, chord.column, fret.text);
    grid.Put(strings.firstRow + kDurationRow, chord.column, chord.length);
}

void WriteLyric(const LyricItem& lyric, const TabStrings& strings, TabTextGrid& grid) {
    String text = lyric.GetStyledString().GetPlainText(PartSelection());
    if (lyric.GetSyllableType() == LyricItem::Syllable::WithinWord) text += u'-';
    // Centres the syllable, with its hyphen, about the item's column: four characters begin at 1 -
    // 2 = -1 and cover -1 to 2. Staves with more than six strings push the row down.
    grid.Put(strings.firstRow + std::max(kLyricsRow, strings.count), 1 - text.Length() / 2, text);
}

void WriteBarline(BarlineType type, const TabStrings& strings, TabTextGrid& grid) {
    const bool isStart = type == BarlineType::StartRepeat;
    // A start repeat grows to the right, with the line at 0, stars at 1 and a dash at 2. An end
    // repeat grows to the left from -1, with stars at -2 and the dash at -3. A double barline has
    // no stars, so its dash is at -2.
    const int line = isStart ? 0 : -1;
    const int inwards = isStart ? 1 : -1;
    for (int row = strings.firstRow; row <= strings.GetLastRow(); ++row)
        grid.Put(row, line, u"|");
    int column = line + inwards;
    if (type != BarlineType::Double) {
        grid.Put(strings.GetMiddleRow() - 1, column, u"*");
        grid.Put(strings.GetMiddleRow(), column, u"*");
        column += inwards;
    }
    grid.Put(strings.GetMiddleRow(), column, u"-");
}

} // namespace

TabText GetTabText(const Item& item) {
    switch (item.TypeId()) {
    case TypeCode::NoteRest:
        return TabText::Frets;
    case TypeCode::BarRest:
        // Nothing is written for it, but its position still gets a column.
        return TabText::PositionOnly;
    case TypeCode::LyricItem:
        return TabText::FreeText;
    case TypeCode::Text:
        return static_cast<const Text&>(item).IsChordSymbol() ? TabText::FreeText : TabText::None;
    default:
        return TabText::None;
    }
}

void WriteToTab(const Item& item, const TabStrings& strings, TabTextGrid& grid) {
    if (const auto* chord = As<NoteRest>(item)) WriteNotes(*chord, strings, grid);
    if (const auto* lyric = As<LyricItem>(item)) WriteLyric(*lyric, strings, grid);
    // Does not ask again whether the text is a chord symbol; the caller has to have checked with
    // GetTabText.
    if (item.TypeId() == TypeCode::Text)
        grid.Put(strings.firstRow + kChordSymbolRow, 0,
                 static_cast<const Text&>(item).GetStyledString().GetPlainText({}, true));
}

bool HasSystemTabText(const Item& item) {
    if (item.TypeId() == TypeCode::TimeSignature) return true;
    const auto* barline = As<SpecialBarline>(item);
    if (!barline) return false;
    const BarlineType type = barline->GetBarlineType();
    return type == BarlineType::StartRepeat || type == BarlineType::EndRepeat ||
           type == BarlineType::Double;
}

void WriteToSystemTab(const Item& item, const std::vector<TabStrings>& staves, TabTextGrid& grid) {
    if (const auto* time = As<TimeSignature>(item)) {
        grid.Put(kTimeRow, 0, String(time->GetTop()) + u"/" + String(time->GetDenominator()));
        return;
    }
    // The cast relies on HasSystemTabText having accepted the item, since whatever is no time
    // signature is taken for a barline here.
    const BarlineType type = static_cast<const SpecialBarline&>(item).GetBarlineType();
    for (const TabStrings& strings : staves)
        WriteBarline(type, strings, grid);
}
