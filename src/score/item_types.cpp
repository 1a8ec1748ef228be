// Makes items by their type code, for readers.
#include "score/bar_rest.h"
#include "score/lines/hairpin.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/note_rest.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/text/system_text_item.h"

std::shared_ptr<Item> CreateItem(int typeCode) {
    switch (typeCode) {
    case TypeCode::Clef:
        return std::make_shared<Clef>();
    case TypeCode::SpecialBarline:
        return std::make_shared<SpecialBarline>();
    case TypeCode::TimeSignature:
        return std::make_shared<TimeSignature>();
    case TypeCode::KeySignature:
        return std::make_shared<KeySignature>();
    case TypeCode::Line:
        return std::make_shared<Line>();
    case TypeCode::CrescendoLine:
        return std::make_shared<CrescendoLine>();
    case TypeCode::DiminuendoLine:
        return std::make_shared<DiminuendoLine>();
    case TypeCode::Slur:
        return std::make_shared<Slur>();
    case TypeCode::Trill:
        return std::make_shared<TrillLine>();
    case TypeCode::SystemTextItem:
        return std::make_shared<SystemTextItem>();
    case TypeCode::Text:
        return std::make_shared<Text>();
    case TypeCode::Transposition:
        return std::make_shared<Transposition>();
    case TypeCode::StaveTypeChange:
        return std::make_shared<StaveTypeChange>();
    case TypeCode::BarRest:
        return std::make_shared<BarRest>();
    case TypeCode::NoteRest:
        return std::make_shared<NoteRest>();
    default:
        return nullptr;
    }
}
