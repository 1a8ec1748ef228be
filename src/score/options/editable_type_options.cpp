#include "score/options/editable_type_options.h"

#include "score/items/type_codes.h"
#include "score/parts/part_selection.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

// The file holds these records without their type.
void EditableTypeOptions::Read(ScoreInStream& stream) {
    if (stream.IsTreeNodeMode()) stream.BeginObject(TypeCode::TypeOptions);
    stream.Int16(u"DefaultDx", DefaultDx);
    stream.Int16(u"DefaultDy", DefaultDy);
    stream.UInt32(u"OptionFlags", OptionFlags);
    stream.SizedSection([&] {
        DefaultDxInParts = DefaultDx;
        DefaultDyInParts = DefaultDy;
        if (!stream.IsFrom(26, 12)) return;
        stream.Int16(u"DefaultDxInParts", DefaultDxInParts);
        stream.Int16(u"DefaultDyInParts", DefaultDyInParts);
    });
    if (stream.IsTreeNodeMode()) stream.EndObject();
}

void EditableTypeOptions::Write(ScoreOutStream& stream) const {
    // The file of a part is a score of its own.
    const bool asPart = stream.GetCurrentPartId() != kFullScore;
    if (stream.IsTextForm()) stream.BeginObject(TypeCode::TypeOptions);
    stream.Int16(u"DefaultDx", asPart ? DefaultDxInParts : DefaultDx);
    stream.Int16(u"DefaultDy", asPart ? DefaultDyInParts : DefaultDy);
    stream.UInt32(u"OptionFlags", OptionFlags);
    stream.SizedSection([&] {
        stream.Int16(u"DefaultDxInParts", DefaultDxInParts);
        stream.Int16(u"DefaultDyInParts", DefaultDyInParts);
    });
    if (stream.IsTextForm()) stream.EndObject();
}
