/*
 * Keeps a score's style lists and moves them to and from the stream. Serialize and Read take the
 * records in the same order, so a record added to one needs the same place in the other. Read then
 * completes what it got, with the text styles loaded before the symbols that are restored from
 * them.
 */
#include "score/housestyle/house_style.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_lists.h"
#include "score/housestyle/swing_pattern.h"
#include "score/housestyle/symbol_category.h"
#include "score/housestyle/text_style.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

HouseStyle::HouseStyle() = default;
// Destroying lists of unique_ptr needs the complete types, which are included above.
HouseStyle::~HouseStyle() = default;

NoteStyle& HouseStyle::GetNoteStyle(int number) const {
    // Shared by all houses without note styles, so a change made through the reference shows in
    // each.
    static NoteStyle ordinary; // for scores without styles
    if (noteStyles_.empty()) return ordinary;
    // As size_t a negative number becomes huge, so -1 gets style 0, like a number past the end.
    return *noteStyles_[static_cast<size_t>(number) < noteStyles_.size() ? number : 0];
}

StaveType* HouseStyle::GetDefaultStaveType() const {
    for (const auto& type : staveTypes_)
        if (type->Default) return type.get();
    // Without a marked default the first type serves. Callers must expect null when there are
    // none.
    return staveTypes_.IsEmpty() ? nullptr : &staveTypes_.At(0);
}

void HouseStyle::Serialize(ScoreOutStream& stream) const {
    stream.SetList(ScoreList::Symbols, symbols_);

    stream.Record(u"SpacingTable", spacing_);
    WriteStyleList(stream, u"TextStyles", textStyles_);
    stream.Records(u"SymbolCategories", symbolCategories_);
    stream.Records(u"Symbols", symbols_);
    WriteStyleList(stream, u"PenStyles", penStyles_);
    WriteStyleList(stream, u"LineStyles", lineStyles_);
    WriteStyleList(stream, u"ClefStyles", clefStyles_);
    stream.Records(u"NoteStyles", noteStyles_);
    WriteStyleList(stream, u"StaveTypes", staveTypes_);
    // Read makes the same test, which keeps both in step.
    if (stream.IsFrom(7, 0)) WriteStyleList(stream, u"SwingStyles", swingPatterns_);
}

// Older files have no heading for the jazz signs that they get.
static void AddHeadingOfJazz(HouseStyle& house) {
    constexpr int scoop = 96;
    HouseStyle::SymbolCategoryList& headings = house.SymbolCategories();
    const auto next = std::ranges::find_if(
        headings, [](const auto& heading) { return heading->StartIndex >= scoop; });
    const bool hasHeading = next != headings.end() && (*next)->StartIndex == scoop;
    // With starts at 64 and 208 the new heading goes before 208; with none from 96 on it goes to
    // the end.
    if (hasHeading || headings.empty() || house.Symbols().At(scoop).GetName() != u"Scoop") return;
    headings.insert(next, std::make_unique<SymbolCategory>(u"Jazz"_s, scoop));
}

void HouseStyle::Read(ScoreInStream& stream) {
    stream.Record(u"SpacingTable", spacing_);
    ReadStyleList(stream, u"TextStyles", textStyles_);
    stream.Records(u"SymbolCategories", symbolCategories_);
    stream.Records(u"Symbols", symbols_);
    symbols_.RestoreBuiltInSymbols(textStyles_);
    AddHeadingOfJazz(*this);
    ReadStyleList(stream, u"PenStyles", penStyles_);
    ReadStyleList(stream, u"LineStyles", lineStyles_);
    ReadStyleList(stream, u"ClefStyles", clefStyles_);
    stream.Records(u"NoteStyles", noteStyles_);
    ReadStyleList(stream, u"StaveTypes", staveTypes_);
    if (stream.IsFrom(7, 0)) ReadStyleList(stream, u"SwingStyles", swingPatterns_);
    // True for streams before 7.0 and for later ones whose list is empty.
    if (swingPatterns_.IsEmpty())
        for (int preset = 0; preset < SwingPattern::kPresetCount; ++preset)
            swingPatterns_.Add(std::make_unique<SwingPattern>(preset));
    symbols_.BindSymbols();
    AddMissingDefaults(*this);
}
