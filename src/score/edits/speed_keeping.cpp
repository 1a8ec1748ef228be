/*
 * Rewrites tempo marks in a range of bars whose note values were halved or doubled, and adds
 * hidden ones where the visible text can't give the right speed. SpeedKeeper::Keep goes from the
 * first bar of the range to the end of its last song. Inside the range ScaleTempo adapts what
 * stands there; where the range or a song in it begins without a tempo, ChangeSpeed notes the
 * change, and behind the range it notes the opposite. "Tempo I" is treated by where the tempo it
 * goes back to lies.
 */
#include "score/edits/speed_keeping.h"

#include "graphics/font_family_list.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/playback/metronome_mark.h"
#include "score/playback/playback_data.h"
#include "score/playback/playback_dictionary.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string_tokenizer.h"
#include "score/text/system_text_item.h"
#include "score/text/tempo_text.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace {

using Category = MusicKeyword::Category;

constexpr const WChar* kHiddenMark = u"~q = ";
constexpr int kTempoDecimals = 3;

String GetWords(const Text& text) {
    return text.GetStyledString().GetPlainText(PartSelection());
}

// "~q = 60", and nothing else.
bool IsHiddenMark(const String& words) {
    if (!words.StartsWith(kHiddenMark)) return false;
    const String number = words.Mid(String(kHiddenMark).Length());
    // The number is read and written out again, and has to give the same text. "~q = 60 ca."
    // fails, as the words behind the number are lost on the way.
    return number == String::FromReal(number.ToFloat(), kTempoDecimals, true);
}

class SpeedKeeper {
public:
    SpeedKeeper(Music& music, int first, int last, bool areHalved, const EditContext& edit)
        : music_(music), first_(first), last_(last), areHalved_(areHalved), edit_(edit),
          words_(music.GetPlaybackData().systemKeywords) {}

    void Keep();

private:
    Bar& GetBar(int bar) const { return *music_.GetSystemStave().GetBarAt(bar); }
    std::set<int> FindPlaces(int bar) const;
    std::vector<SystemTextItem*> FindTexts(int bar, int position) const;
    SystemTextItem* FindText(int bar, int position, const String& words) const;

    std::optional<float> FindTempo(int bar, int position) const;
    bool SaysFirstTempo(int bar, int position) const;
    bool HasTempoIn(int first, int behind) const;

    void ScaleTempo(int bar, int position);
    void ScaleNotes(SystemTextItem& text) const;
    void ChangeSpeed(int bar, int position, bool areHalved);
    void AddHidden(int bar, int position, const String& words);

    Music& music_;
    const int first_;
    const int last_;
    const bool areHalved_;
    const EditContext edit_;
    const PlaybackDictionary words_;
};

// Places of system texts of any style, each once. What stands before the first note counts as 0,
// here as in FindTexts, so that a place from this set finds its texts again.
std::set<int> SpeedKeeper::FindPlaces(int bar) const {
    std::set<int> places;
    for (const Item* const item : GetBar(bar).Items())
        if (item->TypeId() == TypeCode::SystemTextItem)
            places.insert(std::max<int>(item->Position(), 0));
    return places;
}

std::vector<SystemTextItem*> SpeedKeeper::FindTexts(int bar, int position) const {
    // Pointers are gathered before anything is done with them, so that callers can remove texts
    // from the bar while they go through the result.
    std::vector<SystemTextItem*> texts;
    for (Item* const item : GetBar(bar).Items()) {
        if (item->TypeId() != TypeCode::SystemTextItem) continue;
        auto* const text = static_cast<SystemTextItem*>(item);
        if (std::max<int>(item->Position(), 0) == position && SaysTempo(text->GetTextStyle()))
            texts.push_back(text);
    }
    return texts;
}

SystemTextItem* SpeedKeeper::FindText(int bar, int position, const String& words) const {
    for (SystemTextItem* const text : FindTexts(bar, position))
        if (GetWords(*text) == words) return text;
    return nullptr;
}

