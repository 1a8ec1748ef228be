#include "interpreter/sk_rvalue.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/symbols/symbol_item.h"
#include "scripting/names/key_names.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

namespace {

template <typename Kind>
Kind& As(const ScriptPlace& place) {
    return static_cast<Kind&>(*place.item);
}

// A symbol's size is kept in the bits from this one.
constexpr int kSizeShift = 1;
constexpr int kMostSize = 3;

bool SetSymbolSize(const ScriptPlace& place, const skRValue& value) {
    const int size = value.ToInteger();
    if (size < 0 || size > kMostSize) return false;
    const int others = As<SymbolItem>(place).GetSize() & ~(kMostSize << kSizeShift);
    As<SymbolItem>(place).SetSize(static_cast<uint8_t>(others | size << kSizeShift),
                                  place.BarEdit());
    return true;
}

const ClefStyle* ClefStyleOf(const ScriptPlace& place) {
    return As<Clef>(place).GetClefStyle(place.part);
}

} // namespace

const ScriptNames& SymbolNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"Size",
             [](const ScriptPlace& place, skRValue& value) {
                 value = As<SymbolItem>(place).GetSize() >> kSizeShift & kMostSize;
                 return true;
             }},
            {u"Index",
             [](const ScriptPlace& place, skRValue& value) {
                 const Symbol* const symbol = As<SymbolItem>(place).GetSymbolDef();
                 value = symbol ? place.music.GetHouseStyle().Symbols().PositionOf(*symbol) : -1;
                 return true;
             }},
            {u"Name",
             [](const ScriptPlace& place, skRValue& value) {
                 const Symbol* const symbol = As<SymbolItem>(place).GetSymbolDef();
                 value = symbol ? symbol->GetName() : String();
                 return true;
             }},
        },
        {{u"Size", SetSymbolSize}},
        {},
    };
    return names;
}

const ScriptNames& TimeSignatureNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"Numerator",
             [](const ScriptPlace& place, skRValue& value) {
                 value = As<TimeSignature>(place).GetTop();
                 return true;
             }},
            {u"Denominator",
             [](const ScriptPlace& place, skRValue& value) {
                 value = As<TimeSignature>(place).GetDenominator();
                 return true;
             }},
            {u"Text",
             [](const ScriptPlace& place, skRValue& value) {
                 value = As<TimeSignature>(place).GetText();
                 return true;
             }},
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
            {u"Sharps",
             [](const ScriptPlace& place, skRValue& value) {
                 value = As<KeySignature>(place).GetSharps(place.part);
                 return true;
             }},
            {u"AsText",
             [](const ScriptPlace& place, skRValue& value) {
                 const auto& key = As<KeySignature>(place);
                 value = KeyName(key.GetSharps(place.part), key.IsMajor(place.part));
                 return true;
             }},
            {u"Major",
             [](const ScriptPlace& place, skRValue& value) {
                 value = As<KeySignature>(place).IsMajor(place.part);
                 return true;
             }},
        },
        {},
        {},
    };
    return names;
}

const ScriptNames& BarlineNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {{u"BarlineType",
          [](const ScriptPlace& place, skRValue& value) {
              value = String(BarlineTypeName(As<SpecialBarline>(place).GetBarlineType()));
              return true;
          }}},
        {},
        {},
    };
    return names;
}

const ScriptNames& ClefNames() {
    static const ScriptNames names = {
        &ItemNames(),
        {
            {u"ClefStyle",
             [](const ScriptPlace& place, skRValue& value) {
                 value = ClefStyleOf(place) ? ClefStyleOf(place)->GetName() : String();
                 return true;
             }},
            {u"StyleId",
             [](const ScriptPlace& place, skRValue& value) {
                 value = ClefStyleOf(place) ? ClefStyleOf(place)->GetId().Text() : String();
                 return true;
             }},
        },
        {},
        {},
    };
    return names;
}
