/*
 * Builds a large orchestral score in memory for benchmarks. Make loads the instrument list, lays
 * out empty manuscript paper for the named instruments, then goes through it stave by stave and
 * bar by bar, adding notes, beams, key changes, slurs and words. Spacing is computed once at the
 * end, over the whole score. The content depends only on stave and bar numbers, so that runs can
 * be compared. Shared keeps one such score for the whole process.
 */
#pragma once

#include "core/settings/configuration_file.h"
#include "core/text/string_list.h"
#include "core/tree/tree_node.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/edits/new_line.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/signatures/key_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "support/program_folder.h"

#include <cstdlib>
#include <memory>

// The score that benchmarks measure: an orchestra with singers, 40 staves full of beamed quavers,
// with slurs, words and changes of key. 2,000 bars hold 640,000 notes.
namespace big_score {

constexpr int kStaves = 40;
constexpr int kBars = 2000;
constexpr int kBarLength = 1024;
constexpr int kQuaver = 128;
constexpr int kNotesInBar = kBarLength / kQuaver;
constexpr int kBarsInKey = 250;

// The order matters: Make recognises the singers by their position, 27 to 32, so a name added or
// removed before Bass moves the words to other staves.
inline StringList Instruments() {
    return {u"Piccolo",
            u"Flute",
            u"Alto Flute",
            u"Oboe",
            u"Cor Anglais",
            u"Clarinet in E~b",
            u"Clarinet in B~b",
            u"Clarinet in A",
            u"Bass Clarinet in B~b",
            u"Bassoon",
            u"Contrabassoon",
            u"Horn in F",
            u"Horn in F",
            u"Horn in E~b",
            u"Horn in D",
            u"Trumpet in C",
            u"Trumpet in C",
            u"Trumpet in D",
            u"Alto Trombone",
            u"Trombone",
            u"Bass Trombone",
            u"Tuba",
            u"Timpani",
            u"Glockenspiel",
            u"Xylophone",
            u"Vibraphone",
            u"Tubular Bells",
            u"Soprano",
            u"Mezzo-soprano",
            u"Alto",
            u"Tenor",
            u"Baritone",
            u"Bass",
            u"Violin I",
            u"Violin I",
            u"Violin II",
            u"Violin II",
            u"Viola",
            u"Violoncello",
            u"Double Bass"};
}

// Of the note on the lowest line, whatever the clef and however the instrument transposes.
inline int LowestStep(Stave& stave) {
    // Any step would do, because a note's place rises by one with each step. If step 35 stood at
    // place 2, two above the middle, the lowest line at -4 would be step 35 - 2 - 4 = 29.
    constexpr int anyStep = 35;
    constexpr int lowestLine = -4;
    const int place = stave.GetPartStateAtBar(PartSelection(), 1, 0)
                          .GetNoteStavePosition(Note(anyStep, NaturalPitch(anyStep)));
    return anyStep - place + lowestLine;
}

// Replaces the bar rest with eight quavers in a zigzag. The start shifts the pattern, so that
// neighbouring bars and staves differ; it must not be negative, or the steps would leave the range
// of 0 to 7 above the lowest.
inline void FillBar(Bar& bar, int lowest, int start, const BeamGroups& meter,
                    const EditContext& building) {
    // The loop runs over a copy because deleting changes the bar's own list.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->TypeId() == TypeCode::BarRest) bar.DeleteItemNoUndo(*item);
    for (int i = 0; i < kNotesInBar; ++i) {
        auto chord = std::make_shared<NoteRest>(static_cast<int16_t>(i * kQuaver), 1, kQuaver);
        // With a start of 1 the eight offsets are 6, 5, 4, 3, 2, 1, 0, 1; the pattern repeats
        // after 14 notes.
        const int step = lowest + std::abs((i + start) % 14 - 7); // up and down
        chord->BuildNotes().Insert(Note(step, NaturalPitch(step)));
        bar.AddItem(chord);
    }
    // Beams join neighbouring notes, so they are worked out only when all the notes are in the
    // bar.
    BarEditor editor(bar, meter, building);
    for (Item* item : bar.Items())
        if (item->TypeId() == TypeCode::NoteRest) editor.UpdateBeams(static_cast<NoteRest&>(*item));
}

inline void AddSlur(Bar& bar, LineStyle& style) {
    NewLine slur;
    slur.voices = 1;
    // Three quavers are 384 units, which reaches from one note to the third after it.
    slur.duration = 3 * kQuaver;
    slur.isOnNotes = true;
    bar.AddItem(MakeLine(style, slur));
}

// Puts a syllable on every second quaver, at 0, 256, 512 and 768: "glo", "ri", "glo", "ri". The
// verse style must not be null, since the default height is read from it.
inline void AddWords(Bar& bar, TextStyle* verse, LineStyle* line) {
    constexpr int16_t staveHeight = 128;
    const int16_t dy = verse->GetDefaultY(PartSelection(), staveHeight);
    for (int i = 0; i < kNotesInBar; i += 2)
        bar.AddItem(std::make_shared<LyricItem>(static_cast<int16_t>(i * kQuaver),
                                                StyledString(i % 4 ? u"ri" : u"glo", verse), 0,
                                                line, dy));
}

inline std::unique_ptr<Score> Make(int bars = kBars) {
    const std::string catalogue =
        ProgramFile("../../../resources/trees/142-instruments.tree"); // from the build's bin folder
    LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(catalogue.c_str())).get());
    const StringList names = Instruments();
    std::unique_ptr<Score> score =
        MakeManuscriptPaper(std::vector<String>(names.begin(), names.end()), bars);
    Music& music = score->GetMusic();
    HouseStyle& house = music.GetHouseStyle();
    const EditContext building;
    music.GetEngravingRules().SetPageWmm(297, building); // A3, as conductors have it
    music.GetEngravingRules().SetPageHmm(420, building);
    const BeamGroups meter;
    int index = 0;
    for (const auto& stave : music.Staves()) {
        // Taken once for each stave, before it is filled: the keys added later change accidentals,
        // not the steps of the lines.
        const int lowest = LowestStep(*stave);
        const bool sings = index >= 27 && index < 33;
        for (int number = 1; number <= bars; ++number) {
            Bar& bar = *stave->GetBarAt(number);
            FillBar(bar, lowest, index + number, meter, building);
            // The key runs through -2 to 2: bar 250 gives 1 % 5 - 2 = -1, bar 500 gives 0 and bar
            // 1250 gives -2. A score of fewer than 250 bars has no change of key.
            if (number % kBarsInKey == 0)
                bar.AddItem(std::make_shared<KeySignature>(number / kBarsInKey % 5 - 2), true);
            // Odd bars only. The style is dereferenced at once, so the house style must contain
            // it.
            if (number % 2) AddSlur(bar, *house.LineStyles().Find(StyleIds::LineStaffSlurUp));
            if (sings)
                AddWords(bar, house.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1),
                         house.LineStyles().Find(StyleIds::LineStaffLyric));
        }
        stave->InvalidateStates(0);
        ++index;
    }
    // Runs after all staves are filled, since the spacing of a bar depends on the notes and words
    // of every stave in it.
    Respacer(music, building).ResetRange({1, 0}, {bars, kPastBarEnd});
    return score;
}

// For benchmarks that leave it as it was.
inline Score& Shared() {
    // Built on the first call and kept until the process ends. A benchmark that edits the score
    // needs its own from Make, or later ones would measure the changed music.
    static const std::unique_ptr<Score> score = Make();
    return *score;
}

} // namespace big_score
