/*
 * Builds scores and chords for tests, and turns scores back into text so that two states can be
 * compared as strings. The dumps share one stream, which writes records in text form and collects
 * the bytes in a string. The score is built in a fixed order: house style, score bars, then the
 * staves with bars of their own.
 */
#pragma once

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_out_memory.h"

#include <string>

// A score of empty bars to edit in tests.
inline void BuildEmptyScore(Music& music, int staves, int bars, int barLength = 1024) {
    const EditContext building;
    FillDefaultHouseStyle(music.GetHouseStyle());
    // The score bars come first, because the bars of each stave below are made from them.
    music.AddBars(1, bars, barLength, building);
    for (int i = 0; i < staves; ++i) {
        auto stave = std::make_shared<Stave>(music);
        for (int bar = 0; bar < music.GetNumBarEntries(); ++bar) {
            Bar* added = stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(bar)));
            // Entry 0 stands before bar 1 and stays empty; the others get a rest of the full bar
            // length.
            if (bar > 0) added->AddItem(std::make_shared<BarRest>(barLength));
        }
        music.InsertStave(std::move(stave), i, building);
    }
}

// The default duration of 256 is a crotchet, a quarter of the default bar of 1024. Without steps
// the result has no notes.
inline std::shared_ptr<NoteRest> MakeChord(int position, std::initializer_list<int> steps,
                                           int duration = 256, uint8_t voice = 1) {
    auto chord = std::make_shared<NoteRest>(static_cast<int16_t>(position), voice, duration);
    for (int step : steps)
        chord->BuildNotes().Insert(Note(step, NaturalPitch(step)));
    return chord;
}

// Values as a score file holds them, as text.
class TextDump : public ScoreOutStream {
public:
    TextDump() : ScoreOutStream(TextForm()) {}
    std::string Take() {
        // Finish comes first so that the text is complete when it is moved out. The string is
        // given away, so a dump is taken once.
        Finish();
        return std::move(text_);
    }

private:
    static ScoreOutForm TextForm() {
        ScoreOutForm form;
        form.text = true;
        return form;
    }
    void WriteToSink(const uint8_t* bytes, size_t count) override {
        text_.append(reinterpret_cast<const char*>(bytes), count);
    }
    std::string text_;
};

// Everything that a score file holds of the staves and their bars.
inline std::string DumpScore(const Music& music) {
    TextDump dump;
    dump.Records(u"BarSpacings", music.ScoreBars());
    dump.Records(u"SystemBars", music.GetSystemStave().Bars());
    dump.Records(u"Staves", music.Staves());
    return dump.Take();
}

inline std::string DumpItems(const Bar& bar) {
    TextDump dump;
    dump.Records(u"Items", bar.Items());
    return dump.Take();
}
