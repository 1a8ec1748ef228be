// Makes items by their type code, for readers.
#include "score/bars/bar_number.h"
#include "score/bars/bar_rest.h"
#include "score/chords/guitar_frame.h"
#include "score/lines/box_line.h"
#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/ritard_line.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/note_rest.h"
#include "score/pictures/graphic.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/signatures/tuplet.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"

#include <array>

namespace {

// All instances have the same signature whatever the Kind, so that one table can hold pointers to
// them. Kind must derive from Item and be constructible without arguments; what a reader finds in
// the stream is filled in afterwards.
template <typename Kind>
std::shared_ptr<Item> Make() {
    return std::make_shared<Kind>();
}

// By type code; null for what is no item.
constexpr auto kMakers = [] {
    // The braces set every entry to null, so a code that gets no line below stays without a maker
    // and CreateItem answers null for it. The table is built at compile time: a code at or above
    // EndOfBarItems would be an index out of range and would not compile.
    std::array<std::shared_ptr<Item> (*)(), TypeCode::EndOfBarItems> makers{};
    // The code in the brackets and the class must belong together, since nothing compares them
    // with the TypeId of the object made. A second line for the same code would silently replace
    // the first.
    makers[TypeCode::Clef] = Make<Clef>;
    makers[TypeCode::SpecialBarline] = Make<SpecialBarline>;
    makers[TypeCode::TimeSignature] = Make<TimeSignature>;
    makers[TypeCode::KeySignature] = Make<KeySignature>;
    makers[TypeCode::Line] = Make<Line>;
    makers[TypeCode::ArpeggioLine] = Make<ArpeggioLine>;
    makers[TypeCode::CrescendoLine] = Make<CrescendoLine>;
    makers[TypeCode::DiminuendoLine] = Make<DiminuendoLine>;
    makers[TypeCode::GlissandoLine] = Make<GlissandoLine>;
    makers[TypeCode::OctavaLine] = Make<OctavaLine>;
    makers[TypeCode::PedalLine] = Make<PedalLine>;
    makers[TypeCode::RepeatTimeLine] = Make<RepeatTimeLine>;
    makers[TypeCode::Slur] = Make<Slur>;
    makers[TypeCode::Trill] = Make<TrillLine>;
    makers[TypeCode::Box] = Make<BoxLine>;
    makers[TypeCode::BeamLine] = Make<BeamLine>;
    makers[TypeCode::LyricItem] = Make<LyricItem>;
    makers[TypeCode::Tuplet] = Make<Tuplet>;
    makers[TypeCode::HighLight] = Make<HighLight>;
    makers[TypeCode::RitardLine] = Make<RitardLine>;
    makers[TypeCode::SymbolItem] = Make<SymbolItem>;
    makers[TypeCode::SystemTextItem] = Make<SystemTextItem>;
    makers[TypeCode::Text] = Make<Text>;
    makers[TypeCode::BarNumber] = Make<BarNumber>;
    makers[TypeCode::GuitarFrame] = Make<GuitarFrame>;
    makers[TypeCode::Transposition] = Make<Transposition>;
    makers[TypeCode::RehearsalMark] = Make<RehearsalMark>;
    makers[TypeCode::StaveTypeChange] = Make<StaveTypeChange>;
    makers[TypeCode::BarRest] = Make<BarRest>;
    makers[TypeCode::NoteRest] = Make<NoteRest>;
    makers[TypeCode::Graphic] = Make<Graphic>;
    makers[TypeCode::SystemSymbolItem] = Make<SystemSymbolItem>;
    return makers;
}();

} // namespace

std::shared_ptr<Item> CreateItem(int typeCode) {
    // A negative code turns into a huge unsigned number, -1 into the greatest one, so the single
    // comparison below rejects codes on both sides of the table.
    const auto index = static_cast<size_t>(typeCode);
    // The bound is tested first, because the entry may only be read when the index is inside. The
    // second test catches the gaps in the table.
    return index < kMakers.size() && kMakers[index] ? kMakers[index]() : nullptr;
}
