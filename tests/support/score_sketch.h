#pragma once

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/respacer.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/syllables.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/notes/tie.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <string>
#include <vector>

// The room between two positions of a bar.
inline int SumGaps(const SpacingList& list, int from, int to) {
    if (from == kBarStart && to == kBarStart) return list[0].GetGapBefore();
    const int last = std::min(list.FindFrom(to), list.Count() - 1);
    int sum = 0;
    for (int i = list.FindFrom(from) + 1; i <= last; ++i)
        sum += list[i].GetGapBefore();
    return sum;
}

// Music written down in a few characters, for tests and proofs of the drawing.
//
//     ScoreSketch sketch(2);                       // staves
//     sketch.Write(0, 1, 1, "c5/4 e5+g5/8. f#5/16~ r/2");
//
// A chord is its pitches joined by '+', a slash and the note value with its dots. After it, in any
// order: ~ ties its notes, !5 gives it articulation 5, ^ flips its stem, = starts a beam, - goes on
// with one, | has none, @2 puts it on the third string, * and % make
// tremolos of it and of it and the next one, > and < write it on the stave below and
// above. g: before it makes it a grace note. {3:2 and } enclose a tuplet.
class ScoreSketch {
public:
    explicit ScoreSketch(int staves = 1, int top = 4, int bottom = 4) : meter_(top, bottom) {
        FillDefaultHouseStyle(music.GetHouseStyle());
        for (int i = 0; i < staves; ++i) {
            auto stave = std::make_shared<Stave>(music);
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
            stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(0)));
            stave->GetBarAt(0)->AddItem(std::make_shared<Clef>(FindClef(StyleIds::ClefTreble)));
            music.InsertStave(stave, i, edit_);
        }
    }

    ClefStyle* FindClef(const StyleId& id) { return music.GetHouseStyle().ClefStyles().Find(id); }
    void SetClef(int stave, const StyleId& id, int bar = 0, int16_t position = 0) {
        Bar& place = *music.GetStaveAt(stave).GetBarAt(bar);
        place.AddItem(std::make_shared<Clef>(FindClef(id), position), true);
        music.GetStaveAt(stave).InvalidateStates(bar);
    }
    void SetKey(int sharps, int bar = 0) {
        for (const auto& stave : music.Staves()) {
            stave->GetBarAt(bar)->AddItem(std::make_shared<KeySignature>(sharps));
            stave->InvalidateStates(bar);
        }
    }

    // Adds the bar to the score when there is none yet. Voices count from 1; the first one to be
    // written takes the place of all that the bar held.
    Bar& Write(int stave, int bar, int voice, const std::string& notes);
    // Empty ones, until the score has so many.
    void AddBars(int count) {
        while (music.GetNumBars() < count)
            music.AddBars(music.GetNumBarEntries(), 1, meter_.BarLength(), edit_);
    }
    // Puts a text under the notes of the first voice, from a bar on. A hyphen or a space ends a
    // syllable; an underscore holds the one before it for another note.
    void Sing(int stave, int bar, const String& words);
    // Gives all bars the widths that their notes ask for.
    void Respace() { Respacer(music, edit_).ResetRange({1, 0}, {music.GetNumBars(), kPastBarEnd}); }
    // As after an edit of the bar.
    void UpdateSpacing(int bar) { Respacer(music, edit_).UpdateBar(bar); }
    // The places that a layout would give them in one system. Answers its right end.
    int LayOut(int firstBar, int lastBar, int x);

    Music music;

private:
    struct Ratio {
        int left = 1;
        int right = 1;
    };
    std::shared_ptr<NoteRest> MakeNoteRest(const std::string& text, int position, int voice);
    static Note MakeNote(const std::string& text);

    BeamGroups meter_;
    ChangedBars changes_;
    EditContext edit_;
};

