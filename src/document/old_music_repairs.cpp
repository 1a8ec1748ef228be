/*
 * Changes music read from an older file in place until it holds the values that later code counts
 * on. Most steps are small functions on a Music, listed in a table with the range of file versions
 * they are for; one loop runs those that match, in table order. They work on the house style, the
 * engraving rules, the stored spacing of bars and the playback words, and a later step may
 * overwrite what an earlier one set. The height of chord diagrams is settled after the table.
 * Repairs that need paper, parts or laid-out pages work on the Score instead.
 */
#include "document/old_music_repairs.h"

#include "document/paper_sizes.h"
#include "document/score.h"
#include "layout/page.h"
#include "playback/order/repeat_signs.h"
#include "playback/words/default_words.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/system_item_positions.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/default_noteheads.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/text_style.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/stream/score_stream_base.h"

#include <algorithm>

namespace {

// --- House style ---

void LetOldTextStylesPlay(Music& music) {
    // The flag is written for each text style, not just these four: a style that isn't in the list
    // loses it, whatever the file said.
    const StyleId playing[] = {StyleIds::TextSystemTempo, StyleIds::TextSystemMetronome,
                               StyleIds::TextStaffExpression, StyleIds::TextStaffTechnique};
    for (const auto& style : music.GetHouseStyle().TextStyles())
        style->SetFlag(TextStyle::Plays, std::find(std::begin(playing), std::end(playing),
                                                   style->GetId()) != std::end(playing));
}

// Only scores whose rules ask for signs below the system show them there.
void AllowBarNumbersBelow(Music& music) {
    // A bit for one more place. It is added to the flags, so the places that the style already
    // allows stay.
    constexpr uint32_t below = 1 << SystemItemPositions::kBelowSystem;
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemBarnumber);
    if (style) style->SetFlags(style->GetFlags() | below);
}

// Both offsets go to zero along with the new alignment, since a number with an old sideways offset
// would stand beside the centre. The rest of the default position, such as the height, is kept.
void CentreBarNumbers(Music& music) {
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemBarnumber);
    if (!style) return;
    EditableTypeOptions position = style->GetDefaultPosition();
    position.DefaultDx = position.DefaultDxInParts = 0;
    style->SetDefaultPosition(position);
    style->SetAlignment(TextStyle::Align::Centre);
}

// Bends were drawn as slurs.
void MakeBendStyle(Music& music) {
    constexpr int16_t penWidth = 4;
    const auto& styles = music.GetHouseStyle().LineStyles();
    LineStyle* const bend = styles.Find(StyleIds::LineStaffBend);
    const LineStyle* const slur = styles.Find(StyleIds::LineStaffSlurUp);
    if (!bend || !slur) return;
    // The assignment below copies the whole slur style, its id included. Without the saved id, the
    // table would hold two styles with the id of the slur and none to be found as the bend.
    const StyleId id = bend->GetId();
    *bend = *slur;
    bend->SetId(id);
    bend->SetName(u"Guitar Bend");
    bend->Pen.Width = penWidth;
}

// Where new lines stand was settled by the editor, then in the style of each line.
void TakeUsualPlacesOfLines(Music& music) {
    HouseStyle usual;
    FillDefaultHouseStyle(usual);
    for (const auto& style : music.GetHouseStyle().LineStyles()) {
        const LineStyle* const model = usual.LineStyles().Find(style->GetId());
        // Styles that users added, or that the default house style lacks, have no model and keep
        // their own places.
        if (!model || !style->IsCompulsory()) continue;
        style->TypeOptions = model->TypeOptions;
        style->DefaultRhsDx = model->DefaultRhsDx;
    }
}

// Lines over the system counted their height from the top line of the stave.
void CountSystemLinesFromMiddle(Music& music) {
    // Heights now count from the middle line, and the top line is 64 above it: a line that stood
    // at 32 over the top line gets 96. Score and parts have separate values, so both are shifted.
    constexpr int16_t topLine = 64;
    for (const auto& style : music.GetHouseStyle().LineStyles()) {
        if (style->IsStaffLine()) continue;
        style->TypeOptions.DefaultDy += topLine;
        style->TypeOptions.DefaultDyInParts += topLine;
    }
}

