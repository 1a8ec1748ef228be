/*
 * Keeps the default offsets for one type of object, together with offsets that were defaults
 * earlier, and stores the current ones. The IsUsual methods compare an offset with all of these,
 * and the Keep methods add to the earlier ones without duplicates. Read and Write have to go
 * through the same fields in the same order.
 */
#include "score/options/editable_type_options.h"

#include "score/items/type_codes.h"
#include "score/parts/part_selection.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

bool Has(const std::vector<int16_t>& offsets, int offset) {
    return std::ranges::find(offsets, offset) != offsets.end();
}

void Keep(std::vector<int16_t>& offsets, int offset) {
    if (!Has(offsets, offset)) offsets.push_back(static_cast<int16_t>(offset));
}

} // namespace

// The defaults of score and parts both count, whichever of them the object is shown in.
bool EditableTypeOptions::IsUsualDx(int dx) const {
    return dx == DefaultDx || dx == DefaultDxInParts || Has(EarlierDx, dx);
}

bool EditableTypeOptions::IsUsualDy(int dy) const {
    return dy == DefaultDy || dy == DefaultDyInParts || Has(EarlierDy, dy);
}

void EditableTypeOptions::KeepDx(int dx) {
    Keep(EarlierDx, dx);
}

void EditableTypeOptions::KeepDy(int dy) {
    Keep(EarlierDy, dy);
}

void EditableTypeOptions::KeepEarlierPlacesOf(const EditableTypeOptions& earlier) {
    for (const int dx : earlier.EarlierDx)
        KeepDx(dx);
    for (const int dy : earlier.EarlierDy)
        KeepDy(dy);
}

// Takes over the other record's current defaults as well as its earlier ones. If its DefaultDy was
// 64 and this one has 96, an object at 64 still counts as usual.
void EditableTypeOptions::KeepPlacesOf(const EditableTypeOptions& earlier) {
    KeepEarlierPlacesOf(earlier);
    KeepDx(earlier.DefaultDx);
    KeepDx(earlier.DefaultDxInParts);
    KeepDy(earlier.DefaultDy);
    KeepDy(earlier.DefaultDyInParts);
}

// The file holds these records without their type.
void EditableTypeOptions::Read(ScoreInStream& stream) {
    if (stream.IsTreeNodeMode()) stream.BeginObject(TypeCode::TypeOptions);
    stream.Int16(u"DefaultDx", DefaultDx);
    stream.Int16(u"DefaultDy", DefaultDy);
    stream.UInt32(u"OptionFlags", OptionFlags);
    stream.SizedSection([&] {
        // Files before 26.12 have one pair of offsets, which then holds for parts too. The return
        // below leaves only the section, so the object is still ended.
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
    // In a part's file the offsets for parts take the place of the main ones, because there the
    // part is read as a full score.
    stream.Int16(u"DefaultDx", asPart ? DefaultDxInParts : DefaultDx);
    stream.Int16(u"DefaultDy", asPart ? DefaultDyInParts : DefaultDy);
    stream.UInt32(u"OptionFlags", OptionFlags);
    stream.SizedSection([&] {
        stream.Int16(u"DefaultDxInParts", DefaultDxInParts);
        stream.Int16(u"DefaultDyInParts", DefaultDyInParts);
    });
    if (stream.IsTextForm()) stream.EndObject();
}
