#include "toolwindows/properties/property_table.h"

#include "score/items/user_property.h"
#include "score/options/distance_text.h"

#include <algorithm>

namespace {

using enum PropertyKind;

enum Dialog {
    kPlayback = 104,
    kGeneral = 7930,
    kInstrument = 7931,
    kNotes = 7941,
    kLines = 7943,
    kText = 7944,
    kBars = 7945,
};

constexpr PropertySectionSetup kSections[] = {
    {kGeneral, 11069, 7}, {kText, 11089, 6},      {kPlayback, 10023, 5}, {kLines, 11088, 3},
    {kBars, 9743, 2},     {kInstrument, 9700, 1}, {kNotes, 11071, 4},
};

constexpr PropertyControl kControls[] = {
    // General
    {434, UserProperty::Hidden, Visibility},
    {429, UserProperty::Flip, Switch},
    {414, UserProperty::Dx, Distance},
    {415, UserProperty::Dy, Distance},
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
    {1096, UserProperty::LiveVelocity, Number},
    {1097, UserProperty::LiveStart, Number},
    {1098, UserProperty::LiveDuration, Number},
    {475, UserProperty::TrillSpeed, Number},
    {465, UserProperty::TrillSemitones, Number},
    {486, UserProperty::TrillIsStraight, Switch},
    {488, UserProperty::TrillNoteAbove, Switch},
    {1134, UserProperty::PlayTremolo, Switch},
    {1112, UserProperty::IsLastEnding, Switch},
    {456, UserProperty::FinalTempo, Number},
    {477, UserProperty::FinalTempoIsPercent, Choice},
    {472, UserProperty::Curve, Choice},
    {469, UserProperty::GlissandoType, Choice},
    {461, UserProperty::HairpinVolume, Number},
    {484, UserProperty::HairpinIsChange, Choice},
    // Notes
    {432, UserProperty::Notehead, Notehead},
    {417, UserProperty::TieLeftDx, Distance},
    {419, UserProperty::TieRightDx, Distance},
    {421, UserProperty::TieDy, Distance},
    {423, UserProperty::TieMiddleDy, Distance},
    {425, UserProperty::TieShoulder, Percentage},
    {1131, UserProperty::AutomaticTieShoulder, Switch},
    {444, UserProperty::AccidentalOffset, Distance},
    {1132, UserProperty::FlipFractionalBeam, Switch},
    {492, UserProperty::TupletFormat, Choice},
    {496, UserProperty::TupletBracket, Choice},
    // Lines
    {454, UserProperty::LineEndDx, Distance},
    {470, UserProperty::LineEndDy, Distance},
    {478, UserProperty::SlurPosition, Number},
    {481, UserProperty::SlurHeight, Number},
    // Bars
    {447, UserProperty::BarRestSymbol, BarRest},
    {500, UserProperty::BarIndent, Distance},
    {498, UserProperty::BarBreakType, Choice},
    {497, UserProperty::EndsMultirest, Switch},
    {495, UserProperty::EndsSection, Switch},
    {493, UserProperty::ShowsKeySignature, Switch},
    {491, UserProperty::ShowsClef, Switch},
    {489, UserProperty::ShowsBarline, Switch},
    {487, UserProperty::ShowsBracket, Switch},
    // Text
    {455, UserProperty::TextStyleName, Name},
    {466, UserProperty::TextFont, Name},
    {462, UserProperty::TextSize, TextSize},
    {468, UserProperty::TextBold, Switch},
    {471, UserProperty::TextItalic, Switch},
    {474, UserProperty::TextUnderline, Switch},
};

constexpr PropertyList kLists[] = {
    {kGeneral, 434, {4303, 4304}},
    {kNotes, 496, {9701, 9702, 9703}},
    {kNotes, 492, {9704, 9705, 9706, 9707}},
    {kPlayback, 472, {9708, 9709, 9710}},
    {kPlayback, 477, {9711, 9712}},
    {kPlayback, 469, {9721, 9720, 9722, 9723, 9724, 9725}},
    {kPlayback, 484, {9713, 9714}},
    {kBars, 498, {9715, 9716, 9717, 9718, 9719}},
};

// Small, but a step that shows.
int GetDistanceSteps() {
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

constexpr SpinHelper::Steps kSpaces{.getPerUnit = GetDistanceSteps};
constexpr PropertyArrows kArrows[] = {
    {kGeneral, 413, 414, kSpaces},
    {kGeneral, 416, 415, kSpaces},
    {kNotes, 418, 417, kSpaces},
    {kNotes, 420, 419, kSpaces},
    {kNotes, 422, 421, kSpaces},
    {kNotes, 424, 423, kSpaces},
    {kNotes, 443, 444, kSpaces},
    {kNotes, 426, 425, {.minimum = 0, .maximum = 100}},
    {kLines, 457, 454, kSpaces},
    {kLines, 473, 470, kSpaces},
    {kLines, 479, 478, {}},
    {kLines, 482, 481, {}},
    {kPlayback, 1108, 1096, {.minimum = 0, .maximum = 127}},
    {kPlayback, 1109, 1097, {}},
    {kPlayback, 1110, 1098, {.minimum = 0}},
    {kPlayback, 459, 456, {}},
    {kPlayback, 485, 475, {}},
    {kPlayback, 467, 465, {}},
    {kPlayback, 463, 461, {}},
    {kBars, 501, 500, kSpaces},
    {kText, 464, 462, {.minimum = 1, .perUnit = 1}},
};

constexpr DependentField kDependents[] = {{1093, 1096}, {1094, 1097}, {1095, 1098}};

} // namespace

std::span<const PropertyControl> GetPropertyControls() {
    return kControls;
}

const PropertyControl* FindPropertyControl(int control) {
    const auto found = std::ranges::find(kControls, control, &PropertyControl::control);
    return found == std::end(kControls) ? nullptr : found;
}

std::span<const PropertySectionSetup> GetPropertySections() {
    return kSections;
}

std::span<const PropertyList> GetPropertyLists() {
    return kLists;
}

std::span<const PropertyArrows> GetPropertyArrows() {
    return kArrows;
}

std::span<const DependentField> GetDependentFields() {
    return kDependents;
}
