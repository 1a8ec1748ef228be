/*
 * Builds a complete default house style, largely from tables: pens, clefs, noteheads, stave types
 * and swing patterns, along with text styles, symbols and line styles. FillDefaultHouseStyle runs
 * the steps in order; clefs and noteheads point to symbols of the same house, so the symbols have
 * to be there first. AddMissingDefaults checks a house style for the standard identifiers and, if
 * one is absent, builds the defaults on the side and merges them in. The clef and notehead tables
 * work by position, so their rows must stay in the order of the lists they go with.
 */
#include "score/housestyle/default_house_style.h"

#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_noteheads.h"
#include "score/housestyle/default_percussion_staves.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/house_style_merge.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/swing_pattern.h"

#include <algorithm>

using namespace StyleIds;

namespace {

// The id is held by address and read only when AddPens runs, so the table does not depend on the
// identifiers being constructed before it.
struct PenRow {
    const StyleId* id;
    const WChar* name;
    int16_t width;      // 1/32 spaces
    bool scales = true; // with small staves, cues and grace notes
};

// With 32 units to a space, staff lines at 4 are an eighth of a space thick and beams at 16 half a
// space.
const PenRow kPens[] = {
    {&PenStave, u"Staff lines", 4},
    {&PenStem, u"Stems", 4},
    {&PenLegerline, u"Ledger lines", 5},
    {&PenBarline, u"Barlines", 5},
    {&PenBarlineDouble, u"Double barlines", 5},
    {&PenPrintmarks, u"Crop marks", 2, false},
    {&PenBoxEdge, u"Boxes", 4},
    {&PenBeamFlat, u"Beams", 16},
    {&PenSlurOutline, u"Slur outlines", 2},
    {&PenBracketStave, u"Brackets", 16},
    {&PenBracketStaveSub, u"Sub-brackets", 5},
    {&PenBarlineThick, u"Thick barlines", 16},
    {&PenBarlineDashed, u"Dashed barlines", 5},
    {&PenTextborder, u"Text borders", 4},
    {&PenRangeSelect, u"Passage selection", 6, false},
    {&PenPageLeaves, u"Page leaves", 1, false},
    {&PenPageEdge, u"Page edges", 1, false},
    {&PenPageSpine, u"Page spine", 1, false},
    {&PenGuitarframe, u"Chord diagram lines", 3},
    {&PenGuitarframeO, u"Chord diagram circles", 3},
    {&PenGuitarframeX, u"Chord diagram crosses", 3},
    {&PenGuitarframeTop, u"Chord diagram nut", 8},
    {&PenAttachment, u"Attachment lines", 2, false},
    {&PenAlways1pix, u"Hairlines", 1, false},
    {&PenBarlineTicks, u"Tick barlines", 5},
    {&PenBarlineBetweenstaves, u"Barlines between staves", 5},
    {&PenGuitarframeDefault, u"Chord diagram lines (default)", 3},
    {&PenGuitarframeDefaultO, u"Chord diagram circles (default)", 3},
    {&PenGuitarframeDefaultX, u"Chord diagram crosses (default)", 3},
    {&PenGuitarframeDefaultTop, u"Chord diagram nut (default)", 8},
    {&PenGraphicselect, u"Graphic selection", 4, false},
    {&PenPlayline, u"Playback line", 6, false},
};

// In the order of StyleIds::Clefs(). Positions count half spaces up from the middle line.
struct ClefRow {
    // Diatonic pitches count seven to the octave: 35 is middle C, on the middle line of the alto
    // clef, so treble has B at 41 and bass has D at 29. Where a clef names a pitch, middle +
    // centre gives it: 41 - 2 = 39 is the G of the treble clef, 29 + 2 = 31 the F of the bass
    // clef, and 33 + 2 = 35 the C of the tenor clef. A new row can be checked in this way.
    int middle; // diatonic pitch of the middle line
    int8_t centre;
    uint8_t sharps;
    uint8_t flats;
};
// Octave clefs differ from their plain form by multiples of this: treble two octaves up has 41 +
// 14 = 55.
constexpr int kOctave = 7;
constexpr int kTreble = 41;
constexpr int kBass = 29;
constexpr int kTenor = 33;

// Row n gets the identifier Clefs()[n] and symbol 400 + n, so alto, row 1, has symbol 401. A row
// put in the middle shifts both for the rows after it, and there must be an identifier for each
// row.
constexpr ClefRow kClefs[] = {
    {kTreble, -2, 5, 3},               // treble
    {35, 0, 4, 2},                     // alto
    {kTenor, 2, 4, 4},                 // tenor
    {kBass, 2, 3, 1},                  // bass
    {kTreble, 0, 5, 3},                // percussion
    {kTreble, 0, 5, 3},                // percussion, box
    {kTreble, 0, 5, 3},                // tab
    {kTreble + 2 * kOctave, -2, 5, 3}, // treble, two octaves up
    {kTreble + kOctave, -2, 5, 3},     // treble, octave up
    {kTreble - kOctave, -2, 5, 3},     // treble, octave down, in three forms
    {kTreble - kOctave, -2, 5, 3},
    {kTreble - kOctave, -2, 5, 3},
    {43, -4, 3, 1},                 // French violin
    {39, -4, 4, 2},                 // soprano
    {37, -2, 4, 4},                 // mezzo-soprano
    {kTenor - kOctave, 2, 4, 4},    // tenor, octave down
    {31, 4, 4, 3},                  // baritone, C clef
    {kBass + kOctave, 2, 3, 1},     // bass, octave up
    {kBass - kOctave, 2, 3, 1},     // bass, octave down
    {kBass + 2 * kOctave, 2, 3, 1}, // bass, two octaves up
    {31, 0, 4, 3},                  // baritone, F clef
    {kTreble, 0, 5, 3},             // none
    {kTreble, 0, 5, 3},             // small and taller tab clefs
    {kTreble, 0, 5, 3},
    {kTreble, 0, 5, 3},
};
constexpr int kFirstClefSymbol = 400;

void AddPens(HouseStyle& house) {
    for (const PenRow& row : kPens) {
        auto pen = std::make_unique<PenStyle>(*row.id, row.name, row.width);
        pen->SetCompulsory(true);
        if (!row.scales) pen->ScaledSizes = 0;
        if (*row.id == PenAlways1pix) pen->Sizes = 8;
        house.PenStyles().Add(std::move(pen));
    }
}

void AddClefs(HouseStyle& house) {
    int number = 0;
    for (const ClefRow& row : kClefs) {
        Symbol& symbol = house.Symbols().At(kFirstClefSymbol + number);
        // The symbol is fetched before this, because number goes up within the argument list. The
        // name and the pointer do not read number, so the order in which the arguments are
        // evaluated does not matter.
        auto clef = std::make_unique<ClefStyle>(Clefs()[number++], symbol.GetName(), &symbol);
        clef->SetCompulsory(true);
        clef->Diat = static_cast<uint8_t>(row.middle);
        clef->CentrePos = row.centre;
        clef->MaxSharpPos = row.sharps;
        clef->MaxFlatPos = row.flats;
        house.ClefStyles().Add(std::move(clef));
    }
}

StaveType& AddStaveType(HouseStyle& house, const StyleId& id, const WChar* name,
                        StaveType::Kind kind, int lines) {
    auto type = std::make_unique<StaveType>(id, name);
    type->SetCompulsory(true);
    type->Category = kind;
    type->SetStaveLines(lines);
    return *house.StaveTypes().Add(std::move(type));
}

// Strings from the lowest on.
StaveType& AddTab(HouseStyle& house, const StyleId& id, const WChar* name,
                  const StaveType::Tuning& tuning, bool asNumbers) {
    constexpr int16_t separation = 48;
    StaveType& type =
        AddStaveType(house, id, name, StaveType::Tab, static_cast<int>(tuning.size()));
    type.SetTuning(tuning, {});
    type.StaveLineSeparation = separation;
    type.KeySignatures = false;
    type.LegerLines = false;
    type.ShowRhythms = false;
    type.BarRests = false;
    type.WhiteBehindTabNotes = true;
    type.AsNumbers = asNumbers;
    // Numbers stand on the lines and letters in the spaces, so one flag settles both this and
    // where the stems go.
    type.NotesOnSpaces = !asNumbers;
    type.StemsAboveOrBelowStave = asNumbers; // once rhythms are shown
    return type;
}

void AddStaveTypes(HouseStyle& house) {
    AddStaveType(house, StafftypePitched5, u"5 lines", StaveType::Pitched, 5).Default = true;
    AddDefaultPercussionStaves(house);

    struct Fretted {
        const WChar* id;
        const WChar* name;
        StaveType::Tuning tuning;
        const WChar* nameWithRhythms = nullptr; // when there is such a type, too
    };
    // Pitches count two to the semitone: from E at 80 to A at 90 is a fourth of five semitones,
    // and drop D lowers the first string by a whole tone to 76. The entries go by line from the
    // bottom and not by pitch, so the ukulele and the banjos start with a high string.
    const Fretted fretted[] = {
        {u"stafftype.tab.6.guitar",
         u"Guitar tab  (standard tuning, no rhythms)",
         {80, 90, 100, 110, 118, 128},
         u"Guitar tab  (standard tuning, with rhythms)"},
        {u"stafftype.tab.6.guitar.DADGBE",
         u"Guitar tab (drop D tuning, no rhythms)",
         {76, 90, 100, 110, 118, 128},
         u"Guitar tab (drop D tuning, with rhythms)"},
        {u"stafftype.tab.6.guitar.halfstepdown",
         u"Guitar tab (half step down, no rhythms)",
         {78, 88, 98, 108, 116, 126},
         u"Guitar tab (half step down, with rhythms)"},
        {u"stafftype.tab.6.guitar.DADGAD",
         u"Guitar tab (DADGAD tuning, no rhythms)",
         {76, 90, 100, 110, 114, 124},
         u"Guitar tab (DADGAD tuning, with rhythms)"},
        {u"stafftype.tab.6.guitar.DGDGBD",
         u"Guitar tab (open G tuning, no rhythms)",
         {76, 86, 100, 110, 118, 124},
         u"Guitar tab (open G tuning, with rhythms)"},
        {u"stafftype.tab.4.ukulele",
         u"Ukulele tab (no rhythms)",
         {134, 120, 128, 138},
         u"Ukulele tab (with rhythms)"},
        {u"stafftype.tab.4.mandolin",
         u"Mandolin tab (no rhythms)",
         {110, 124, 138, 152},
         u"Mandolin tab (with rhythms)"},
        {u"stafftype.tab.4.bass.guitar",
         u"Bass guitar tab (4-string, no rhythms)",
         {56, 66, 76, 86},
         u"Bass guitar tab (4-string, with rhythms)"},
        {u"stafftype.tab.5.bass.guitar",
         u"Bass guitar tab (5-string, no rhythms)",
         {46, 56, 66, 76, 86}},
        {u"stafftype.tab.6.bass.guitar",
         u"Bass guitar tab (6-string, no rhythms)",
         {46, 56, 66, 76, 86, 96}},
        {u"stafftype.tab.5.banjo.gDGBD",
         u"Banjo tab (gDGBD tuning, no rhythms)",
         {134, 100, 110, 118, 124}},
        {u"stafftype.tab.5.banjo.gCGCD",
         u"Banjo tab (gCGCD tuning, no rhythms)",
         {134, 96, 110, 120, 124}},
        {u"stafftype.tab.5.banjo.gDGCD",
         u"Banjo tab (gDGCD tuning, no rhythms)",
         {134, 100, 110, 120, 124}},
        {u"stafftype.tab.5.banjo.eDADE",
         u"Banjo tab (eDADE tuning, no rhythms)",
         {128, 100, 114, 124, 128}},
        {u"stafftype.tab.6.steel.guitar",
         u"Hawaiian steel guitar tab (6-string, no rhythms)",
         {96, 104, 110, 114, 120, 128}},
    };
    for (const auto& row : fretted)
        AddTab(house, StyleId(row.id), row.name, row.tuning, true);

    // The identifier is that of the plain type with .rhythms behind it. Rows without a second
    // name, such as the five-string bass guitar, get no such type. AddTab turns rhythms off, so
    // they are switched on through the reference it returns.
    for (const auto& row : fretted)
        if (row.nameWithRhythms)
            AddTab(house, StyleId(String(row.id) + u".rhythms"), row.nameWithRhythms, row.tuning,
                   true)
                .ShowRhythms = true;

    // Strings that are let down keep their letters: E flat, not D sharp.
    const StyleTable<StaveType>& types = house.StaveTypes();
    // These lookups count on the rows above, so the identifiers must match them. The step has to
    // follow both loops, since the second one adds the .rhythms type.
    const StaveType& usual = *types.Find(StyleId(u"stafftype.tab.6.guitar"));
    for (const WChar* const id :
         {u"stafftype.tab.6.guitar.halfstepdown", u"stafftype.tab.6.guitar.halfstepdown.rhythms"}) {
        StaveType& letDown = *types.Find(StyleId(id));
        // The pitches stay a semitone low, 78 for the lowest string, while the letters come from
        // the usual tuning, so that 78 is a lowered E and not a raised D.
        letDown.SetTuning(*letDown.GetTuning(), usual.GetDiatonicTuning());
    }

    // D G C E A D, and an octave below. Italians have the lowest string on the top line.
    const StaveType::Tuning trebleLute = {100, 110, 120, 128, 138, 148};
    const StaveType::Tuning bassLute = {76, 86, 96, 104, 114, 124};
    // A tuning starts at the bottom line, so reversing it puts 148 there and the lowest string,
    // 100, on top.
    const StaveType::Tuning trebleFromAbove(trebleLute.rbegin(), trebleLute.rend());
    const StaveType::Tuning bassFromAbove(bassLute.rbegin(), bassLute.rend());
    AddTab(house, StafftypeTab6LuteTrebleDSpanish, u"Lute tab (treble D tuning, Spanish style)",
           trebleLute, true);
    AddTab(house, StafftypeTab6LuteBassDSpanish, u"Lute tab (bass D tuning, Spanish style)",
           bassLute, true);
    AddTab(house, StafftypeTab6LuteTrebleDItalian, u"Lute tab (treble D tuning, Italian style)",
           trebleFromAbove, true);
    AddTab(house, StafftypeTab6LuteBassDItalian, u"Lute tab (bass D tuning, Italian style)",
           bassFromAbove, true);
    // The strings lie as in the Spanish style, but the last argument asks for letters, which
    // AddTab puts in the spaces.
    AddTab(house, StafftypeTab6LuteTrebleDFrenchEnglish,
           u"Lute tab (treble D tuning, French/English style)", trebleLute, false);
    AddTab(house, StafftypeTab6LuteBassDFrenchEnglish,
           u"Lute tab (bass D tuning, French/English style)", bassLute, false);
}

void AddSwingPatterns(HouseStyle& house) {
    for (int preset = 0; preset < SwingPattern::kPresetCount; ++preset)
        house.SwingPatterns().Add(std::make_unique<SwingPattern>(preset));
}

} // namespace