// Slashes for beats and rhythms had no settings of their own.
void SilenceSlashes(Music& music) {
    constexpr auto withStem = static_cast<size_t>(Notehead::Beat);
    constexpr auto withoutStem = static_cast<size_t>(Notehead::BeatWithoutStem);
    const auto& styles = music.GetHouseStyle().NoteStyles();
    // The value of a Notehead is also its index in the table of note styles. The second bound is
    // for house styles with fewer note styles than that.
    for (size_t index = withStem; index <= withoutStem && index < styles.size(); ++index) {
        NoteStyle& style = *styles[index];
        style.Playable = style.Transposable = style.HasAccidentals = style.HasLegerLines = false;
        style.HasStem = index == withStem;
    }
}

// The first style keeps its name and later ones with the same name are numbered from 2: three
// styles called "Cross" become "Cross", "Cross (2)" and "Cross (3)". The renamed ones no longer
// match when the outer loop comes to them, so they aren't numbered twice.
void MakeNoteStyleNamesUnique(Music& music) {
    const auto& styles = music.GetHouseStyle().NoteStyles();
    for (size_t first = 0; first < styles.size(); ++first) {
        const String& name = styles[first]->GetName();
        int number = 2;
        for (size_t later = first + 1; later < styles.size(); ++later)
            if (styles[later]->GetName() == name)
                styles[later]->SetName(name + u" (" + String(number++) + u")");
    }
}

// --- Chord diagrams ---

void SetDefaultFrameHeight(Music& music, int16_t height) {
    MusicOptions& rules = music.GetEngravingRules();
    EditableTypeOptions position = rules.GetDefaultPosition(TypeCode::GuitarFrame);
    position.DefaultDy = position.DefaultDyInParts = height;
    rules.SetDefaultPosition(TypeCode::GuitarFrame, position, EditContext());
}

// For files before 8.3 this is only provisional: GiveFramesTheirHeight runs after the table and
// puts their own common height in its place.
void SetUsualFrameHeight(Music& music) {
    constexpr int16_t usual = 128;
    SetDefaultFrameHeight(music, usual);
}

// Diagrams counted their height from one that all had in common.
bool GiveFramesTheirHeight(Music& music) {
    // The common height is read before it is cleared. From here on it is part of each diagram's
    // own height and of the default for new ones, so leaving it in the rules would count it twice.
    const int16_t common = music.GetEngravingRules().GetFrameDy();
    music.GetEngravingRules().StoreFrameDy(0);
    SetDefaultFrameHeight(music, common);
    bool hasFrames = false;
    for (const auto& stave : music.Staves())
        for (const auto& bar : stave->Bars())
            for (Item* const item : bar->Items()) {
                if (item->TypeId() != TypeCode::GuitarFrame) continue;
                // With a common height of 100, a diagram stored at -12 now stands at 88.
                item->SetDy(static_cast<int16_t>(item->GetDy(PartSelection()) + common),
                            BarEditContext(EditContext(), bar->GetIndex()));
                hasFrames = true;
            }
    // A common height of 0 leaves each diagram where it was, so that doesn't count as a change
    // even if there are diagrams.
    return hasFrames && common != 0;
}

// --- Bars ---

// What the notes ask for was not stored. What a gap has beyond that was given to it by hand.
void FindNoteSpaces(Music& music) {
    const SpacingTable& table = music.GetHouseStyle().Spacing();
    for (const auto& bar : music.ScoreBars()) {
        SpacingList& list = bar->LayoutSpacings(kFullScore);
        if (list.IsEmpty()) continue;
        // Each space is measured from the entry before, so the loop starts at the second one. The
        // last entry is left as it was read.
        for (int i = 1; i < list.Count() - 1; ++i) {
            Spacing& entry = list[i];
            const int previous = list[i - 1].GetPosition();
            // The gap after the barline is a setting of its own; other gaps follow from the table,
            // by the positions at both ends.
            const int space = previous == kBarStart
                                  ? table.GetDefaultStartOfBarGap(kFullScore)
                                  : table.GetWidth(kFullScore, previous, entry.GetPosition());
            // Solid is the room that the signs themselves take up. If the notes ask for 100 and
            // the signs need 130, the automatic space is 130, while the note space stays 100.
            const int solid = entry.GetSolidAtStart() + entry.GetSolidAtEnd();
            entry.SetLastSpaces(std::max(space, solid), SpaceKind::Auto, false);
            entry.SetLastSpaces(space, SpaceKind::Note, false);
        }
    }
}

