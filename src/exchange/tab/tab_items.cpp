#include "exchange/tab/tab_items.h"

#include "score/housestyle/stave_type.h"
#include "score/lyrics/lyric_item.h"
#include "score/note_rest.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/text/text_item.h"
#include "score/tie.h"

#include <algorithm>

namespace {

constexpr int kChordSymbolRow = -5;
constexpr int kTimeRow = -2;
constexpr int kDurationRow = -1;
constexpr int kLyricsRow = 6; // below six strings

// "5", "?" below the open string, "5+" when it is held.
String GetFret(const Note& note, const StaveType::Tuning& tuning) {
    const int quarterTones = note.Chrom2() - tuning[note.StringNum()];
    const String fret = quarterTones < 0 ? String(u"?") : String(quarterTones / 2);
    return note.IsTied() && !note.IsTiedWithSlide() ? fret + u"+" : fret;
}

void WriteNotes(const NoteRest& chord, const TabStrings& strings, TabTextGrid& grid) {
    const StaveType::Tuning& tuning = *strings.type->GetTuning();
    for (const Note& note : chord.Notes())
        if (note.StringNum() >= 0 && note.StringNum() < static_cast<int>(tuning.size()))
            grid.Put(strings.GetLastRow() - note.StringNum(), 0, GetFret(note, tuning));
    constexpr WChar kLetters[] = u"XTSEQHW"; // from the 64th to the whole note
    constexpr int kFirstCode = 4;
    const int index = chord.DurationCode() - kFirstCode;
    const bool hasLetter = index >= 0 && index < WStrLength(kLetters);
    grid.Put(strings.firstRow + kDurationRow, 0,
             String(hasLetter ? kLetters[index] : u' ') + String(u'.', chord.Dots()));
}

void WriteLyric(const LyricItem& lyric, const TabStrings& strings, TabTextGrid& grid) {
    String text = lyric.GetStyledString().GetPlainText(PartSelection());
    if (lyric.GetSyllableType() == LyricItem::Syllable::WithinWord) text += u'-';
    grid.Put(strings.firstRow + std::max(kLyricsRow, strings.count), 1 - text.Length() / 2, text);
}

void WriteBarline(BarlineType type, const TabStrings& strings, TabTextGrid& grid) {
    const bool isStart = type == BarlineType::StartRepeat;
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
    if (item.TypeId() == TypeCode::NoteRest)
        WriteNotes(static_cast<const NoteRest&>(item), strings, grid);
    if (item.TypeId() == TypeCode::LyricItem)
        WriteLyric(static_cast<const LyricItem&>(item), strings, grid);
    if (item.TypeId() == TypeCode::Text)
        grid.Put(strings.firstRow + kChordSymbolRow, 0,
                 static_cast<const Text&>(item).GetStyledString().GetPlainText({}, true));
}

bool HasSystemTabText(const Item& item) {
    if (item.TypeId() == TypeCode::TimeSignature) return true;
    if (item.TypeId() != TypeCode::SpecialBarline) return false;
    const BarlineType type = static_cast<const SpecialBarline&>(item).GetBarlineType();
    return type == BarlineType::StartRepeat || type == BarlineType::EndRepeat ||
           type == BarlineType::Double;
}

void WriteToSystemTab(const Item& item, const std::vector<TabStrings>& staves, TabTextGrid& grid) {
    if (item.TypeId() == TypeCode::TimeSignature) {
        const auto& time = static_cast<const TimeSignature&>(item);
        grid.Put(kTimeRow, 0, String(time.GetTop()) + u"/" + String(time.GetDenominator()));
        return;
    }
    const BarlineType type = static_cast<const SpecialBarline&>(item).GetBarlineType();
    for (const TabStrings& strings : staves)
        WriteBarline(type, strings, grid);
}
