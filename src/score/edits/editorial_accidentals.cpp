/*
 * Rewrites accidentals that are printed as symbols or figures so that they fit their chords after
 * the notes have changed. Collect has to run on the items while the old notes are there, because
 * it copies the old note and what the sign meant. Follow runs after the change and reads the new
 * note from the same chord, so chords and items must live on between the two. Symbols go by the
 * top note of the chord, figures by the bottom one.
 */
#include "score/edits/editorial_accidentals.h"

#include "score/bars/bar.h"
#include "score/edits/item_state.h"
#include "score/engraving/engraving_styles.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_state.h"
#include "score/symbols/symbol_item.h"
#include "score/text/styled_string_tokenizer.h"
#include "score/text/text_item.h"

#include <array>
#include <cstdlib>
#include <optional>

namespace {

constexpr int kSharp = 2; // quarter tones
constexpr int kMostAccidental = 2 * kSharp;

// What the accidental of a note that is some steps away becomes.
int FollowNote(const Note& before, const Note& after, int steps, int accidental) {
    // The rise from the old note to the pitch that was meant stays the same, and what the new step
    // lacks of it is the accidental. A natural D over C lies 4 quarter tones above it. When the C
    // becomes E, 4 above E is wanted, but the next step F lies just 2 above, so 2 is left: a
    // sharp.
    const int rise = NaturalPitch(before.Diat() + steps) + accidental - before.Chrom2();
    return after.Chrom2() + rise - NaturalPitch(after.Diat() + steps);
}

// 0 for other symbols.
int FindNatural(int symbol) {
    // The list has the accidentals around their natural, a place for each quarter tone: natural -
    // 2 is the flat, natural + 4 the double sharp. Follow counts on the same order when it picks
    // the new symbol.
    for (const int natural : {MusicSymbol::PlainNatural, MusicSymbol::BracketedNatural})
        if (std::abs(symbol - natural) <= kMostAccidental) return natural;
    return 0;
}

// Signs over an ornament are about the note above, signs under it about the one below.
int FindNeighbour(const Item& sign, const SymbolList& symbols) {
    constexpr int firstOrnament = 32; // in the score's symbols
    constexpr int lastOrnament = 47;
    const PartSelection score;
    for (const Item* const item : sign.GetBar()->Items()) {
        if (item->Position() != sign.Position() || !item->SharesVoice(sign.Voices())) continue;
        // A trill means the note above wherever the sign stands. Heights are compared only for
        // ornaments that are symbols.
        if (item->TypeId() == TypeCode::Trill) return 1;
        if (item->TypeId() != TypeCode::SymbolItem) continue;
        const Symbol* const symbol = static_cast<const SymbolItem*>(item)->GetSymbolDef();
        const int number = symbol ? symbols.PositionOf(*symbol) : 0;
        if (number >= firstOrnament && number <= lastOrnament)
            return sign.GetDy(score) < item->GetDy(score) ? -1 : 1;
    }
    return 0;
}

bool IsFiguredBass(const Text& text) {
    const TextStyle* const style = text.GetTextStyle();
    return style && style->GetId() == StyleIds::TextStaffSpaceFiguredbass;
}

std::optional<int> ReadAccidental(WChar sign) {
    if (sign == u'b') return -kSharp;
    if (sign == u'n') return 0;
    if (sign == u'#') return kSharp;
    return std::nullopt;
}

String WriteAccidental(int accidental) {
    if (accidental == 0) return u"n";
    const String sign(accidental < 0 ? u"b" : u"#");
    // Figures are written in whole sharps and flats: 1 and 2 give one sign, 3 and 4 give two.
    return std::abs(accidental) > kSharp ? sign + sign : sign;
}

// The interval beside an accidental, before or behind it; alone, it means the third.
int FindFigure(const String& line, int accidental) {
    // Digits behind the accidental win over those before it: "6#5" gives 5, "6#" gives 6, and "#"
    // alone gives 3.
    int first = accidental + 1;
    int end = first;
    while (IsDigitChar(line.At(end)))
        ++end;
    if (end == first) {
        first = end = accidental;
        while (first > 0 && IsDigitChar(line.At(first - 1)))
            --first;
    }
    constexpr int third = 3;
    return first == end ? third : line.Mid(first, end - first).ToInt();
}

using KeyAccidentals = std::array<int, kStepsInOctave>;

// Kept with the figures at collecting time, so that Follow judges the old signs by the key they
// were written in.
KeyAccidentals GetKeyAccidentals(const Item& item) {
    const StaveState state = GetStateAt(item, PartSelection());
    KeyAccidentals key;
    for (int step = 0; step < kStepsInOctave; ++step)
        key[step] = state.KeyAccidental(step);
    return key;
}

// Old music has a sharp also where it raises a flat of the key to a natural.
bool IsRelativeToKey(int accidental, int inKey) {
    return (accidental > 0 && inKey < 0) || (accidental < 0 && inKey > 0);
}

// A line of figures over the new bass note. Words, such as "tasto solo", stay.
String FollowFigures(const String& line, const Note& before, const Note& after,
                     const KeyAccidentals& key) {
    const String signs(u"0123456789b#n+-_/ ()[]");
    String followed;
    for (int i = 0; i < line.Length(); ++i) {
        // One foreign character makes the whole line count as words, and it is returned as it
        // came, even if signs before it were already rewritten. Without this the b or n in a word
        // would be taken for an accidental.
        if (signs.FindFirst(line.At(i)) < 0) return line;
        const std::optional<int> accidental = ReadAccidental(line.At(i));
        // Figures count the bass note itself as 1, so a third is 2 steps away.
        const int steps = accidental ? FindFigure(line, i) - 1 : 0;
        const int now = accidental ? FollowNote(before, after, steps, *accidental) : 0;
        // The old sign is copied where it speaks relative to the key, or where the new one would
        // need more than a double sharp or flat.
        if (!accidental || std::abs(now) > kMostAccidental ||
            IsRelativeToKey(*accidental, key[(before.Diat() + steps) % kStepsInOctave]))
            followed += line.At(i);
        else
            followed += WriteAccidental(now);
    }
    return followed;
}

} // namespace