inline Note ScoreSketch::MakeNote(const std::string& text) {
    constexpr int steps[] = {5, 6, 0, 1, 2, 3, 4}; // a to g
    constexpr int lowestOctave = 0;
    int accidental = 0;
    size_t i = 1;
    for (; i < text.size() && !isdigit(text[i]); ++i)
        accidental += text[i] == '#' ? 2 : text[i] == 'b' ? -2 : text[i] == 'x' ? 4 : 0;
    const int octave = std::atoi(text.c_str() + i) - lowestOctave;
    const int step = steps[text[0] - 'a'] + octave * kStepsInOctave + 7;
    return Note(step, NaturalPitch(step) + accidental);
}

inline std::shared_ptr<NoteRest> ScoreSketch::MakeNoteRest(const std::string& text, int position,
                                                           int voice) {
    std::string chord = text;
    const bool isGrace = chord.starts_with("g:");
    if (isGrace) chord.erase(0, 2);
    const size_t slash = chord.find('/');
    const size_t marks = chord.find_first_not_of("0123456789.", slash + 1);
    int units = kWholeNote / std::atoi(chord.c_str() + slash + 1);
    int dot = units;
    for (size_t i = slash; i < chord.size(); ++i)
        if (chord[i] == '.') units += dot /= 2;

    auto noteRest = std::make_shared<NoteRest>(static_cast<int16_t>(position),
                                               static_cast<uint8_t>(1 << (voice - 1)), units);
    std::stringstream pitches(chord.substr(0, slash));
    for (std::string pitch; std::getline(pitches, pitch, '+');)
        if (pitch != "r") noteRest->BuildNotes().Insert(MakeNote(pitch));
    const BarEditContext context(edit_, 0);
    if (isGrace) {
        noteRest->StoreGraceNote(true);
        noteRest->SetGraceNoteSize(true, context);
        noteRest->SetBeam(BeamSetting::Continue, context);
    }
    uint16_t articulations = 0;
    for (size_t i = marks; i < chord.size(); ++i) {
        if (chord[i] == '~')
            for (Note& note : noteRest->BuildNotes())
                note.SetTied(true);
        if (chord[i] == '!')
            articulations |= static_cast<uint16_t>(1 << std::atoi(chord.c_str() + i + 1));
        if (chord[i] == '^') noteRest->SetFlipStem(true, context);
        if (chord[i] == '/') noteRest->SetSlashThroughStem(true, context);
        if (chord[i] == '*') noteRest->SetSingleTremolos(3, context);
        if (chord[i] == '%') noteRest->SetDoubleTremolos(3, context);
        if (chord[i] == '@')
            for (Note& note : noteRest->BuildNotes())
                note.SetStringNum(std::atoi(chord.c_str() + i + 1));
        if (chord[i] == '>') noteRest->SetCrossStaveType(1, context);
        if (chord[i] == '<') noteRest->SetCrossStaveType(3, context);
    }
    noteRest->SetArtic(articulations, context);
    return noteRest;
}

