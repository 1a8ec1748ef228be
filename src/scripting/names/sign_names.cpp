/*
 * Gives scripts the names for symbols, time and key signatures, barlines, clefs, rehearsal marks
 * and guitar frames. Each table stands before ItemNames, which gets the names it does not handle.
 * Handlers reach their object through ItemOf, whose cast is right only if the table was chosen by
 * the item's type, as NamesOfType does. Most names can only be read; the setters are for the size
 * of a symbol and the fingerings of a guitar frame.
 */
#include "document/score.h"
#include "interpreter/sk_rvalue.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "scripting/names/key_names.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

namespace {

// The cast is unchecked and place.item must not be null, so use it just in handlers of the table
// that belongs to Kind.
template <typename Kind>
Kind& ItemOf(const ScriptPlace& place) {
    return static_cast<Kind&>(*place.item);
}

// A symbol's size is kept in the bits from this one.
constexpr int kSizeShift = 1;
// Serves as the upper limit and also as the mask of the two size bits, so it has to stay of the
// form 2^n - 1.
constexpr int kMostSize = 3;

// Replaces the two size bits and keeps the others, which share the same byte. With 9 stored and a
// new size of 3, clearing the bits with ~6 leaves 9, and adding 3 << 1 gives 15. A size outside 0
// to 3 is refused and leaves the symbol as it was.
bool SetSymbolSize(const ScriptPlace& place, const skRValue& value) {
    const int size = value.ToInteger();
    if (size < 0 || size > kMostSize) return false;
    const int others = ItemOf<SymbolItem>(place).GetSize() & ~(kMostSize << kSizeShift);
    ItemOf<SymbolItem>(place).SetSize(static_cast<uint8_t>(others | size << kSizeShift),
                                      place.BarEdit());
    return true;
}

// Null when the clef has no style for this part; the getters then answer with an empty string.
const ClefStyle* ClefStyleOf(const ScriptPlace& place) {
    return ItemOf<Clef>(place).GetClefStyle(place.part);
}

int32_t MarkNumberOf(const ScriptPlace& place) {
    return place.music.GetSystemStave().GetRehearsalMarkNumber(ItemOf<RehearsalMark>(place));
}

// Fingerings are no step of the history.
template <typename Change>
bool ChangeFrame(const ScriptPlace& place, Change change) {
    // The change itself takes no edit context, so the steps after it are needed: one marks the
    // score as modified, the other has the stave redrawn at this bar. The context serves just to
    // reach the list of changes.
    change(ItemOf<GuitarFrame>(place));
    place.score.SetModified(true);
    const BarEditContext context = place.BarEdit();
    context.Changes().AddRedrawStave(context.bar);
    return true;
}

// Capturing by reference is fine here, since ChangeFrame calls the lambda before it returns.
bool SetFingerings(const ScriptPlace& place, const skRValue& value) {
    return ChangeFrame(place, [&](GuitarFrame& frame) { frame.SetFingerings(value.ToString()); });
}

bool SetShowsFingerings(const ScriptPlace& place, const skRValue& value) {
    return ChangeFrame(place,
                       [&](GuitarFrame& frame) { frame.SetShowsFingerings(value.ToBool()); });
}

} // namespace

const ScriptNames& SymbolNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"Size", MakeGetter([](const ScriptPlace& place) {
                 // The shift binds tighter than the mask: for a stored 15, 15 >> 1 is 7 and 7 & 3
                 // is 3, so the bit above the size is dropped.
                 return ItemOf<SymbolItem>(place).GetSize() >> kSizeShift & kMostSize;
             })},
            {u"Index", MakeGetter([](const ScriptPlace& place) {
                 const Symbol* const symbol = ItemOf<SymbolItem>(place).GetSymbolDef();
                 // The index is the symbol's position in the house style of this score; -1 stands
                 // for an item without a definition.
                 return symbol ? place.music.GetHouseStyle().Symbols().PositionOf(*symbol) : -1;
             })},
            {u"Name", MakeGetter([](const ScriptPlace& place) {
                 const Symbol* const symbol = ItemOf<SymbolItem>(place).GetSymbolDef();
                 return symbol ? symbol->GetName() : String();
             })},
        },
        {{u"Size", SetSymbolSize}},
        {},
    };
    return names;
}

const ScriptNames& TimeSignatureNames() {
    // The braces follow the order of ScriptNames: base, getters, setters, methods. The empty ones
    // have to stay to hold their places, and make these names read-only.
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"Numerator", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<TimeSignature>(place).GetTop();
             })},
            {u"Denominator", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<TimeSignature>(place).GetDenominator();
             })},
            {u"Text", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<TimeSignature>(place).GetText();
             })},
        },
        {},
        {},
    };
    return names;
}

const ScriptNames& KeySignatureNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"Sharps", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<KeySignature>(place).GetSharps(place.part);
             })},
            {u"AsText", MakeGetter([](const ScriptPlace& place) {
                 const auto& key = ItemOf<KeySignature>(place);
                 // Built from the same two values, for the same part, that Sharps and Major give,
                 // so the three names agree with each other.
                 return KeyName(key.GetSharps(place.part), key.IsMajor(place.part));
             })},
            {u"Major", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<KeySignature>(place).IsMajor(place.part);
             })},
        },
        {},
        {},
    };
    return names;
}

const ScriptNames& BarlineNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {{u"BarlineType", MakeGetter([](const ScriptPlace& place) {
              return String(BarlineTypeName(ItemOf<SpecialBarline>(place).GetBarlineType()));
          })}},
        {},
        {},
    };
    return names;
}

const ScriptNames& ClefNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"ClefStyle", MakeGetter([](const ScriptPlace& place) {
                 // A missing style gives empty text and still counts as answered, unlike
                 // InitialClefStyle of a stave, which answers false.
                 return ClefStyleOf(place) ? ClefStyleOf(place)->GetName() : String();
             })},
            {u"StyleId", MakeGetter([](const ScriptPlace& place) {
                 return ClefStyleOf(place) ? ClefStyleOf(place)->GetId().Text() : String();
             })},
        },
        {},
        {},
    };
    return names;
}

const ScriptNames& RehearsalMarkNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"Mark", MakeGetter([](const ScriptPlace& place) { return MarkNumberOf(place); })},
            {u"MarkAsText", MakeGetter([](const ScriptPlace& place) {
                 // FormatMark gets both the number of the bar and that of the mark, and the style
                 // from the engraving rules says how to write them. The system stave turns the
                 // bar's index into its number.
                 const int bar = place.item->GetBar()->GetIndex();
                 return FormatMark(place.music.GetEngravingRules().GetRehearsalMarksStyle(),
                                   place.music.GetSystemStave().GetBarNumber(bar),
                                   MarkNumberOf(place));
             })},
        },
        {},
        {},
    };
    return names;
}

const ScriptNames& GuitarFrameNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"ChordName", MakeGetter([](const ScriptPlace& place) {
                 // The chord name has no setter; the two fingering names below can be written,
                 // both through ChangeFrame.
                 return ItemOf<GuitarFrame>(place).GetChordNameText();
             })},
            {u"Fingerings", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<GuitarFrame>(place).GetFingerings();
             })},
            {u"ShowFingerings", MakeGetter([](const ScriptPlace& place) {
                 return ItemOf<GuitarFrame>(place).ShowsFingerings();
             })},
        },
        {{u"Fingerings", SetFingerings}, {u"ShowFingerings", SetShowsFingerings}},
        {},
    };
    return names;
}