// For files that already have note spaces, but whose automatic spaces may be narrower than the
// signs in them. The version range starts where that of FindNoteSpaces ends, so a file never gets
// both.
void WidenAutoSpaces(Music& music) {
    for (const auto& bar : music.ScoreBars()) {
        SpacingList& list = bar->LayoutSpacings(kFullScore);
        if (list.IsEmpty())
            list.BarEnd().SetLastSpaces(list.BarEnd().GetLastAutoSpace(), SpaceKind::Note, false);
        // Spaces only grow: with 110 of solid room, an automatic space of 80 becomes 110 and one
        // of 140 stays.
        for (Spacing& entry : list) {
            const int solid = entry.GetSolidAtStart() + entry.GetSolidAtEnd();
            if (entry.GetLastAutoSpace() < solid) entry.SetLastSpaces(solid, SpaceKind::Auto, true);
        }
    }
}

// The gap before a coda ended multirests by itself.
void EndMultirestsAtIndents(Music& music) {
    for (const RepeatSign& sign : FindRepeatSigns(music)) {
        const bool isPlace =
            sign.behaviour == RepeatBehaviour::Coda || sign.behaviour == RepeatBehaviour::Segno;
        // Segnos count as well as codas, but only at the very start of a bar. The first bar has
        // none before it that could end a multirest.
        if (!isPlace || sign.position != 0 || sign.bar < 1) continue;
        // An indent at the left of the bar is what makes the gap. The flag goes to the bar before,
        // as the last one that the multirest may take in.
        if (music.GetScoreBar(sign.bar).GetLhsIndent(kFullScore) > 0)
            music.GetScoreBar(sign.bar - 1).SetEndsMultirest(true, EditContext());
    }
}

// --- Playback ---

// The sound of "pizz." was a program of General MIDI; by its name, every sound set finds it.
void NamePizzicato(Music& music) {
    constexpr uint8_t pizzicatoStrings = 45;
    for (const auto& word : music.GetPlaybackData().staveKeywords) {
        auto* entry = As<MusicKeyword>(word);
        if (!entry) continue;
        const bool isGeneralMidi = entry->bank <= 0; // other banks have other sounds there
        // Programs count from 0. The test is on the category too, so a word that was converted
        // before is passed over; that lets this step run for files of every version.
        if (entry->category != MusicKeyword::Category::Patch || !isGeneralMidi ||
            entry->program != pizzicatoStrings)
            continue;
        entry->category = MusicKeyword::Category::NamedPatch;
        entry->instrument = u"Pizzicato";
    }
}

void AddMissingRepeatWords(Music& music) {
    AddRepeatWords(music.GetPlaybackData());
}

// --- The score with its parts ---

// Where pages aren't of a size that is known as another one, parts were made for Letter.
void TakeLetterPaperForParts(Score& score) {
    constexpr int tabloidCode = 3;
    const MusicOptions& rules = score.GetMusic().GetEngravingRules();
    const float width = rules.GetPageWmm(kFullScore);
    const float height = rules.GetPageHmm(kFullScore);
    bool isExchanged = false;
    const int code = PaperSizeTable::PaperCodeFor(width, height, isExchanged);
    // Parts of scores on other paper keep the default that was read.
    if (code != PaperSizeTable::kLetterCode && code != tabloidCode) return;
    const auto letter =
        PaperSizeTable::Get(PaperSizeTable::FindCode(PaperSizeTable::kLetterCode), false);
    PartAppearance appearance = score.GetDefaultPartAppearance();
    // The direction comes from the pages of the score, the size from Letter: a score of 432 by 279
    // mm gives landscape parts. Square pages count as upright.
    appearance.Landscape = height < width;
    appearance.PageWmm = letter.width;
    appearance.PageHmm = letter.height;
    score.SetDefaultPartAppearance(appearance, EditContext());
}

