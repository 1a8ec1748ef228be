/*
 * Makes a line of the class that belongs to a style's category and gives it the first values of
 * its kind, such as a hairpin's change of volume or a ritard's final tempo. The rest is for trills
 * that take their interval from the key: it is worked out from the chord where the trill begins,
 * then either set or compared with what the trill has. Trills have to be looked up before the
 * chord's notes change, since the comparison uses the present notes.
 */
#include "score/edits/new_line.h"

#include "score/bars/bar.h"
#include "score/housestyle/line_style.h"
#include "score/lines/box_line.h"
#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/ritard_line.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

template <typename Kind>
std::shared_ptr<Kind> Make(LineStyle& style, const NewLine& values) {
    return std::make_shared<Kind>(values.position, values.voices, values.duration, &style,
                                  values.start.x, values.start.y, values.end.x, values.end.y);
}

// Lines of the system belong to no voice, so their constructors take none and the voices in the
// values are ignored.
template <typename Kind>
std::shared_ptr<Kind> MakeForSystem(LineStyle& style, const NewLine& values) {
    return std::make_shared<Kind>(values.position, values.duration, &style, values.start.x,
                                  values.start.y, values.end.x, values.end.y);
}

// Both change the volume by an amount, until the user gives them a goal.
template <typename Kind>
std::shared_ptr<Line> MakeHairpin(LineStyle& style, const NewLine& values) {
    const std::shared_ptr<Kind> hairpin = Make<Kind>(style, values);
    // The line is not in a bar yet, so there is no context of one to take. The setters get a
    // default one.
    const BarEditContext building(EditContext(), 0);
    // Replaces the voices that came with the values: a hairpin begins with all of them.
    hairpin->StoreVoices(kAllVoices);
    hairpin->SetIsDelta(true, building);
    hairpin->SetDeltaVolume(Hairpin::kUsualChange, building);
    return hairpin;
}

// Without notes to lean on it stands where it was made, and bulges to the side of its style.
std::shared_ptr<Line> MakeSlur(LineStyle& style, const NewLine& values) {
    const bool isBelow = style.SlurMidPointDy < 0;
    // On notes, the sign of the style's height picks the side: -20 gives Flipped, 0 or more gives
    // Yes.
    const auto magnetic = !values.isOnNotes ? Slur::Magnetic::No
                          : isBelow         ? Slur::Magnetic::Flipped
                                            : Slur::Magnetic::Yes;
    const auto slur = std::make_shared<Slur>(
        values.position, values.voices, values.duration, &style, values.start.x, values.start.y,
        values.end.x, values.end.y, magnetic, 0, 0, style.GetId() == StyleIds::LineStaffBend);
    slur->AppendMidPoint({SlurMidPoint::kMiddle,
                          values.isOnNotes ? SlurMidPoint::kStandardHeight : style.SlurMidPointDy});
    return slur;
}

std::shared_ptr<Line> MakeRitard(LineStyle& style, const NewLine& values) {
    constexpr int slower = 75;
    // Nearly undoes the other: 75 percent of 133 percent is 99.75, so a ritard and an accelerando
    // after it come back to about the first tempo.
    constexpr int faster = 133;
    const auto line = MakeForSystem<RitardLine>(style, values);
    const BarEditContext building(EditContext(), 0);
    line->SetIsRitard(style.IsRitard, building);
    line->SetFinalTempoPercent(style.IsRitard ? slower : faster, building);
    return line;
}

std::shared_ptr<Line> MakeEnding(LineStyle& style, const NewLine& values) {
    const auto line = MakeForSystem<RepeatTimeLine>(style, values);
    line->UpdatePassesFromCaption();
    return line;
}

// Portamento has no steps; else the instrument knows how.
std::shared_ptr<Line> MakeGlissando(LineStyle& style, const NewLine& values) {
    const auto line = Make<GlissandoLine>(style, values);
    if (style.GetId() == StyleIds::LineStaffPortStraight)
        line->SetGlissType(GlissType::Continuous, BarEditContext(EditContext(), 0));
    return line;
}

// In 1/32 spaces, so 4 spaces. It is an int16_t like the style's length because std::max needs
// both of one type.
constexpr int16_t kUprightLength = 128; // a stave's height

int16_t UprightLength(const LineStyle& style) {
    return std::max(style.MinimumLength, kUprightLength);
}

