/*
 * Splits copied music into lines of single notes in two passes. CountStreams finds how many lines
 * each voice of each stave needs and gives its slot a run of neighbouring places in streams_; Fill
 * then has Insert put every sign into the lines of its voices. The slots find their lines by
 * index, so whatever uses them must come before Run erases the lines without notes. Ties are
 * mended at the end, when each line is complete.
 */
#include "arranging/stream_splitter.h"

#include "score/clipboard/paste_selection.h"
#include "score/engraving/sign_kind.h"
#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/notes/note_rest.h"
#include "score/signatures/tuplet.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr int kVoices = 4;
constexpr int kManyBars = 12;
constexpr int kThinShare = 10; // voice 1 has as many times the notes

// The distance between the outer bars, not their number: loose entries in bars 3 to 15 give 12,
// which is not yet more than kManyBars. Without a passage there must be an entry; Run returns
// earlier if there are no streams.
int CountBars(const CopiedMusic& copied) {
    if (copied.isPassage) return copied.range.GetEndBar() - copied.range.GetStartBar();
    const auto [first, last] =
        std::ranges::minmax_element(copied.entries, {}, &PasteSelection::bar);
    return last->bar - first->bar;
}

bool IsDynamic(const Item& item) {
    if (const auto* const line = As<Line>(item)) return GetSignKind(*line) == SignKind::Dynamics;
    const auto* const text = As<Text>(item);
    const TextStyle* const style = text ? text->GetStyledString().GetTextStyle() : nullptr;
    return style && GetSignKind(*style) == SignKind::Dynamics;
}

// Tempos, and what else stands over the system as they do: "Swing", too. Not titles and other texts
// of the page.
bool StandsAsTempo(const Item& item) {
    if (const auto* const line = As<Line>(item)) return GetSignKind(*line) == SignKind::Tempo;
    const auto* const text = As<SystemTextItem>(item);
    const TextStyle* const style = text ? text->GetTextStyle() : nullptr;
    return style && !text->IsOnPage() && GetSignKind(*style) == SignKind::Tempo;
}

// Verses have their own voices only for playback: whoever sings the stave has all its words, but
// for those above it, which are the upper voice's, and those that were given a voice.
bool IsForVoice(const Item& item, int voice) {
    const auto* const words = As<LyricItem>(item);
    if (!words || HasOwnVoices(*words)) return item.SharesVoice(static_cast<uint8_t>(1 << voice));
    return voice == 0 || item.GetDy({}) <= 0;
}

int32_t GetPosition(const PasteSelection& entry) {
    // A sign placed before or after its bar is pulled to the bar's edge, so that it does not land
    // among the notes of a neighbouring bar.
    return entry.barStart + std::clamp<int>(entry.item->Position(), 0, entry.barLength);
}

// Notes in tuplets are written longer than they last.
class CopiedTuplets {
public:
    // Sorted by stave and bar, so that a chord is compared only with the tuplets of its own bar.
    // The pointers lead into the copied music, which must outlive this object.
    explicit CopiedTuplets(const CopiedMusic& copied) {
        for (const PasteSelection& entry : copied.entries)
            if (const auto* const tuplet = As<Tuplet>(entry.item))
                bars_[{entry.stave, entry.bar}].push_back(tuplet);
    }

    // Nothing outside of tuplets.
    std::optional<int32_t> GetLength(const PasteSelection& entry) const {
        const auto* const chord = As<NoteRest>(entry.item);
        const auto bar = bars_.find({entry.stave, entry.bar});
        if (!chord || bar == bars_.end()) return std::nullopt;
        const int16_t position = chord->Position();
        TupletList around;
        // Tuplets may be nested, so all that surround the chord are gathered. The end is
        // exclusive: a chord that starts where a tuplet ends is outside it.
        for (const Tuplet* const tuplet : bar->second)
            if (tuplet->SharesVoice(chord->Voices()) && tuplet->Position() <= position &&
                tuplet->GetEndPosition() > position)
                around.Add(tuplet->GetSpan());
        if (around.IsEmpty()) return std::nullopt;
        // The tuplets tell where the written duration really ends; the distance to there is the
        // length.
        return around.PositionPlusDuration(position, chord->GetDuration()) - position;
    }

private:
    std::map<std::pair<int, int>, std::vector<const Tuplet*>> bars_; // by stave and bar
};

// A tie into a chord whose other notes went to other lines holds on to nothing.
void RemoveLooseTies(PendingItemList& stream) {
    // The last tied note, still waiting for its continuation. A rest or another pitch cuts its
    // tie, and so does the end of the line. Grace notes are passed over, so a tie may reach across
    // them. Looking at the first note is enough, since Insert puts no more than one into each
    // chord.
    Note* open = nullptr;
    for (PendingItem& item : stream.Items()) {
        auto* chord = As<NoteRest>(item.GetItem());
        if (!chord || chord->IsGraceNote()) continue;
        NoteList& notes = chord->BuildNotes();
        if (open && (notes.IsEmpty() || notes[0].Chrom2() != open->Chrom2())) open->SetTied(false);
        open = !notes.IsEmpty() && notes[0].IsTied() ? &notes[0] : nullptr;
    }
    if (open) open->SetTied(false);
}

} // namespace