void StartBeams(const Bar& bar) {
    // Voices are bits here, one for each of the four. A voice with nothing at the start of the bar
    // gives null and is skipped.
    for (const int voice : {1, 2, 4, 8}) {
        NoteRest* const first = bar.FindNoteRestItem(0, static_cast<uint8_t>(voice));
        // Relies on the order of BeamSetting: values after Start are changed to Start, while Start
        // itself and those before it stay.
        if (first && first->Beam() > BeamSetting::Start)
            first->SetBeam(BeamSetting::Start, BarEditContext(EditContext(), bar.GetIndex()));
    }
}

// Beams ended with the line, whatever its first notes asked for.
void StartBeamsWithSystems(Score& score) {
    const MusicParts& parts = score.GetMusic().GetParts();
    PageLayouts& pages = score.GetPages();
    for (const int32_t part : parts.GetPartIds()) {
        const PartSelection view(part);
        // The first bars are gathered before a beam is touched, so the walk through the pages is
        // over when the notes change. The pages end where GetPage answers null.
        std::vector<int> firstBars;
        for (int index = 0; const Page* const page = pages.GetPage(view, index); ++index)
            for (int system = 0; system < page->GetSystemCount(); ++system)
                firstBars.push_back(page->GetSystem(system).GetFirstBar());
        for (const int bar : firstBars)
            for (const Stave* const stave : parts.GetPartStaves(part))
                StartBeams(*stave->GetBarAt(bar));
    }
    // The pages were laid out with the old beams. They are dropped once all parts are done, since
    // a change made for one part can be to notes that another shows as well.
    for (const int32_t part : parts.GetPartIds())
        pages.Forget(PartSelection(part));
}

// --- All of them, in their order ---

struct Repair {
    // The first bound is included, the second isn't: a file of 10.16 gets WidenAutoSpaces and not
    // FindNoteSpaces.
    uint32_t from; // versions
    uint32_t before;
    void (*apply)(Music&);
};
constexpr uint32_t kEvery = UINT32_MAX;
// Order matters. CountSystemLinesFromMiddle comes before TakeUsualPlacesOfLines, because the usual
// places already count from the middle; the other way round they would be shifted by 64 too.
const Repair kRepairs[] = {
    {0, FileVersion(3, 15), AllowBarNumbersBelow},
    {0, FileVersion(0, 10), LetOldTextStylesPlay},
    {0, FileVersion(27, 9), CentreBarNumbers},
    {0, FileVersion(8, 2), MakeBendStyle},
    {0, FileVersion(3, 13), SilenceSlashes},
    {0, FileVersion(8, 8), CountSystemLinesFromMiddle},
    {0, FileVersion(6, 4), TakeUsualPlacesOfLines},
    {0, FileVersion(8, 8), SetUsualFrameHeight},
    {0, FileVersion(27, 16), AddMissingRepeatWords},
    {0, kEvery, NamePizzicato},
    {0, FileVersion(10, 16), FindNoteSpaces},
    {FileVersion(10, 16), FileVersion(10, 20), WidenAutoSpaces},
    {0, kEvery, MakeNoteStyleNamesUnique},
    {0, FileVersion(19, 3), EndMultirestsAtIndents},
};

} // namespace

bool RepairOldMusic(Music& music, uint32_t fileVersion) {
    for (const Repair& repair : kRepairs)
        if (fileVersion >= repair.from && fileVersion < repair.before) repair.apply(music);
    // Must follow the loop, as its default height for diagrams replaces the usual one. It is the
    // only repair that the answer tells of; changes to styles, rules and spacing don't count.
    return fileVersion < FileVersion(8, 3) && GiveFramesTheirHeight(music);
}

// The limits are separate: a file before 21.2 gets both repairs, one from 21.2 up to 27.3 only
// that of the beams.
void RepairOldScore(Score& score, uint32_t fileVersion) {
    if (fileVersion < FileVersion(21, 2)) TakeLetterPaperForParts(score);
    if (fileVersion < FileVersion(27, 3)) StartBeamsWithSystems(score);
}
