/*
 * Gathers what can be read and heard in a piece of music into a Piece that can be compared with
 * another one. LookAt fills it in steps: the state in force at each bar, the order of playing, the
 * sounding notes, the lines with the notes they span, and the text on the page. Bars and items are
 * known by address and not by number, so the keys stay the same when bars are renumbered, but they
 * mean something just as long as those objects live.
 */
#pragma once

#include "core/text/text_buffer.h"
#include "playback/order/performance_order.h"
#include "playback/render/midi_renderer.h"
#include "playback/states/traced_bars.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/clef_style.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/rhythm_item.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <algorithm>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <vector>

using BarId = const BarSpacing*; // the same as long as the bar is there

// Both pointers are borrowed from the music. They are null when the line covers no chord or rest,
// and first alone is null when a line that has to end on a note finds none at its end.
struct SpannedNotes {
    const Item* first = nullptr; // chords
    const Item* last = nullptr;
    std::set<BarId> bars = {};
    std::string name;
};

// What a musician would notice.
struct Piece {
    std::vector<BarId> bars;
    std::vector<BarId> order; // as played; none when it would never end
    std::map<BarId, std::string> inForce;
    std::map<BarId, std::vector<std::string>> sounds;
    std::map<const Item*, SpannedNotes> lines;
    int headGap = 0; // between the first system and what stands above it
    std::string head;
};

inline std::string DescribeState(const Music& music, int bar) {
    std::ostringstream text;
    text << music.GetMeter(bar).Top() << '/' << music.GetMeter(bar).Bottom();
    for (const auto& stave : music.Staves()) {
        const StaveState& state = stave->GetPartStateAtBar(PartSelection(), bar, kBeforeBarStart);
        // A stave can be without a clef style; 0 then takes its place, so the values after it keep
        // their order.
        const ClefStyle* const clef = state.GetClefStyle();
        text << " | " << (clef ? clef->Diat : 0) << ' ' << state.GetDisplaySharps() << ' '
             << state.GetTranspositionChromatic(true) << ' ' << state.GetStaveLines();
    }
    return text.str();
}

// Plays the bars once each in written order, so repeats and jumps leave no trace here. Notes are
// filed under the bar their event names.
inline void CollectSounds(const Music& music, Piece& piece) {
    std::vector<PerformanceOrderEntry> written;
    for (int bar = 0; bar <= music.GetNumBars(); ++bar)
        written.push_back({.bar = bar});
    TracedBars traces(music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(written);
    // The result of RenderBar goes to AdvanceTime before the next entry is taken, so that time has
    // moved on when the next bar is rendered.
    for (renderer.PrepareStart(0, kBarStart, traces); !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());
    for (const MIDIEvent& event : renderer.GetPending()) {
        // The low byte of a message is the MIDI status and the next one the key: 0x403C90 is a
        // note-on for key 60. A note-on can also end a note, hence the second test.
        const bool isNote = event.kind == EventKind::Channel && (event.message & 0xf0) == kNoteOn &&
                            !event.IsNoteOff();
        // Bar 0 was rendered with the others, but its events are left out.
        if (!isNote || event.bar < 1 || event.bar > music.GetNumBars()) continue;
        std::ostringstream note;
        note << event.position << " stave " << event.staveIndex << " key "
             << (event.message >> 8 & 0xff);
        piece.sounds[&music.GetScoreBar(event.bar)].push_back(note.str());
    }
    // Sorted, the lists are equal whenever the same notes sound, whatever order they were rendered
    // in. The order is that of text: position 1024 comes before 256.
    for (auto& [bar, notes] : piece.sounds)
        std::sort(notes.begin(), notes.end());
}

// Follows each line from the bar that holds it to the bar where it ends, and notes the bars it
// touches and the first and last chord or rest in its voices. Tuplets are lines by type but are
// passed over.
inline void CollectLines(const Music& music, const StaveBase& stave, Piece& piece) {
    for (const auto& bar : stave.Bars()) {
        for (const Item* const item : bar->Items()) {
            if (!item->IsLine() || item->TypeId() == TypeCode::Tuplet) continue;
            const auto& line = static_cast<const Line&>(*item);
            const int32_t start =
                ResolveBarPosition(line.Position(), bar->GetStartPosition(), bar->GetLength());
            // Start and end count from the start of the score, not of the bar, so they can be
            // compared with chords in later bars.
            const int32_t end = start + line.GetDuration();
            const bool endsOnNote = EndsOnNote(line);
            SpannedNotes ends{.name = Utf8Buffer(TextRef(line.TypeName())).Chars() +
                                      std::string(" of bar ") + std::to_string(bar->GetIndex())};
            int32_t lastStart = 0;
            for (int i = bar->GetIndex(); i <= music.GetNumBars(); ++i) {
                const int32_t barStart = music.GetBarStartPosition(i);
                // A line of 1024 that begins with a bar of that length ends where the next bar
                // starts. The next bar then counts just when the line ends on a note.
                if (barStart > end || (barStart == end && !endsOnNote)) break;
                ends.bars.insert(&music.GetScoreBar(i));
                // System lines have no notes of their own: those of the first stave tell.
                const StaveBase& notes = stave.IsSystemStave()
                                             ? static_cast<const StaveBase&>(music.GetStaveAt(0))
                                             : stave;
                for (const Item* const chord : notes.GetBarAt(i)->Items()) {
                    if (!chord->IsRhythmic() || !chord->SharesVoice(line.Voices())) continue;
                    const int32_t at = barStart + std::max<int>(chord->Position(), 0);
                    // A line can begin within a rest.
                    const int length = static_cast<const RhythmItem*>(chord)->GetDuration();
                    // For a line that starts at 256, a rest at 0 of length 512 is still going on
                    // and is kept, while one of length 256 is over.
                    const bool isOver = at < start && at + length <= start;
                    if (isOver || at > end || (at == end && !endsOnNote)) continue;
                    if (!ends.first) ends.first = chord;
                    ends.last = chord;
                    lastStart = at;
                }
            }
            // Hyphens lead nowhere when the next syllable was deleted.
            if (endsOnNote && lastStart != end) ends.first = nullptr;
            piece.lines[item] = ends;
        }
    }
}

inline Piece LookAt(const Music& music) {
    Piece piece;
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        piece.bars.push_back(&music.GetScoreBar(bar));
        piece.inForce[piece.bars.back()] = DescribeState(music, bar);
    }
    const PerformanceOrder order(music, true);
    // Entries before bar 1 are dropped. An order that was cut off leaves the list empty instead of
    // half told.
    for (const PerformanceOrderEntry& entry : order.Entries())
        if (entry.bar > 0 && !order.IsCutOff())
            piece.order.push_back(&music.GetScoreBar(entry.bar));
    CollectSounds(music, piece);
    CollectLines(music, music.GetSystemStave(), piece);
    for (const auto& stave : music.Staves())
        CollectLines(music, *stave, piece);

    const Bar& first = *music.GetSystemStave().GetBarAt(1);
    piece.headGap = first.GapBelowStave().Default().size;
    for (int bar = 1; bar <= music.GetNumBars(); ++bar)
        for (const Item* const item : music.GetSystemStave().GetBarAt(bar)->Items())
            if (const auto* const text = dynamic_cast<const SystemTextItem*>(item);
                text && text->IsOnPage())
                piece.head += std::to_string(bar) + ": " +
                              Utf8Buffer(TextRef(text->GetStyledString().GetText())).Chars() + "\n";
    return piece;
}