std::shared_ptr<Line> MakeArpeggio(LineStyle& style, const NewLine& values) {
    const int length = UprightLength(style);
    // The end that was given is not used. From a start at 16 with a length of 128, a downward
    // arpeggio ends at -112 and the others at 144.
    const int end = style.ArpeggioType == ArpeggioLineType::Down ? values.start.y - length
                                                                 : values.start.y + length;
    return std::make_shared<ArpeggioLine>(values.position, values.voices, &style, values.start.x,
                                          values.start.y, static_cast<int16_t>(end));
}

std::shared_ptr<Line> MakePlain(LineStyle& style, NewLine values) {
    if (!style.Vertical) return Make<Line>(style, values);
    // An upright line ends at the position and the x where it began, so only its height is left.
    // The values are a copy, and the caller's stay as they were.
    values.duration = 0;
    values.end = {values.start.x, static_cast<int16_t>(values.start.y + UprightLength(style))};
    return Make<Line>(style, values);
}

// 0 for other lines, and where no note begins.
int GetTrillIntervalOfKey(const Line& line, const Stave& stave, int bar) {
    constexpr int widest = 6; // quarter tones: an augmented second
    if (line.TypeId() != TypeCode::Trill) return 0;
    const NoteRest* const chord =
        stave.GetBarAt(bar)->FindNoteRestItem(line.Position(), line.Voices());
    // The chord that is found need not begin at the trill, so its position is compared as well.
    if (!chord || chord->Position() != line.Position()) return 0;
    const int interval = chord->HasNotes() ? GetStepAbove(*chord) : 0;
    // A step of 4 quarter tones is kept. One of 8 is too wide and gives 0, just like a rest.
    return interval <= widest ? interval : 0;
}

} // namespace

std::shared_ptr<Line> MakeLine(LineStyle& style, const NewLine& values) {
    // A category without a case of its own becomes a plain line. Lyric and Tuplet are named so
    // that they do not end up there, and callers have to expect null for them.
    switch (style.Category) {
    case LineCategory::Octava:
        return Make<OctavaLine>(style, values);
    case LineCategory::Arpeggio:
        return MakeArpeggio(style, values);
    case LineCategory::Crescendo:
        return MakeHairpin<CrescendoLine>(style, values);
    case LineCategory::Diminuendo:
        return MakeHairpin<DiminuendoLine>(style, values);
    case LineCategory::Pedal:
        return Make<PedalLine>(style, values);
    case LineCategory::Slur:
        return MakeSlur(style, values);
    case LineCategory::Trill:
        return Make<TrillLine>(style, values);
    case LineCategory::SystemPlain:
        return MakeForSystem<SystemLine>(style, values);
    case LineCategory::RepeatTimeLine:
        return MakeEnding(style, values);
    case LineCategory::Glissando:
        return MakeGlissando(style, values);
    case LineCategory::Box:
        return Make<BoxLine>(style, values);
    case LineCategory::Beam:
        return Make<BeamLine>(style, values);
    case LineCategory::Ritard:
        return MakeRitard(style, values);
    case LineCategory::Lyric:
    case LineCategory::Tuplet:
        return nullptr;
    default:
        return MakePlain(style, values);
    }
}

void FitTrillToKey(Line& line, const Stave& stave, int bar, const EditContext& edit) {
    const int interval = GetTrillIntervalOfKey(line, stave, bar);
    // With 0 the trill keeps the interval it has. Above 0 the line is sure to be a trill, which
    // the cast relies on.
    if (interval > 0)
        static_cast<TrillLine&>(line).SetDeltaQuarterTones(static_cast<int8_t>(interval),
                                                           stave.GetBarAt(bar)->Context(edit));
}

bool IsTrillOfKey(const Item& item, const Stave& stave, int bar) {
    const auto* trill = As<TrillLine>(item);
    // Works the interval out anew instead of reading a mark, so the answer changes with the notes
    // of the chord.
    return trill && trill->GetDeltaQuarterTones() == GetTrillIntervalOfKey(*trill, stave, bar);
}

std::vector<Line*> FindTrillsOfKey(const NoteRest& chord, const Stave& stave, int bar) {
    std::vector<Line*> trills;
    for (Item* const item : stave.GetBarAt(bar)->Items())
        if (item->Position() == chord.Position() && item->Voices() & chord.Voices() &&
            IsTrillOfKey(*item, stave, bar))
            trills.push_back(static_cast<Line*>(item));
    return trills;
}