// The list is filled by position: the index of a style is its Notehead value, and the default drum
// sounds use the same numbers. The house must have no note styles yet, or the indices would be
// shifted.
void AddDefaultNoteStyles(HouseStyle& house) {
    constexpr int firstNormalHead = 320;
    constexpr int firstSpecialHead = 321; // of style k: this + 4k
    // Where stems start, above the middle of the head: at its upper edge, where its right end is.
    constexpr int16_t ordinary = 5;
    constexpr int16_t crossTip = 16;
    constexpr int16_t slashTip = 28;
    // In the order of Notehead.
    constexpr struct {
        const WChar* name;
        int16_t stemShortening;
        bool isRhythmSlash = false;
        bool hasStem = true;
    } styles[] = {
        {u"Normal", ordinary},
        {u"Cross", crossTip},
        {u"Diamond", ordinary},
        {u"Beat", slashTip, true},
        {u"Beat without stem", slashTip, true, false},
        {u"Triangle", ordinary},
        {u"Harmonic", ordinary},
        {u"Headless", ordinary},
        {u"Cross in circle", ordinary},
        {u"Back-slanted", -slashTip},              // its right end is the lower one
        {u"Without stem", ordinary, false, false}, // for chant
    };
    constexpr auto headless = static_cast<int>(Notehead::Headless);
    constexpr auto withoutStem = static_cast<int>(Notehead::WithoutStem);

    int number = 0;
    for (const auto& row : styles) {
        auto style = std::make_unique<NoteStyle>(row.name);
        // Normal and the style without stem share the heads from 320 on. For others the start is
        // worked out from the index: Cross, style 1, begins at 321 + 4 = 325 and Diamond at 321 +
        // 8 = 329.
        const int first =
            number == 0 || number == withoutStem ? firstNormalHead : firstSpecialHead + 4 * number;
        for (int slot = 0; slot < NoteStyle::SlotCount; ++slot) {
            // Entry 0 of the symbols is empty.
            style->SetNotehead(slot, &house.Symbols().At(number == headless ? 0 : first + slot));
        }
        style->StemShortening = row.stemShortening;
        // Rhythm slashes mark beats and not pitches, so they are neither played nor transposed and
        // go without accidentals and ledger lines.
        style->Playable = style->Transposable = !row.isRhythmSlash;
        style->HasAccidentals = style->HasLegerLines = !row.isRhythmSlash;
        style->HasStem = row.hasStem;
        style->ShortenStems();
        house.NoteStyles().push_back(std::move(style));
        ++number;
    }
}

