// Makes the manuscript papers and house styles that come with the editor, each in its own folder:
// papers INSTRUMENTS.tree FONTS.tree FOLDER
#include "core/files/disk_folder.h"
#include "core/font_face.h"
#include "core/logging/exceptions.h"
#include "core/settings/configuration_file.h"
#include "core/text/text.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "document/import/score_texts.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/score_file.h"
#include "document/score_house_style.h"
#include "graphics/font_lookup.h"
#include "program_resources.h"
#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/edits/item_placer.h"
#include "score/edits/score_fonts.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/name_margins.h"
#include "score/instruments/player_numbers.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"

#include <cstdio>
#include <vector>

namespace {

// Chooses the steps that MakePapers adds once a paper's score is made. Ordinary adds none, and
// JazzTune gets the layout of a LeadSheet plus steps of its own.
enum class Kind { Ordinary, LeadSheet, JazzTune, Choir, PianoDuet, Orchestra, BigBand };

struct Paper {
    const WChar* name;
    // One entry for each player. A name that stands twice makes two players, and each has to be
    // one that FindByName knows from the catalogue.
    std::vector<String> instruments;
    Kind kind = Kind::Ordinary;
};

// The first entry has a second use: MakeHouseStyles builds its scores from kPapers[0], so another
// paper put before Blank would change what the house styles are made from. Entries without a kind
// are Ordinary.
const Paper kPapers[] = {
    {u"Blank", {u" [treble staff]"}},
    {u"Piano", {u"Piano"}},
    {u"Piano duet", {u"Piano", u"Piano"}, Kind::PianoDuet},
    {u"Guitar with tablature", {u"Classical Gtr [notation and tab]"}},
    {u"Lead sheet", {u" [treble staff]"}, Kind::LeadSheet},
    {u"Jazz lead sheet", {u" [treble staff]"}, Kind::JazzTune},
    {u"Voice and piano", {u"Voice", u"Piano"}},
    {u"Choir on two staves", {u"Choir [closed score]"}},
    {u"String quartet", {u"Violin I", u"Violin II", u"Viola", u"Violoncello"}},
    {u"String orchestra", {u"Violin I", u"Violin II", u"Viola", u"Violoncello", u"Double Bass"}},
    {u"Brass quintet", {u"Trumpet in B~b", u"Trumpet in B~b", u"Horn in F", u"Trombone", u"Tuba"}},
    {u"Saxophone quartet",
     {u"Soprano Saxophone", u"Alto Saxophone", u"Tenor Saxophone", u"Baritone Saxophone"}},
    {u"Choir", {u"Soprano", u"Alto", u"Tenor", u"Bass"}, Kind::Choir},
    {u"Brass band",
     {u"Soprano Cornet in E~b", u"Solo Cornet in B~b", u"Repiano Cornet in B~b",
      u"2nd Cornet in B~b", u"3rd Cornet in B~b", u"Flugelhorn [brass band]", u"Solo Horn in E~b",
      u"1st Horn in E~b", u"2nd Horn in E~b", u"1st Baritone in B~b", u"2nd Baritone in B~b",
      u"1st Trombone in B~b", u"2nd Trombone in B~b", u"Bass Trombone [brass band]",
      u"Euphonium in B~b", u"E~b Bass", u"B~b Bass", u"Timpani"}},
    {u"Concert band", {u"Piccolo",         u"Flute",           u"Oboe",
                       u"Bassoon",         u"Clarinet in E~b", u"Clarinet in B~b",
                       u"Clarinet in B~b", u"Clarinet in B~b", u"Bass Clarinet in B~b",
                       u"Alto Saxophone",  u"Tenor Saxophone", u"Baritone Saxophone",
                       u"Cornet in B~b",   u"Cornet in B~b",   u"Trumpet in B~b",
                       u"Horn in F",       u"Horn in F",       u"Trombone",
                       u"Trombone",        u"Euphonium",       u"Tuba",
                       u"Timpani",         u"Snare Drum",      u"Bass Drum"}},
    {u"Big band",
     {u"Alto Saxophone", u"Alto Saxophone", u"Tenor Saxophone", u"Tenor Saxophone",
      u"Baritone Saxophone", u"Trumpet in B~b", u"Trumpet in B~b", u"Trumpet in B~b",
      u"Trumpet in B~b", u"Trombone", u"Trombone", u"Trombone", u"Bass Trombone",
      u"Electric Gtr [notation]", u"Piano", u"Double Bass", u"Drum Set"},
     Kind::BigBand},
    {u"Rock band",
     {u"Voice", u"Electric Gtr [notation and tab]", u"Electric Gtr [notation and tab]",
      u"5-string Bass Guitar [notation and tab]", u"Electric Piano", u"Drum Set"}},
    {u"Orchestra",
     {u"Flute", u"Oboe", u"Clarinet in B~b", u"Bassoon", u"Horn in F", u"Trumpet in C", u"Trombone",
      u"Tuba", u"Timpani", u"Violin I", u"Violin II", u"Viola", u"Violoncello", u"Double Bass"},
     Kind::Orchestra},
};
// At four bars a line, 16 bars give a lead sheet four lines, and the 32 below give a jazz tune
// eight.
constexpr int kBars = 16;
constexpr int kBarsOfTune = 32;

// Called before the output of a paper is opened, so a name that the catalogue lacks stops the run
// without touching that paper's file; those earlier in the table have been written by then.
void ReportMissing(const Paper& paper) {
    for (const String& name : paper.instruments)
        if (!GetDefaultInstruments().FindByName(name))
            throw Exception(String(paper.name) + u": no instrument " + name);
}

// Says only where a style departs from a new score. A field left at its default makes
// MakeHouseStyles skip the step for it.
struct LookOfScore {
    const WChar* name;
    float staveHeight = 0;       // mm; 0: as in new scores
    const WChar* font = nullptr; // of words; null: as in new scores
    bool isByHand = false;
};
constexpr LookOfScore kHouseStyles[] = {
    {u"Standard"},       {u"Sans Serif", 0, u"Liberation Sans"}, {u"Study Score", 4.5F},
    {u"Large Print", 9}, {u"Handwritten", 0, nullptr, true},
};

// Follows the base text font: a style that uses another font keeps it.
void SetTextFont(Music& music, const String& font) {
    for (const auto& style : music.GetHouseStyle().TextStyles())
        if (style->GetFontName() == music.GetExtras().baseTextFont.name) style->SetFontName(font);
    // Has to come after the loop, which finds its styles by the old base name. Set first, the loop
    // would look for styles already in the new font and leave the others as they were.
    music.GetExtras().baseTextFont.name = font;
}

// As in the books that jazz musicians play from.
void WriteByHand(Music& music) {
    const EditContext building;
    SetMainTextFont(music, u"Scrivet2 Script", building);
    SetMusicTextFont(music, u"Scrivet2 Text", building);
    SetMusicFont(music, FontFace(u"Scrivet2"), true, building);
}

// Each look gets a fresh score, so nothing set for one carries over to the next. The score is only
// a carrier: one bar long, and dropped once its style is written.
void MakeHouseStyles(const DiskFolder& target) {
    target.EnsureExists();
    for (const LookOfScore& look : kHouseStyles) {
        // With the distances of new scores, so that importing one keeps them.
        const std::unique_ptr<Score> score = MakeManuscriptPaper(kPapers[0].instruments, 1);
        Music& music = score->GetMusic();
        if (look.staveHeight > 0)
            music.GetEngravingRules().SetStaveHeightmm(look.staveHeight, EditContext());
        if (look.font) SetTextFont(music, look.font);
        if (look.isByHand) WriteByHand(music);
        ScoreOutFile out(DiskFile(target, look.name, u"lib"));
        WriteHouseStyle(out, *score);
        out.Close();
    }
}

// Singers stand alone, unless they are a choir.
void BracketAllStaves(Music& music) {
    const EditContext building;
    // The bracket starts out on stave 0, so the music needs at least one stave, and the loop below
    // begins at 1. For the four voices of the choir it adds staves 1, 2 and 3, where the index in
    // the score is also the place in the bracket.
    const auto bracket = std::make_shared<Bracket>(BracketType::Bracket, music.GetStaveAt(0));
    music.GetInstruments().GetBrackets().Append(bracket, building);
    for (int i = 1; i < music.GetNumStaves(); ++i)
        bracket->InsertStaveAtIndex(music.GetStaveAt(i), i, building);
    FitNameMargins(music, building);
}

// Four hands share the keys: the upper half is the Primo's, the lower one the Secondo's. Three
// systems fit on the page.
void ShareKeyboard(Music& music) {
    // Counts on two players with two staves each: staves 0 and 1 belong to the Primo, 2 and 3 to
    // the Secondo.
    constexpr float staveMm = 6;
    const EditContext building;
    const auto& players = music.GetInstruments().GetInstruments();
    for (const Instrument::NameKind name : {Instrument::FullName, Instrument::ShortName}) {
        players[0].SetName(name, u"Primo", building);
        players[1].SetName(name, u"Secondo", building);
    }
    const auto setClef = [&](int stave, const StyleId& clef) {
        ItemPlacer(music, building)
            .Add(music.GetStaveAt(stave), 1,
                 std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(clef)));
    };
    // Only the inner staves change: stave 1 is the Primo's left hand, which plays high, and stave
    // 2 the Secondo's right hand, which plays low.
    setClef(1, StyleIds::ClefTreble);
    setClef(2, StyleIds::ClefBass);
    music.GetEngravingRules().SetStaveHeightmm(staveMm, building);
    FitNameMargins(music, building);
}

