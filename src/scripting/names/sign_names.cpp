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
            {u"Size", MakeGetter([](const ScriptPlace& place) {
                 return As<SymbolItem>(place).GetSize() >> kSizeShift & kMostSize;
             })},
            {u"Index", MakeGetter([](const ScriptPlace& place) {
                 const Symbol* const symbol = As<SymbolItem>(place).GetSymbolDef();
                 return symbol ? place.music.GetHouseStyle().Symbols().PositionOf(*symbol) : -1;
             })},
            {u"Name", MakeGetter([](const ScriptPlace& place) {
                 const Symbol* const symbol = As<SymbolItem>(place).GetSymbolDef();
                 return symbol ? symbol->GetName() : String();
             })},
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
            {u"Numerator", MakeGetter([](const ScriptPlace& place) {
                 return As<TimeSignature>(place).GetTop();
             })},
            {u"Denominator", MakeGetter([](const ScriptPlace& place) {
                 return As<TimeSignature>(place).GetDenominator();
             })},
            {u"Text", MakeGetter([](const ScriptPlace& place) {
                 return As<TimeSignature>(place).GetText();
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
                 return As<KeySignature>(place).GetSharps(place.part);
             })},
            {u"AsText", MakeGetter([](const ScriptPlace& place) {
                 const auto& key = As<KeySignature>(place);
                 return KeyName(key.GetSharps(place.part), key.IsMajor(place.part));
             })},
            {u"Major", MakeGetter([](const ScriptPlace& place) {
                 return As<KeySignature>(place).IsMajor(place.part);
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
              return String(BarlineTypeName(As<SpecialBarline>(place).GetBarlineType()));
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