void FillDefaultHouseStyle(HouseStyle& house) {
    AddDefaultTextStyles(house);
    AddDefaultSymbols(house);
    AddPens(house);
    AddClefs(house);
    AddDefaultNoteStyles(house);
    AddDefaultLineStyles(house);
    AddStaveTypes(house);
    AddSwingPatterns(house);
}

void AddMissingDefaults(HouseStyle& house) {
    const auto hasAll = [](const auto& table, std::span<const StyleId> ids) {
        return std::all_of(ids.begin(), ids.end(),
                           [&](const StyleId& id) { return table.Find(id) != nullptr; });
    };
    // One absent identifier is enough to go on to the merge. Note styles are not looked up one by
    // one: only an empty list counts as missing.
    if (hasAll(house.TextStyles(), TextStyles()) && hasAll(house.PenStyles(), Pens()) &&
        hasAll(house.LineStyles(), SystemLines()) && hasAll(house.LineStyles(), StaveLines()) &&
        hasAll(house.ClefStyles(), Clefs()) && hasAll(house.StaveTypes(), StyleIds::StaveTypes()) &&
        !house.NoteStyles().empty())
        return;
    // The functions above add their rows without looking for what is there already, so they fill a
    // house style of their own, and the merge decides what to take from it.
    HouseStyle defaults;
    FillDefaultHouseStyle(defaults);
    MergeHouseStyle(house, defaults, MergeMode::AddCompulsory, EditContext());
}
