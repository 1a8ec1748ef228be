/*
 * Builds small scores with words, texts and lines for playback tests, and reduces what is rendered
 * from them to plain lists. Texts and lines go through one private helper that makes sure the bar
 * exists before the item is put into it. The functions after the class work on the notes or events
 * of a rendering and keep their order.
 */
#pragma once

#include "playback/played_notes.h"
#include "playback/words/default_words.h"
#include "score/edits/new_line.h"
#include "score/housestyle/line_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/line.h"
#include "score/playback/playback_data.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <optional>

// A sketch that knows the playback words of new scores, with texts and lines.
class PlayedScore : public ScoreSketch {
public:
    explicit PlayedScore(int staves = 1, int top = 4, int bottom = 4)
        : ScoreSketch(staves, top, bottom) {
        AddDefaultWords(music.GetPlaybackData());
    }

    // The first two staves belong to one player.
    void JoinAsPiano() {
        // The instrument is a member so that it outlasts this call; as a member of the derived
        // class it is destroyed before the music of the base. The sketch needs two staves, while
        // the constructor makes one by default.
        piano_.emplace(music);
        for (const int stave : {0, 1})
            piano_->AppendStave(music.GetStaveAt(stave), EditContext());
    }

    PlayingOptions& Options() { return music.GetPlaybackData().options; }

    void AddText(int stave, int bar, int position, const WChar* text,
                 const StyleId& style = StyleIds::TextStaffExpression, int dy = 0) {
        Add(music.GetStaveAt(stave), bar,
            std::make_shared<Text>(static_cast<int16_t>(position), StyledString(text, Find(style)),
                                   kAllVoices, int16_t{0}, static_cast<int16_t>(dy)));
    }
    void AddSystemText(int bar, int position, const WChar* text) {
        Add(music.GetSystemStave(), bar,
            std::make_shared<SystemTextItem>(static_cast<int16_t>(position),
                                             StyledString(text, Find(StyleIds::TextSystemTempo))));
    }
    // Under a title of its own.
    void BeginSong(int bar) {
        // The title comes first because adding it also creates the bar. BeginSong(2) puts the
        // title into bar 2 and the end of the section on bar 1.
        Add(music.GetSystemStave(), bar,
            std::make_shared<SystemTextItem>(
                int16_t{0},
                StyledString(u"Lullaby", Find(StyleIds::TextSystemPageAlignedTitle))));
        music.GetScoreBar(bar - 1).SetSectionEnd(true, EditContext());
    }
    // As the line tool makes it.
    Line& AddLine(int stave, int bar, int position, int duration, const StyleId& style) {
        // The style is dereferenced at once, so it must exist in the house style.
        LineStyle& found = *music.GetHouseStyle().LineStyles().Find(style);
        NewLine values;
        values.position = static_cast<int16_t>(position);
        values.duration = duration;
        values.isOnNotes = true;
        const std::shared_ptr<Line> line = MakeLine(found, values);
        const bool isForSystem = line->IsSystemObject();
        // A line that belongs to the system goes to the system stave, whatever stave the caller
        // names. The bar gets its own share of the line, which keeps the returned reference valid
        // while the item stays there.
        Add(music.GetStave(isForSystem ? Music::kSystemStaveNumber : stave), bar, line);
        return *line;
    }

private:
    TextStyle* Find(const StyleId& id) { return music.GetHouseStyle().TextStyles().Find(id); }
    void Add(const StaveBase& stave, int bar, std::shared_ptr<Item> item) {
        AddBars(bar);
        stave.GetBarAt(bar)->AddItem(std::move(item));
    }

    std::optional<Instrument> piano_;
};

inline std::vector<int> VelocitiesOf(const std::vector<PlayedNote>& notes) {
    std::vector<int> velocities;
    for (const PlayedNote& note : notes)
        velocities.push_back(note.velocity);
    return velocities;
}
inline std::vector<int> VelocitiesOf(const Music& music, int stave = 0) {
    return VelocitiesOf(NotesOf(music, stave));
}
inline std::vector<int> VelocitiesOf(const Music& music,
                                     const std::vector<PerformanceOrderEntry>& order) {
    return VelocitiesOf(NotesOf(Render(music, order)));
}

inline std::vector<int> KeysOf(const Music& music, int stave = 0) {
    std::vector<int> keys;
    for (const PlayedNote& note : NotesOf(music, stave))
        keys.push_back(note.key);
    return keys;
}

// When the tick comes, in seconds.
inline double SecondsAt(const std::vector<MIDIEvent>& events, int32_t tick) {
    double seconds = 0;
    double perTick = 0;
    int32_t reached = 0;
    for (const MIDIEvent& event : events) {
        // Relies on events in order of time. Ticks before the first tempo count as no time,
        // because perTick is still 0.
        if (event.metaType != MetaType::Tempo || event.time > tick) continue;
        seconds += (event.time - reached) * perTick;
        reached = event.time;
        perTick = static_cast<double>(event.GetValue()) / 1000000 / kQuarterNote;
    }
    // Adds the stretch since the last tempo change. With 500000 microseconds a quarter from tick 0
    // and 250000 from tick 512, tick 1024 comes after 1 + 0.5 = 1.5 seconds.
    return seconds + (tick - reached) * perTick;
}