// A band's walks.
void PluckDoubleBass(const Music& music) {
    // Goes by the default instrument's name, not the one shown in the score. The text is hidden in
    // bar 1 as soon as it is added.
    for (const auto& stave : music.Staves())
        if (stave->GetInstrument()->GetDefaultInstrumentName() == u"Double Bass")
            AddStaveText(*stave, {}, StyleIds::TextStaffTechnique, u"pizz.")
                .Hide(BarEditContext(EditContext(), 1));
}

// Conductors look for the tempo and the rehearsal marks over the strings, too.
void RepeatMarksOverStrings(Music& music) {
    const EditContext building;
    // Goes by the full name shown in the score and compares all of it, so Violin II is passed
    // over. A step that renames players would have to come after this one.
    for (const auto& stave : music.Staves()) {
        const Instrument& player = *stave->GetInstrument();
        if (player.GetNameText(Instrument::FullName, building).GetText() == u"Violin I")
            stave->SetTopOfSection(true, building);
    }
}

// Four bars a line show where the sections of a tune begin.
void BreakEveryFourBars(Score& score) {
    const EditContext building;
    // The first setting turns automatic breaks on, the second makes them go by a number of bars.
    // The number itself is not given here: the score's options already hold it.
    score.GetScoreOptions().SetUseAutoSystemBreaks(true, building);
    score.GetScoreOptions().SetAutoSystemBreakRule(ScoreOptions::BreakEveryNBars, building);
}