// In crotchets a minute. A metronome mark counts more than the word beside it.
std::optional<float> SpeedKeeper::FindTempo(int bar, int position) const {
    std::optional<float> marked;
    std::optional<float> named;
    bool isRelative = false;
    // Among several texts at one place the last absolute mark wins, and likewise the last text
    // with a tempo word.
    for (const SystemTextItem* const text : FindTexts(bar, position)) {
        const String words = GetWords(*text);
        if (KeepsSpeed(words)) continue;
        bool hasName = false; // "Allegro grazioso": the first word tells it
        for (const auto& [word, start] : words_.FindMatches(words)) {
            if (word->category == Category::Tempo && !hasName) {
                named = word->crotchetsPerMinute;
                hasName = true;
            }
            if (word->category != Category::Metronome || start < 0) continue;
            // The number is looked for right behind the keyword, and counted in its beat length.
            const auto mark =
                ReadMetronomeMark(words, start + word->GetText().Length(), word->beatLength);
            if (mark && !mark->isRelative) marked = mark->tempo;
            isRelative |= mark && mark->isRelative;
        }
    }
    // A relative mark without an absolute one gives no tempo at all, even beside "Allegro": the
    // word's own number doesn't count then.
    return marked || isRelative ? marked : named;
}

bool SpeedKeeper::SaysFirstTempo(int bar, int position) const {
    return std::ranges::any_of(FindTexts(bar, position), [&](const SystemTextItem* text) {
        return std::ranges::any_of(words_.FindMatches(GetWords(*text)), [](const auto& match) {
            return match.word->category == Category::TempoChange &&
                   match.word->tempoChange == MusicKeyword::kBackToFirstMark;
        });
    });
}

// The bar "behind" isn't looked at any more, so an empty range has no tempo.
bool SpeedKeeper::HasTempoIn(int first, int behind) const {
    for (int bar = first; bar < behind; ++bar)
        for (const int position : FindPlaces(bar))
            if (FindTempo(bar, position)) return true;
    return false;
}

// "q = 60" says the same in half of the note values as "e = 60".
void SpeedKeeper::ScaleNotes(SystemTextItem& text) const {
    // Neighbours in this row differ by a factor of two, so halving is one step to the left and
    // doubling one to the right: "q" at index 3 becomes "e" at 2 or "h" at 4.
    const String notes(u"yxeqhw"); // from a demisemiquaver to a semibreve
    StyledStringTokenizer tokens(text.GetStyledString().GetText());
    String scaled;
    bool isMusic = false;
    for (TextCode code = tokens.Next(); code != TextCode::End; code = tokens.Next()) {
        if (code == TextCode::Font) isMusic = IsMusicFont(tokens.GetValue());
        // The same letters in a text font are plain words. In a music font the first letter of a
        // piece of text is looked up, and the rest of it is kept as it is.
        const int note =
            code == TextCode::Text && isMusic ? notes.FindFirst(tokens.GetValue().At(0)) : -1;
        const int other = note + (areHalved_ ? -1 : 1);
        if (note < 0)
            scaled += tokens.GetSource();
        else if (other < 0 || other >= notes.Length())
            return;
        else
            scaled += String(notes.At(other)) + tokens.GetSource().Mid(1);
    }
    text.GetStyledString().SetTextUndoable(scaled, text.GetBar()->Context(edit_));
}

