#pragma once

#include "score/items/type_codes.h"

#include <memory>
#include <type_traits>

class ArpeggioLine;
class BarNumber;
class BarRest;
class BarSpacing;
class BeamLine;
class BoxLine;
class Clef;
class CrescendoLine;
class DiminuendoLine;
class GlissandoLine;
class Graphic;
class GuitarFrame;
class Hairpin;
class HighLight;
class Instrument;
class KeySignature;
class Line;
class LyricItem;
class MusicKeyword;
class NoteRest;
class PedalLine;
class RehearsalMark;
class RepeatTimeLine;
class RhythmItem;
class RitardLine;
class Slur;
class SpecialBarline;
class StaveTypeChange;
class SymbolItem;
class SystemSymbolItem;
class SystemTextItem;
class Text;
class TimeSignature;
class Transposition;
class TrillLine;
class Tuplet;
template <int Code>
class LineOfKind;

// The type codes of a class's objects, with those of the classes that derive from it. As needs a
// line here for each class that it is asked for.
template <typename Kind>
struct CodesOf;

template <int... Codes>
struct AnyOfCodes {
    static constexpr bool Has(int code) { return ((code == Codes) || ...); }
};

template <int Code>
struct CodesOf<LineOfKind<Code>> : AnyOfCodes<Code> {};
template <>
struct CodesOf<Line> {
    static constexpr bool Has(int code) { return IsLineType(code) || code == TypeCode::TieLine; }
};
// clang-format off
template <> struct CodesOf<ArpeggioLine> : AnyOfCodes<TypeCode::ArpeggioLine> {};
template <> struct CodesOf<BarNumber> : AnyOfCodes<TypeCode::BarNumber> {};
template <> struct CodesOf<BarRest> : AnyOfCodes<TypeCode::BarRest> {};
template <> struct CodesOf<BarSpacing> : AnyOfCodes<TypeCode::BarSpacing> {};
template <> struct CodesOf<BeamLine> : AnyOfCodes<TypeCode::BeamLine> {};
template <> struct CodesOf<BoxLine> : AnyOfCodes<TypeCode::Box> {};
template <> struct CodesOf<Clef> : AnyOfCodes<TypeCode::Clef> {};
template <> struct CodesOf<CrescendoLine> : AnyOfCodes<TypeCode::CrescendoLine> {};
template <> struct CodesOf<DiminuendoLine> : AnyOfCodes<TypeCode::DiminuendoLine> {};
template <> struct CodesOf<GlissandoLine> : AnyOfCodes<TypeCode::GlissandoLine> {};
template <> struct CodesOf<Graphic> : AnyOfCodes<TypeCode::Graphic> {};
template <> struct CodesOf<GuitarFrame> : AnyOfCodes<TypeCode::GuitarFrame> {};
template <> struct CodesOf<Hairpin> : AnyOfCodes<TypeCode::CrescendoLine, TypeCode::DiminuendoLine> {};
template <> struct CodesOf<HighLight> : AnyOfCodes<TypeCode::HighLight> {};
template <> struct CodesOf<Instrument> : AnyOfCodes<TypeCode::Instrument> {};
template <> struct CodesOf<KeySignature> : AnyOfCodes<TypeCode::KeySignature> {};
template <> struct CodesOf<LyricItem> : AnyOfCodes<TypeCode::LyricItem> {};
template <> struct CodesOf<MusicKeyword> : AnyOfCodes<TypeCode::MusicKeyword> {};
template <> struct CodesOf<NoteRest> : AnyOfCodes<TypeCode::NoteRest> {};
template <> struct CodesOf<PedalLine> : AnyOfCodes<TypeCode::PedalLine> {};
template <> struct CodesOf<RehearsalMark> : AnyOfCodes<TypeCode::RehearsalMark> {};
template <> struct CodesOf<RepeatTimeLine> : AnyOfCodes<TypeCode::RepeatTimeLine> {};
template <> struct CodesOf<RhythmItem> : AnyOfCodes<TypeCode::BarRest, TypeCode::NoteRest> {};
template <> struct CodesOf<RitardLine> : AnyOfCodes<TypeCode::RitardLine> {};
template <> struct CodesOf<Slur> : AnyOfCodes<TypeCode::Slur, TypeCode::TieLine> {};
template <> struct CodesOf<SpecialBarline> : AnyOfCodes<TypeCode::SpecialBarline> {};
template <> struct CodesOf<StaveTypeChange> : AnyOfCodes<TypeCode::StaveTypeChange> {};
template <> struct CodesOf<SymbolItem> : AnyOfCodes<TypeCode::SymbolItem, TypeCode::SystemSymbolItem> {};
template <> struct CodesOf<SystemSymbolItem> : AnyOfCodes<TypeCode::SystemSymbolItem> {};
template <> struct CodesOf<SystemTextItem> : AnyOfCodes<TypeCode::SystemTextItem> {};
template <> struct CodesOf<Text> : AnyOfCodes<TypeCode::Text, TypeCode::SystemTextItem> {};
template <> struct CodesOf<TimeSignature> : AnyOfCodes<TypeCode::TimeSignature> {};
template <> struct CodesOf<Transposition> : AnyOfCodes<TypeCode::Transposition> {};
template <> struct CodesOf<TrillLine> : AnyOfCodes<TypeCode::Trill> {};
template <> struct CodesOf<Tuplet> : AnyOfCodes<TypeCode::Tuplet> {};
// clang-format on

// The item as one of a class: null when it is of another, as dynamic_cast has it, for the price of
// a look at its code. Takes references and pointers of every kind, null too:
//     const auto* chord = As<NoteRest>(item);
//     if (!chord) continue;
template <typename Kind, typename Object>
auto* As(Object&& object) {
    if constexpr (requires { object.TypeId(); }) {
        return As<Kind>(&object);
    } else {
        auto* const found = std::to_address(object);
        using Found = std::remove_reference_t<decltype(*found)>;
        using Result = std::conditional_t<std::is_const_v<Found>, const Kind, Kind>;
        return found && CodesOf<Kind>::Has(found->TypeId()) ? static_cast<Result*>(found) : nullptr;
    }
}