inline Bar& ScoreSketch::Write(int stave, int bar, int voice, const std::string& notes) {
    AddBars(bar);
    Bar& place = *music.GetStaveAt(stave).GetBarAt(bar);
    for (const std::shared_ptr<Item>& item : place.Items().Copy())
        if ((item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet) &&
            (voice == 1 || item->TypeId() == TypeCode::BarRest ||
             item->SharesVoice(1 << (voice - 1))))
            place.DeleteItemNoUndo(*item);

    struct Written {
        NoteRest* noteRest;
        char beam;
    };
    std::vector<Written> written;
    Ratio tuplet;
    int tupletStart = 0;
    int position = 0; // as written, from the start of the tuplet
    std::stringstream words(notes);
    for (std::string word; words >> word;) {
        if (word[0] == '{') {
            tupletStart += position;
            position = 0;
            tuplet = {std::atoi(word.c_str() + 1), std::atoi(word.c_str() + word.find(':') + 1)};
            continue;
        }
        if (word == "}") {
            const HouseStyle& house = music.GetHouseStyle();
            place.AddItem(std::make_shared<Tuplet>(
                static_cast<int16_t>(tupletStart), static_cast<uint8_t>(1 << (voice - 1)),
                tuplet.left, tuplet.right, position / tuplet.left,
                house.LineStyles().Find(StyleIds::LineStaffTuplet),
                house.TextStyles().Find(StyleIds::TextStaffTuplets)));
            tupletStart += position * tuplet.right / tuplet.left;
            position = 0;
            tuplet = {};
            continue;
        }
        const int at = tupletStart + position * tuplet.right / tuplet.left;
        const auto noteRest = MakeNoteRest(word, at, voice);
        const size_t beam = word.find_first_of("=-|");
        written.push_back({noteRest.get(), beam == word.npos ? ' ' : word[beam]});
        position += noteRest->GetDuration();
        place.AddItem(noteRest);
    }
    const BarEditContext context = place.Context(edit_);
    for (const Written& one : written)
        if (!one.noteRest->IsGraceNote()) meter_.ApplyBeamSetting(*one.noteRest, place, context);
    for (const Written& one : written)
        if (!one.noteRest->IsGraceNote())
            BarEditor(place, meter_, edit_).UpdateBeams(*one.noteRest);
    for (const Written& one : written)
        if (one.beam != ' ')
            one.noteRest->SetBeam(one.beam == '='   ? BeamSetting::Start
                                  : one.beam == '-' ? BeamSetting::Continue
                                                    : BeamSetting::None,
                                  context);
    return place;
}

inline int ScoreSketch::LayOut(int firstBar, int lastBar, int x) {
    for (int i = firstBar; i <= lastBar; ++i) {
        BarSpacing& bar = music.GetScoreBar(i);
        bar.EditLayout(kFullScore).x = static_cast<int16_t>(x);
        for (Spacing& entry : bar.LayoutSpacings(kFullScore))
            entry.SetX(x += entry.GetGapBefore());
    }
    return x;
}

inline void ScoreSketch::Sing(int stave, int bar, const String& words) {
    HouseStyle& house = music.GetHouseStyle();
    TextStyle* const verse = house.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    LineStyle* const line = house.LineStyles().Find(StyleIds::LineStaffLyric);
    constexpr int16_t staveHeight = 128;
    const int16_t dy = verse->GetDefaultY(PartSelection(), staveHeight);
    String rest = words;
    std::shared_ptr<LyricItem> last;
    int32_t lastStart = 0;
    for (; bar <= music.GetNumBars(); ++bar) {
        Bar& place = *music.GetStaveAt(stave).GetBarAt(bar);
        const BarEditContext context = place.Context(edit_);
        std::vector<std::shared_ptr<LyricItem>> added;
        for (const Item* item : place.Items()) {
            if (!item->IsMainRhythm() || !item->SharesVoice(1)) continue;
            const auto& note = static_cast<const NoteRest&>(*item);
            if (note.NoteCount() == 0) continue;
            const int32_t start = place.GetStartPosition() + note.Position();
            String syllable;
            const SyllableEnd end = TakeSyllable(rest, syllable);
            if (syllable.IsEmpty()) break;
            if (end == SyllableEnd::Text) rest = String();
            const bool isHeld = syllable == String(u"_");
            if (isHeld && last) {
                constexpr int16_t headWidth = 42;
                last->SetNumNotes(last->GetNumNotes() + 1, context);
                last->SetDurationRaw(start - lastStart);
                last->SetRhDx(headWidth, context);
                continue;
            }
            if (last && last->GetSyllableType() == LyricItem::Syllable::WithinWord)
                last->SetDurationRaw(start - lastStart);
            last = std::make_shared<LyricItem>(note.Position(), StyledString(syllable, verse), 0,
                                               line, dy);
            if (end == SyllableEnd::Hyphen)
                last->SetSyllableType(LyricItem::Syllable::WithinWord, context);
            lastStart = start;
            added.push_back(last);
        }
        for (const auto& lyric : added)
            place.AddItem(lyric);
    }
}