// "Allegro" stays as it is, and playback doesn't know every note that a mark can name.
void SpeedKeeper::ScaleTempo(int bar, int position) {
    constexpr float sameTempo = 0.01F;
    // Read before the marks change, as the new tempo is worked out from it. "q = 60" in halved
    // bars becomes "e = 60", which is 30 crotchets, just what 60 / 2 asks for. An "Allegro" of 120
    // still says 120 where 60 is needed, and gets "~q = 60" beside it.
    const std::optional<float> before = FindTempo(bar, position);
    for (SystemTextItem* const text : FindTexts(bar, position)) {
        // An old hidden mark goes instead of being scaled: its number is in "before", and a new
        // mark is written below if one is still needed.
        if (IsHiddenMark(GetWords(*text)))
            GetBar(bar).RemoveItem(*text, edit_);
        else
            ScaleNotes(*text);
    }
    // Relative marks and texts without a tempo get their new notes, but there is no number that a
    // hidden mark could give.
    if (!before) return;
    const float tempo = areHalved_ ? *before / 2 : *before * 2;
    // Compared with a small tolerance, so that rounding doesn't bring a hidden mark where the
    // visible one is right.
    const std::optional<float> after = FindTempo(bar, position);
    if (!after || std::abs(*after - tempo) > sameTempo)
        AddHidden(bar, position, kHiddenMark + String::FromReal(tempo, kTempoDecimals, true));
}

// From here on. Where the opposite change was, there is none any more.
void SpeedKeeper::ChangeSpeed(int bar, int position, bool areHalved) {
    // Bars that were doubled and are now halved are back at their first speed. The old words are
    // taken away there, as a second change beside them would say the same in a longer way.
    const WChar* const opposite = areHalved ? kNoteValuesDoubled : kNoteValuesHalved;
    if (SystemTextItem* const text = FindText(bar, position, opposite))
        GetBar(bar).RemoveItem(*text, edit_);
    else
        AddHidden(bar, position, areHalved ? kNoteValuesHalved : kNoteValuesDoubled);
}

void SpeedKeeper::AddHidden(int bar, int position, const String& words) {
    TextStyle* const style =
        music_.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemMetronome);
    GetBar(bar).AddItemUndoable(
        std::make_shared<SystemTextItem>(static_cast<int16_t>(position),
                                         StyledString(words, style, &music_.GetTextSource())),
        edit_);
}

void SpeedKeeper::Keep() {
    // Back to the bar where this song's tempo begins, or to bar 1. A tempo between there and the
    // range is one that "Tempo I" can go back to, and it still counts in the old note values.
    int song = first_;
    while (song > 1 && !BeginsWithOwnTempo(music_, song))
        --song;
    // "Tempo I" goes back to a mark that can stand in other note values.
    bool isFirstTempoBefore = HasTempoIn(song, first_);
    // Behind the range the loop goes on as far as the next song with its own tempo, because a
    // later "Tempo I" can go back to a mark inside the range.
    for (int bar = first_; bar <= music_.GetNumBars(); ++bar) {
        const bool isInside = bar <= last_;
        const bool isNewSong = BeginsWithOwnTempo(music_, bar);
        if (isNewSong && !isInside) return;
        // The first tempo of a song that begins inside the range is itself written in the new note
        // values.
        if (isNewSong) isFirstTempoBefore = false;
        const bool isEdge = isNewSong || bar == first_ || bar == last_ + 1;
        std::set<int> places = FindPlaces(bar);
        // The start of the bar is looked at even without a text, since a change of speed may have
        // to be put there.
        places.insert(0);
        for (const int position : places) {
            // This comes before the tempo is asked for below: a hidden mark that it adds makes a
            // change of speed needless.
            if (isInside) ScaleTempo(bar, position);
            // "Tempo I" needs a change when it and its first tempo lie on different sides: inside
            // the range with the tempo before it, or behind the range with the tempo inside. On
            // the same side both count alike.
            const bool changes = SaysFirstTempo(bar, position) ? isFirstTempoBefore == isInside
                                                               : isEdge && position == 0;
            // Inside the range the change is the one that was made, behind it the opposite. With
            // bars 5 to 8 halved and no tempo written, bar 5 gets the words for halved values and
            // bar 9 those for doubled ones.
            if (changes && !FindTempo(bar, position))
                ChangeSpeed(bar, position, isInside == areHalved_);
        }
    }
}

} // namespace

void KeepSpeed(Music& music, int firstBar, int lastBar, bool areHalved, const EditContext& edit) {
    SpeedKeeper(music, firstBar, lastBar, areHalved, edit).Keep();
}