void EditorialAccidentals::Collect(Item& item) {
    const bool isSign = item.TypeId() == TypeCode::SymbolItem;
    const bool isFigures =
        item.TypeId() == TypeCode::Text && IsFiguredBass(static_cast<const Text&>(item));
    if (!isSign && !isFigures) return;
    // Rests and places without a chord have no note to follow, so their signs are not collected.
    const NoteRest* const chord = item.GetBar()->FindNoteRestAt(item.Position(), item.Voices());
    if (!chord || !chord->HasNotes()) return;
    if (isSign) return CollectSign(static_cast<SymbolItem&>(item), {chord, chord->GetTopNote()});
    figures_.push_back(
        {static_cast<Text*>(&item), {chord, chord->GetBottomNote()}, GetKeyAccidentals(item)});
}

void EditorialAccidentals::CollectSign(SymbolItem& sign, const AtNote& at) {
    const SymbolList& symbols = music_.GetHouseStyle().Symbols();
    const int symbol = sign.GetSymbolDef() ? symbols.PositionOf(*sign.GetSymbolDef()) : 0;
    const int natural = FindNatural(symbol);
    if (natural > 0)
        signs_.push_back({&sign, natural, symbol - natural, FindNeighbour(sign, symbols), at});
}

void EditorialAccidentals::Follow(const EditContext& edit) const {
    for (const Sign& each : signs_) {
        const int accidental = FollowNote(each.at.before, each.at.chord->GetTopNote(),
                                          each.neighbour, each.accidental);
        // Outside this range the number would leave the accidentals around the natural and name
        // another symbol, so the old one stays.
        if (std::abs(accidental) <= kMostAccidental)
            each.item->SetSymbol(&music_.GetHouseStyle().Symbols().At(each.natural + accidental),
                                 each.item->GetBar()->Context(edit));
    }
    for (const Figures& each : figures_) {
        StyledString& text = each.text->GetStyledString();
        StyledStringTokenizer tokens(text.GetText());
        String followed;
        // Only runs of text are rewritten. Other codes go back as they stood in the source, and
        // each run is judged alone, so words in one do not keep figures in another from changing.
        for (TextCode code = tokens.Next(); code != TextCode::End; code = tokens.Next())
            followed += code == TextCode::Text
                            ? FollowFigures(tokens.GetValue(), each.at.before,
                                            each.at.chord->GetBottomNote(), each.key)
                            : tokens.GetSource();
        text.SetTextUndoable(followed, each.text->GetBar()->Context(edit));
    }
}