// Nobody sings from it: without the room for verses, the whole tune is on one page, with an
// introduction and a coda.
void BringLinesTogether(Score& score) {
    // 112 / 32 makes 3.5 spaces.
    constexpr int16_t systemGap = 112; // 1/32 spaces
    const EditContext building;
    score.GetScoreOptions().SetDefaultSystemGap(systemGap, building);
    // The gap below a stave is kept bar by bar, so a default StaveGap has to go into each bar of
    // the tune.
    for (const auto& bar : score.GetMusic().GetStaveAt(0).Bars())
        bar->SetGapBelowStave(StaveGap(), building);
}

// The instruments have to be loaded before the loop, as ReportMissing looks the names up in them.
// An exception leaves the loop at once, so the papers after a failing one are not made.
void MakePapers(const char* catalogue, const DiskFolder& target) {
    const auto instruments = ReadConfigurationFile(String::FromUtf8(catalogue));
    LoadDefaultInstruments(instruments.get());
    target.EnsureExists();
    for (const Paper& paper : kPapers) {
        ReportMissing(paper);
        ScoreOutFile out(DiskFile(target, paper.name, u"vlm"));
        const bool isTune = paper.kind == Kind::JazzTune;
        const bool isLeadSheet = isTune || paper.kind == Kind::LeadSheet;
        const std::unique_ptr<Score> score =
            MakeManuscriptPaper(paper.instruments, isTune ? kBarsOfTune : kBars, isLeadSheet);
        if (isLeadSheet) BreakEveryFourBars(*score);
        if (isTune) {
            WriteByHand(score->GetMusic());
            BringLinesTogether(*score);
        }
        if (paper.kind == Kind::Choir) BracketAllStaves(score->GetMusic());
        if (paper.kind == Kind::PianoDuet) ShareKeyboard(score->GetMusic());
        if (paper.kind == Kind::BigBand) PluckDoubleBass(score->GetMusic());
        if (paper.kind == Kind::Orchestra) RepeatMarksOverStrings(score->GetMusic());
        NumberPlayers(score->GetMusic(), {}, EditContext());
        score->WriteDocument(out);
        out.Close();
    }
}

} // namespace

// The program's own name is the first of the four. Exit code 2 means wrong usage, 1 an Exception
// that was reported, 0 that both folders were made.
int main(int count, char** arguments) {
    if (count != 4) return std::fprintf(stderr, "papers INSTRUMENTS.tree FONTS.tree FOLDER\n"), 2;
    try {
        OpenProgramResources();
        const auto fonts = ReadConfigurationFile(String::FromUtf8(arguments[2]));
        LoadFontEquivalents(TreeNode::FindChild(fonts.get(), u"FontEquivalents"));
        const DiskFolder program(String::FromUtf8(arguments[3]));
        // The papers have to come first: they load the default instruments, and MakeHouseStyles
        // uses an instrument name without loading any.
        MakePapers(arguments[1], DiskFolder(program, u"Manuscript paper"));
        MakeHouseStyles(DiskFolder(program, u"House Styles"));
        return 0;
    } catch (const Exception& error) {
        return std::fprintf(stderr, "papers: %s\n", Utf8Buffer(error.GetMessage()).Chars()), 1;
    }
}
