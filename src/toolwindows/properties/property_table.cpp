/*
 * Holds the fixed tables from which the properties window is built, and the searches in them. A
 * row of kControls ties a control to a property, a kind that decides how its value is shown and
 * read, and, where needed, arrows and list texts. Rows do not name their section: each section
 * walks the whole table and takes the controls that its own dialog has. A new control therefore
 * needs a row here and a place in one of the dialogs.
 */
#include "toolwindows/properties/property_table.h"

#include "score/items/user_property.h"
#include "score/options/distance_text.h"
#include "texts/properties.h"

#include <algorithm>

namespace {

using enum PropertyKind;

// Dialog, title and closing priority. On a low screen the instrument section (1) is the first to
// close, then bars (2) and lines (3); the general section (7) is the last. The priorities differ,
// so the order is definite.
constexpr PropertySectionSetup kSections[] = {
    {7930, Texts::GeneralSection, 7}, {7944, Texts::TextSection, 6},
    {104, Texts::PlaybackSection, 5}, {7943, Texts::LinesSection, 3},
    {7945, Texts::BarsSection, 2},    {7931, Texts::InstrumentSection, 1},
    {7941, Texts::NotesSection, 4},
};

// Small, but a step that shows.
int GetDistanceSteps() {
    // The result is the number of steps in one unit: 10 make a step of 0.1 mm, 100 one of 0.01
    // inch, 5 one of 0.2 points, and 32 one of 1/32 of the unit in the other cases.
    switch (GetDistanceUnit(DistanceUse::Properties)) {
    case DistanceUnit::Millimetre:
        return 10;
    case DistanceUnit::Inch:
        return 100;
    case DistanceUnit::Point:
        return 5;
    default:
        return 32;
    }
}

// A function instead of a number, because the table is constant while the unit is an option that
// has to be asked for at run time.
constexpr SpinHelper::Steps kSpaces{.getPerUnit = GetDistanceSteps};
// The range of a MIDI velocity.
constexpr SpinHelper::Steps kVelocities{.minimum = 0, .maximum = 127};
constexpr SpinHelper::Steps kDurations{.minimum = 0};

// For a Choice the place in the list is the value, so the order of the texts is part of their
// meaning: the first is 0, the last here 5. This list fills all six places of PropertyTexts; a
// longer one needs a larger array.
constexpr PropertyTexts kSlides = {Texts::NoSlideNotes,     Texts::SlideOfInstrument,
                                   Texts::SlideInSemitones, Texts::SlideOnWhiteKeys,
                                   Texts::SlideOnBlackKeys, Texts::SlideWithoutSteps};
// Four texts; the two places left are 0 and are skipped when the list is filled.
constexpr PropertyTexts kTupletFormats = {Texts::NoTupletNumber, Texts::TupletNumber,
                                          Texts::TupletRatio, Texts::TupletRatioWithNote};
constexpr PropertyTexts kTupletBrackets = {Texts::NoTupletBracket, Texts::WithTupletBracket,
                                           Texts::AutomaticTupletBracket};
constexpr PropertyTexts kBarBreaks = {Texts::NoBarBreak, Texts::BreakOfSystemOrPage,
                                      Texts::BreakOfPage, Texts::MiddleOfSystem,
                                      Texts::MiddleOrEndOfSystem};

// Each row has control, property, kind, field and texts; what is left out means no arrows, no
// needed switch and no texts. The row of LiveVelocity has arrows 1108, runs from 0 to 127, and
// counts only while the box of UseLiveVelocity is checked. The passes are consecutive properties,
// but their controls are not consecutive: 1105 is followed by 1107, so a control cannot be
// computed from its pass. Controls and properties must each be unique, as the searches below stop
// at the first match.
constexpr PropertyControl kControls[] = {
    // General
    {434, UserProperty::Hidden, Visibility, {}, {Texts::IsHidden, Texts::IsShown}},
    {429, UserProperty::Flip, Switch},
    {414, UserProperty::Dx, Distance, {413, kSpaces}},
    {415, UserProperty::Dy, Distance, {416, kSpaces}},
    // Playback
    {1099, UserProperty::FirstPass, Switch},
    {1100, UserProperty::FirstPass + 1, Switch},
    {1101, UserProperty::FirstPass + 2, Switch},
    {1102, UserProperty::FirstPass + 3, Switch},
    {1103, UserProperty::FirstPass + 4, Switch},
    {1104, UserProperty::FirstPass + 5, Switch},
    {1105, UserProperty::FirstPass + 6, Switch},
    {1107, UserProperty::FirstPass + 7, Switch},
    {1122, UserProperty::BindsToBarEnd, Switch},
    {1093, UserProperty::UseLiveVelocity, Switch},
    {1094, UserProperty::UseLiveStart, Switch},
    {1095, UserProperty::UseLiveDuration, Switch},
    {1096, UserProperty::LiveVelocity, Number, {1108, kVelocities, UserProperty::UseLiveVelocity}},
    {1097, UserProperty::LiveStart, Number, {1109, {}, UserProperty::UseLiveStart}},
    {1098, UserProperty::LiveDuration, Number, {1110, kDurations, UserProperty::UseLiveDuration}},
    {475, UserProperty::TrillSpeed, Number, {485}},
    {465, UserProperty::TrillSemitones, Number, {467}},
    {486, UserProperty::TrillIsStraight, Switch},
    {488, UserProperty::TrillNoteAbove, Switch},
    {1134, UserProperty::PlayTremolo, Switch},
    {1112, UserProperty::IsLastEnding, Switch},
    {456, UserProperty::FinalTempo, Number, {459}},
    {477, UserProperty::FinalTempoIsPercent, Choice, {}, {Texts::BeatsAMinute, Texts::Percent}},
    {472, UserProperty::Curve, Choice, {}, {Texts::Linear, Texts::Early, Texts::Late}},
    {469, UserProperty::GlissandoType, Choice, {}, kSlides},
    {461, UserProperty::HairpinVolume, Number, {463}},
    {484, UserProperty::HairpinIsChange, Choice, {}, {Texts::VolumeAtEnd, Texts::ChangeOfVolume}},
    // Notes
    {432, UserProperty::Notehead, Notehead},
    {417, UserProperty::TieLeftDx, Distance, {418, kSpaces}},
    {419, UserProperty::TieRightDx, Distance, {420, kSpaces}},
    {421, UserProperty::TieDy, Distance, {422, kSpaces}},
    {423, UserProperty::TieMiddleDy, Distance, {424, kSpaces}},
    {425, UserProperty::TieShoulder, Percentage, {426, {.minimum = 0, .maximum = 100}}},
    {1131, UserProperty::AutomaticTieShoulder, Switch},
    {444, UserProperty::AccidentalOffset, Distance, {443, kSpaces}},
    {1132, UserProperty::FlipFractionalBeam, Switch},
    {492, UserProperty::TupletFormat, Choice, {}, kTupletFormats},
    {496, UserProperty::TupletBracket, Choice, {}, kTupletBrackets},
    // Lines
    {454, UserProperty::LineEndDx, Distance, {457, kSpaces}},
    {470, UserProperty::LineEndDy, Distance, {473, kSpaces}},
    {478, UserProperty::SlurPosition, Number, {479}},
    {481, UserProperty::SlurHeight, Number, {482}},
    // Bars
    {447, UserProperty::BarRestSymbol, BarRest},
    {500, UserProperty::BarIndent, Distance, {501, kSpaces}},
    {498, UserProperty::BarBreakType, Choice, {}, kBarBreaks},
    {497, UserProperty::EndsMultirest, Switch},
    {495, UserProperty::EndsSection, Switch},
    {493, UserProperty::ShowsKeySignature, Switch},
    {491, UserProperty::ShowsClef, Switch},
    {489, UserProperty::ShowsBarline, Switch},
    {487, UserProperty::ShowsBracket, Switch},
    // Text
    {455, UserProperty::TextStyleName, Name},
    {466, UserProperty::TextFont, Name},
    {462, UserProperty::TextSize, TextSize, {464, {.minimum = 1, .perUnit = 1}}},
    {468, UserProperty::TextBold, Switch},
    {471, UserProperty::TextItalic, Switch},
    {474, UserProperty::TextUnderline, Switch},
};

} // namespace

// The span refers to a static table, so it may be kept for as long as the program runs.
std::span<const PropertyControl> GetPropertyControls() {
    return kControls;
}

// Null is a normal answer, for instance for the stave type list, which is not in the table;
// callers have to test for it.
const PropertyControl* FindPropertyControl(int control) {
    const auto found = std::ranges::find(kControls, control, &PropertyControl::control);
    return found == std::end(kControls) ? nullptr : found;
}

// The property must have a row, because the result of the search is used without a test.
// TextStyleName gives 455.
int GetControlOfProperty(int property) {
    return std::ranges::find(kControls, property, &PropertyControl::property)->control;
}

std::span<const PropertySectionSetup> GetPropertySections() {
    return kSections;
}
