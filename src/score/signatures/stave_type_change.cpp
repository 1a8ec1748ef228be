/*
 * Puts another stave type in force from a place in the bar on, where each part can have a type of
 * its own beside the default. Whether it applies to a part is decided by the inherited enabling
 * and by a rule for types without lines. Enter hands the type to the running stave state; drawing
 * does so as well, after the mark, so that what follows on the stave is drawn with the new type.
 */
#include "score/signatures/stave_type_change.h"

#include "score/housestyle/house_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"

#include <algorithm>

StaveTypeChange::StaveTypeChange(StaveType* type, int16_t position, const PartSelection& madeFor)
    : PartEnableable(madeFor, position), types_(type) {
    // Made in a part, the type goes into the default and into that part's override. The override
    // also exempts the part from the rule about staves without lines.
    if (madeFor.part != kFullScore) types_.Override(madeFor.part) = type;
}

void StaveTypeChange::CountStyleUses(int delta) {
    // The sign of delta counts, not its size: above zero switches counting on, otherwise off.
    ForEachStyle(types_, [delta](auto& type) { type.SetCounted(delta > 0); });
}

void StaveTypeChange::SetStaveType(StaveType* type, const PartSelection& part) {
    types_.Set(part, type);
}

bool StaveTypeChange::IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                                      int barIndex) const {
    // In the first bar it holds even where it is disabled for the part.
    if (barIndex == 0) return true;
    const bool enabled = Enabled().Get(part);
    if (!enabled || part.part == kFullScore || types_.HasOverride(part.part)) return enabled;
    // Staves without lines save space in the score; a part can show the lines throughout.
    const StaveType* const ofScore = types_.Default();
    // Left out if the option is on, the change is enabled in the score and the score's type has 0
    // lines. Enabled for the part but not in the score, it stays.
    return !(rules.GetOmitNoLinesStaveTypeChangesInPart(part) && Enabled().Default() && ofScore &&
             ofScore->StaveLines == 0);
}

PartIdSet StaveTypeChange::PartsWithValues() const {
    // The full score is in the set even without any override.
    PartIdSet parts{kFullScore};
    AddParts(parts, types_);
    return parts;
}

void StaveTypeChange::TakeValues(const PartEnableable& other, int32_t part) {
    // The cast requires that other is a StaveTypeChange too. Without a type there, this one keeps
    // what it has.
    StaveType* const type = static_cast<const StaveTypeChange&>(other).types_.Get(part);
    if (!type) return;
    types_.Override(part) = type;
}

void StaveTypeChange::RemapStyles(const StyleMapper& mapper) {
    // The parameter is a reference, so the assignment exchanges the entry in types_ itself.
    ForEachStyle(types_, [&](auto& type) { type = mapper.MapStaveType(type); });
}

void StaveTypeChange::Enter(StaveState& state) const {
    if (const StaveType* const type = GetStaveType(state.GetPart())) state.SetStaveType(type);
}

// Nothing is printed: a slanted mark shows where the change is, for clicks and with hidden objects.
void StaveTypeChange::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    if (!IsEnabledAt(state)) return;
    Item::DrawOnStave(x, painter, state);
    const auto halfHeight = [](const StaveType* type) { return type ? type->Height() / 2 : 0; };
    // The state still has the type from before the change, so the mark covers the taller of both
    // staves: heights of 128 and 0 give 64 + 32 = 96 up and down.
    const int reach = 32 + std::max(halfHeight(state.GetStaveType()),
                                    halfHeight(GetStaveType(painter.GetPart())));
    const DrawRequest mark{.item = this, .flags = DrawRequest::Selectable | DrawRequest::Handle};
    painter.DrawStyledLine(mark, nullptr, {x - 24, reach}, {x + 24, -reach});
    // Not before the mark, whose reach needs the old type.
    Enter(state);
}

void StaveTypeChange::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    WritePartStyles<ScoreList::StaveTypes>(stream, u"StaveType", types_);
    stream.SizedSection([&] { WriteEnabled(stream); });
}

void StaveTypeChange::Read(ScoreInStream& stream) {
    Item::Read(stream);
    const StyleTable<StaveType>& table = stream.GetMusic()->GetHouseStyle().StaveTypes();
    // Before 14.0 there is one reference, which becomes the default for all parts.
    if (stream.IsFrom(14, 0))
        ReadPartStyles<ScoreList::StaveTypes>(stream, u"StaveType", table, types_);
    else
        types_ = PartStyles<StaveType>(stream.ReadStaveTypeReference(u"StaveType"));
    stream.SizedSection([&] {
        if (stream.IsFrom(14, 0)) stream.PerPart(u"Enabled", enabled_);
    });
}