void StreamSplitter::CountStreams(const CopiedMusic& copied) {
    int staves = 0;
    for (const PasteSelection& entry : copied.entries)
        staves = std::max(staves, entry.stave + 1);
    slots_.assign(static_cast<size_t>(staves) * kVoices, {});
    for (const PasteSelection& entry : copied.entries) {
        const auto* rhythm = As<RhythmItem>(entry.item);
        if (entry.IsOfSystem() || !rhythm) continue;
        const int notes = rhythm->NoteCount();
        for (int voice = 0; voice < kVoices; ++voice) {
            Slot& slot = slots_[entry.stave * kVoices + voice];
            // The largest chord decides. At least 1, so that a voice with nothing but rests has a
            // line too; Run drops it later. An item that several voices share counts in each of
            // them.
            if (entry.item->SharesVoice(static_cast<uint8_t>(1 << voice)))
                slot.count = std::max({slot.count, notes, 1});
        }
    }
    int total = 0;
    // Counts of 3, 0 and 1 start at 0, 3 and 3, with four streams in all.
    for (Slot& slot : slots_) {
        slot.first = total;
        total += slot.count;
    }
    streams_.assign(total, PendingItemList(copied.range));
}

// The stave may be one below the entry's own, when Fill hands dynamics down. The item then goes to
// the lines of the same voices there.
void StreamSplitter::Insert(const PasteSelection& entry, int stave, std::optional<int32_t> length) {
    const int32_t position = GetPosition(entry);
    const auto insert = [&](PendingItemList& stream, const Item& item) {
        PendingItem inserted(item, position, stave, entry.bar);
        inserted.workingLength = length;
        stream.InsertSorted(std::move(inserted));
    };
    const NoteRest* const chord = As<NoteRest>(entry.item);
    for (int voice = 0; voice < kVoices; ++voice) {
        if (!IsForVoice(*entry.item, voice)) continue;
        const Slot& slot = slots_[stave * kVoices + voice];
        for (int i = 0; i < slot.count; ++i) {
            PendingItemList& stream = streams_[slot.first + i];
            // Rests and signs that are no chords go to every line of the voice.
            if (!chord || chord->IsRest()) {
                insert(stream, *entry.item);
                continue;
            }
            const int count = chord->Notes().Count();
            // Spreads a small chord over all lines, from the top down. Two notes for three lines
            // give the indexes 1, 1 and 0: the upper note is doubled. As i stays below slot.count,
            // the index never drops below 0.
            const Note& note = chord->Notes()[count - 1 - i * count / slot.count];
            insert(stream, NoteRest(*chord, note, chord->Position()));
        }
    }
}

// What stands between the staves of a piano is for both hands: a stave without dynamics takes those
// of the one above it.
void StreamSplitter::Fill(const CopiedMusic& copied) {
    const int staves = static_cast<int>(slots_.size()) / kVoices;
    std::vector<bool> hasDynamics(staves);
    const CopiedTuplets tuplets(copied);
    // Needs a pass of its own: whether a stave below has dynamics must be known before the first
    // one is handed down.
    for (const PasteSelection& entry : copied.entries)
        if (!entry.IsOfSystem() && IsDynamic(*entry.item)) hasDynamics[entry.stave] = true;
    for (const PasteSelection& entry : copied.entries) {
        if (entry.IsOfSystem() && StandsAsTempo(*entry.item))
            tempo_.InsertSorted(
                PendingItem(*entry.item, GetPosition(entry), entry.stave, entry.bar));
        // Key signatures go into no stream, nor do signs of the system; of those only what stands
        // as a tempo is kept, in tempo_.
        if (entry.IsOfSystem() || entry.item->TypeId() == TypeCode::KeySignature) continue;
        Insert(entry, entry.stave, tuplets.GetLength(entry));
        if (!IsDynamic(*entry.item)) continue;
        // Stops at the first stave with dynamics of its own. If only staves 0 and 3 have some,
        // those of stave 0 also go to 1 and 2, and those of 3 to the staves after it.
        for (int below = entry.stave + 1; below < staves && !hasDynamics[below]; ++below)
            Insert(entry, below);
    }
}

// Compares the first lines of voices 1 and 2 on each stave; one thin stave is enough. The division
// drops the remainder: 25 notes against 2 are thin (2 >= 2), 19 against 2 are not (1 >= 2). A
// second voice of rests alone does not count.
bool StreamSplitter::HasThinSecondVoice() const {
    for (size_t first = 0; first < slots_.size(); first += kVoices) {
        if (slots_[first].count == 0 || slots_[first + 1].count == 0) continue;
        const int upper = streams_[slots_[first].first].GetNoteCount();
        const int lower = streams_[slots_[first + 1].first].GetNoteCount();
        if (upper > 0 && lower > 0 && upper / kThinShare >= lower) return true;
    }
    return false;
}

ArrangeResult StreamSplitter::Run(const CopiedMusic& copied) {
    CountStreams(copied);
    Fill(copied);
    // Asked before the erasing below, which moves the streams away from the indexes in the slots.
    const bool isThin = HasThinSecondVoice();
    std::erase_if(streams_,
                  [](const PendingItemList& stream) { return stream.GetNoteCount() == 0; });
    if (streams_.empty()) return ArrangeResult::NothingToArrange;
    std::ranges::for_each(streams_, RemoveLooseTies);
    // A thin second voice is reported before many bars, so with both only the first is told. The
    // streams are finished in either case.
    if (isThin) return ArrangeResult::ThinSecondVoice;
    return CountBars(copied) > kManyBars ? ArrangeResult::ManyBars : ArrangeResult::Fine;
}
