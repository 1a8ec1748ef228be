/*
 * Creates, reorders, removes, saves and loads instruments together with their staves, brackets and
 * joined barlines. A new stave is built apart with its bars, rests and opening signs, and only
 * then goes into the music, its instrument and the groups of its neighbours. Instruments have to
 * stand in the order of their first staves, because their places are found by binary search.
 * Family changes go through every list of groups, while joining barlines or placing a bracket
 * changes only the list that the edit picks. A stave that is removed leaves its groups first, then
 * its instrument, then the music.
 */
#include "score/instruments/instrument_list.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/respaced_bars.h"
#include "score/bars/title_page_bar.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/stave_type_provider.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/kept_groups.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace {

// What all staves begin with. The system stave has no such key after the piece was transposed.
const KeySignature* FindFirstKey(const Music& music) {
    // Null has two meanings here: no stave has a key for all, or two staves disagree. CopyKeys
    // treats both alike and falls back to a default key.
    const KeySignature* first = nullptr;
    for (const auto& stave : music.Staves()) {
        const auto* const key = static_cast<const KeySignature*>(
            stave->GetBarAt(0)->FindItem(TypeCode::KeySignature, kBarStart, kBarEnd));
        if (!key || key->IsOneStaffOnly()) continue;
        if (first && !first->SameKey(*key)) return nullptr;
        first = key;
    }
    return first;
}

// The keys that the system stave holds stand on every stave.
void CopyKeys(const Music& music, Stave& stave) {
    // Bars are matched by index, so the stave must have all its bars before this is called.
    const SystemStave& systemStave = music.GetSystemStave();
    for (int i = 0; i < systemStave.GetNumBarEntries(); ++i) {
        for (const Item* item : systemStave.GetBarAt(i)->Items())
            if (item->TypeId() == TypeCode::KeySignature) stave.GetBarAt(i)->AddItem(item->Clone());
    }
    // The system stave has given bar 0 its key already; a second one must not be added.
    if (stave.GetBarAt(0)->FindItem(TypeCode::KeySignature, kBarStart, kBarEnd)) return;
    const KeySignature* const first = FindFirstKey(music);
    stave.GetBarAt(0)->AddItem(first ? first->Clone() : std::make_shared<KeySignature>());
}

// On the same channel, so that a pedal holds the notes of both.
void PlayLike(const StaveChannel& other, StaveChannel& channel) {
    // A context of its own instead of the caller's edit: the channel belongs to a stave that is
    // not in the music yet.
    const EditContext building;
    channel.SetConnection(other.GetConnection(), building);
    channel.SetChannelNumber(other.GetChannelNumber(), building);
    channel.SetMIDIPatch(other.GetMIDIPatch(), building);
}

// The result belongs to no instrument and is not in the music; the caller inserts it. The index is
// the place within the instrument, not in the score: it chooses between the first clef and the
// other one, and between the two stave types. The caller's edit serves only for the stave type,
// which is provided by the house style of the score.
std::shared_ptr<Stave> MakeStave(Music& music, const DefaultInstrument& entry, int index,
                                 const EditContext& edit) {
    auto stave = std::make_shared<Stave>(music);
    HouseStyle& house = music.GetHouseStyle();
    const bool repeatsNotes = entry.RepeatsNotesOn(index);
    const String& typeName = repeatsNotes ? entry.otherStaveType : entry.staveType;
    stave->SetInitialStaveType(ProvideStaveType(house, typeName, edit));
    if (entry.smallStaves) stave->SetSmall(true, EditContext());
    // Otherwise the same notes would be heard twice.
    if (repeatsNotes) stave->GetChannel().SetMuteMode(MuteMode::Muted, EditContext());

    // One bar for each bar of the score, so that the indexes agree with those of the other staves.
    // Only bars with a number above 0 get a rest; bar 0 holds the opening signs.
    for (const auto& spacing : music.ScoreBars()) {
        const auto bar = std::make_shared<Bar>(*stave, *spacing);
        stave->AppendBar(bar);
        if (spacing->BarNum() > 0) bar->AddItem(std::make_shared<BarRest>(spacing->GetBarLength()));
    }

    // This works only after the loop has made bar 0.
    Bar& initial = *stave->GetBarAt(0);
    const String& clef = index == 0 ? entry.clef : entry.otherClef;
    initial.AddItem(std::make_shared<Clef>(house.ClefStyles().Find(StyleId(clef))));
    CopyKeys(music, *stave);
    const bool isTransposing = !repeatsNotes; // frets are as they sound
    // Both intervals stay empty for a stave that repeats notes; others get the interval of the
    // score and the one from the entry's score fields.
    initial.AddItem(std::make_shared<Transposition>(
        isTransposing ? entry.GetIntervalInScore() : TransposingInterval(),
        isTransposing ? TransposingInterval{entry.scoreDiat, entry.scoreChrom2}
                      : TransposingInterval()));
    return stave;
}

// The upbeat is filled after the insertion, with the caller's edit. The loop begins at 1 because
// bar 0 has no rests to fill.
void InsertStave(Music& music, const std::shared_ptr<Stave>& stave, int index,
                 const EditContext& edit) {
    LeaveTitlePages(music, *stave);
    music.InsertStave(stave, index, edit);
    for (int bar = 1; bar <= music.GetNumBars(); ++bar)
        BarEditor(*stave->GetBarAt(bar), music.GetMeter(bar), edit).FillSilentUpbeat();
}

} // namespace

InstrumentList::InstrumentList(Music& music) : music_(music) {}

InstrumentList::~InstrumentList() = default;

// Gives the first place whose instrument does not begin above the stave. With instruments that
// begin at staves 0, 2 and 3, stave 2 gives place 1, in front of the one that begins there. The
// search halves the range, so it is right only while the list is in the order of the staves;
// Arrange restores that order after a move.
int InstrumentList::PlaceOfStave(int staveIndex) const {
    const auto isBefore = [&](int place) {
        const Instrument& instrument = instruments_[place];
        return instrument.GetStaveCount() > 0 &&
               music_.GetStaveNumber(*instrument.GetStaves().front()) < staveIndex;
    };
    const auto places = std::views::iota(0, instruments_.Count());
    return static_cast<int>(std::ranges::partition_point(places, isBefore) - places.begin());
}

Instrument& InstrumentList::Create(const DefaultInstrument& entry, int staveIndex,
                                   const EditContext& edit) {
    // Too large an index appends at the bottom, a negative one inserts at the top.
    staveIndex = std::clamp(staveIndex, 0, music_.GetNumStaves());
    // The place is looked up while the staves still have their old numbers; the instrument enters
    // the list empty and gets its staves in the loop.
    Instrument& instrument = instruments_.Insert(std::make_shared<Instrument>(music_, entry),
                                                 PlaceOfStave(staveIndex), edit);
    // Stave i lands at staveIndex + i, which keeps them together and in order. Respacing is
    // skipped for whole octaves, whose remainder is 0, since these leave the key signs alone; a
    // downward interval has a negative remainder and still counts.
    for (int i = 0; i < entry.numStaves; ++i) {
        const std::shared_ptr<Stave> stave = MakeStave(music_, entry, i, edit);
        InsertStave(music_, stave, staveIndex + i, edit);
        // Its keys have other signs than those that the bars have room for.
        if (entry.partDiat % kStepsInOctave != 0)
            RespaceAfterSign(*stave->GetBarAt(0), TypeCode::Transposition, edit.Changes());
        instrument.AppendStave(*stave, edit);
    }
    // Only now are all staves in the music, so that the neighbour below is found at staveIndex
    // plus their number.
    JoinFamily(instrument, staveIndex, edit);
    return instrument;
}

// There must be at least one stave: the first one founds the bracket, the others follow in the
// given order.
static Bracket& AddBracket(SharedList<Bracket>& brackets, BracketType type,
                           const std::vector<Stave*>& staves, const EditContext& edit) {
    const auto bracket = std::make_shared<Bracket>(type, *staves.front());
    brackets.Append(bracket, edit);
    for (size_t i = 1; i < staves.size(); ++i)
        bracket->InsertStaveAtIndex(*staves[i], static_cast<int>(i), edit);
    return *bracket;
}

// A bracket round one stave may count as the waiting one of its family and so stay invisible. Then
// another is put in front of it to take that role, and the placed one becomes the second, which is
// seen.
void InstrumentList::PlaceBracket(BracketType type, const std::vector<Stave*>& staves,
                                  const EditContext& edit) {
    SharedList<Bracket>& brackets = brackets_.Edit(edit);
    const Bracket& placed = AddBracket(brackets, type, staves, edit);
    if (!IsSeen(placed, edit.part))
        brackets.Insert(std::make_shared<Bracket>(BracketType::Bracket, *staves.front()),
                        brackets.IndexOf(placed), edit);
}

// Empty brackets are not seen, those of two or more staves are. For a single stave it matters
// whether FindContaining gives this bracket, which is then the waiting one, or another.
bool InstrumentList::IsSeen(const Bracket& bracket, int32_t part) const {
    if (bracket.GetNumStaves() != 1) return !bracket.IsEmpty();
    const Stave& stave = *bracket.GetStaves().front();
    const bool isPlaced = FindContaining(GetBrackets(part), stave) != &bracket;
    if (part == kFullScore) return isPlaced || !bracket.IsRedundant();
    return isPlaced && brackets_.GetLists().HasOverride(part); // those of the score are not for it
}

// Singers and others that stand alone keep their own barlines: words need the room between staves.
// Tablature shares those of the notes above it.
void InstrumentList::JoinFamily(const Instrument& instrument, int staveIndex,
                                const EditContext& edit) {
    const std::vector<Stave*>& staves = instrument.GetStaves();
    const BracketKind* const family = instrument.GetBracketGroup();
    const auto kind = family ? family->kind : BracketKind::None;
    const bool areVoices = kind == BracketKind::Voices;
    // The feet of an organist read a stave beside the brace, with barlines of its own.
    constexpr size_t hands = 2;
    // Three staves with a brace give 2: the brace takes the upper two, and the third begins a
    // barline group of its own.
    const size_t held = kind == BracketKind::Brace ? std::min(staves.size(), hands) : staves.size();

    // Only the kind Bracket has relatives. For the others this gives null, so they begin groups of
    // their own even beside an instrument of the same family. Staves may have no instrument, hence
    // the test.
    const auto relativeAt = [&](int index) -> Stave* {
        if (kind != BracketKind::Bracket || index < 0 || index >= music_.GetNumStaves())
            return nullptr;
        Stave& stave = music_.GetStaveAt(index);
        const bool isRelative =
            stave.GetInstrument() && stave.GetInstrument()->GetBracketGroup() == family;
        return isRelative ? &stave : nullptr;
    };
    // The staves must stand together from staveIndex on: two staves at 4 have the neighbours 3 and
    // 6.
    Stave* const above = relativeAt(staveIndex - 1);
    Stave* const below = relativeAt(staveIndex + static_cast<int>(staves.size()));

    // The neighbour above goes first; if it is a relative but has no group in this list, the one
    // below is not asked and a new group begins. Without a relative above, the first stave goes
    // before the one below and the rest follow it, so the order from the top is kept.
    const auto joinOrBegin = [&](auto& groups, auto begin) {
        auto* const group = above   ? FindContaining(groups, *above)
                            : below ? FindContaining(groups, *below)
                                    : nullptr;
        if (!group) return begin();
        Stave* previous = above;
        for (Stave* stave : staves) {
            if (previous)
                group->InsertAfter(*stave, *previous, edit);
            else
                group->InsertBefore(*stave, *below, edit);
            previous = stave;
        }
    };
    // Each list is handled by itself, as a neighbour can have a group in one and none in another.
    // A lone instrument of the kind Bracket still gets a bracket here, the one that waits for
    // relatives; braces and the brackets of voices need two staves.
    brackets_.ForEachList([&](SharedList<Bracket>& brackets) {
        if (kind == BracketKind::Bracket || kind == BracketKind::OwnBracket)
            joinOrBegin(brackets,
                        [&] { AddBracket(brackets, BracketType::Bracket, staves, edit); });
        else if (held > 1)
            AddBracket(brackets, areVoices ? BracketType::Bracket : BracketType::Brace,
                       {staves.begin(), staves.begin() + static_cast<ptrdiff_t>(held)}, edit);
    });
    barlines_.ForEachList([&](SharedList<Barline>& barlines) {
        // The first stave always founds a group. A later one joins it if it is among those held
        // and is no voice, or is tablature; otherwise it founds the next. Three staves with a
        // brace end as a group of two and a group of one.
        joinOrBegin(barlines, [&] {
            std::shared_ptr<Barline> group;
            for (size_t i = 0; i < staves.size(); ++i) {
                if (group && i < held && (!areVoices || staves[i]->IsTablature())) {
                    group->InsertStaveAtIndex(*staves[i], static_cast<int>(i), edit);
                    continue;
                }
                group = std::make_shared<Barline>(*staves[i]);
                barlines.Append(group, edit);
            }
        });
    });
}

void InstrumentList::Remove(Instrument& instrument, const EditContext& edit) {
    // A copy, because RemoveStave shortens the instrument's own list during the loop.
    const std::vector<Stave*> staves = instrument.GetStaves();
    for (Stave* stave : staves)
        RemoveStave(*stave, edit);
    const int index = instruments_.IndexOf(instrument);
    if (index >= 0) instruments_.RemoveAt(index, edit); // it had no staves
}

void InstrumentList::LeaveGroups(Stave& stave, const EditContext& edit) {
    const auto removeFrom = [&](auto& groups) {
        // Backwards, so that removing an entry does not shift those still to be visited.
        for (int i = groups.Count() - 1; i >= 0; --i) {
            if (!groups[i].Contains(stave)) continue;
            groups[i].RemoveStave(stave, edit);
            // One that held two staves together would go on round the other.
            const bool isLeftOver =
                groups[i].IsRedundant() &&
                (groups[i].IsEmpty() ||
                 FindContaining(groups, *groups[i].GetStaves().front()) != &groups[i]);
            // A redundant group stays if it is the one that FindContaining gives for its remaining
            // stave: that is its family's waiting bracket, or its only barlines.
            if (isLeftOver) groups.RemoveAt(i, edit);
        }
    };
    brackets_.ForEachList(removeFrom);
    barlines_.ForEachList(removeFrom);
}

void InstrumentList::Arrange(const StaveGroup::Staves& order, const EditContext& edit) {
    // A stave is in place when its number equals its position in the order. For the order B, A
    // with A at 0 and B at 1, neither is, and the work goes on.
    const auto isInPlace = [&](Stave* stave) {
        return music_.GetStaveNumber(*stave) == std::ranges::find(order, stave) - order.begin();
    };
    if (std::ranges::all_of(order, isInPlace)) return;
    std::set<Instrument*> loose;
    // This has to happen before any stave moves, while the groups still fit the old order. `loose`
    // is collected on the way: the instruments that have to find new groups.
    std::vector<KeptGroups<Bracket>> brackets;
    std::vector<KeptGroups<Barline>> barlines;
    brackets_.ForEachList([&](auto& groups) { brackets.emplace_back(groups, order, loose); });
    barlines_.ForEachList([&](auto& groups) { barlines.emplace_back(groups, order, loose); });

    // From the top down, so that positions below i are final and later moves do not disturb them.
    // Staves that are not in the order are pushed behind.
    for (size_t i = 0; i < order.size(); ++i)
        music_.MoveStave(*order[i], static_cast<int>(i), edit);
    // All of them leave before one joins again; otherwise one could join a group that its
    // neighbour is about to leave.
    for (Instrument* const instrument : loose)
        for (Stave* const stave : instrument->GetStaves())
            LeaveGroups(*stave, edit);
    // Each instrument goes to the end when its first stave comes by, which sorts the list. If the
    // staves now run C, A, B, the list A, B, C becomes A, B, C, then B, C, A, then C, A, B.
    for (const auto& stave : music_.Staves())
        if (const Instrument* const instrument = stave->GetInstrument();
            instrument && instrument->GetStaves().front() == stave.get())
            MoveToEnd(*instrument, edit);
    // Taking it out of the set makes each instrument join once, at its topmost stave in the order.
    // As this runs from the top, a loose relative above has its group already when the next one
    // looks for it.
    for (const Stave* const stave : order)
        if (const auto found = loose.find(stave->GetInstrument()); found != loose.end())
            JoinFamily(*loose.extract(found).value(), music_.GetStaveNumber(*stave), edit);
    for (const KeptGroups<Bracket>& each : brackets)
        each.Restore(edit);
    for (const KeptGroups<Barline>& each : barlines)
        each.Restore(edit);
}

// Those that come one after the other stand in the order of their staves.
void InstrumentList::MoveToEnd(const Instrument& instrument, const EditContext& edit) {
    const int place = instruments_.IndexOf(instrument);
    // This pointer keeps the instrument alive between the removal and the append.
    const std::shared_ptr<Instrument> kept = *(instruments_.begin() + place);
    instruments_.RemoveAt(place, edit);
    instruments_.Append(kept, edit);
}

// Its player reads both in one key, and changes instrument on both at once.
static void TakeKeysAndTranspositions(const Stave& stave, const Stave& beside) {
    const auto isTaken = [](const Item& item) {
        return item.TypeId() == TypeCode::KeySignature || item.TypeId() == TypeCode::Transposition;
    };
    // Bars are paired by index, so the stave needs at least as many as the other. What MakeStave
    // put there goes first, or bars would hold two keys or transpositions.
    for (const auto& from : beside.Bars()) {
        Bar& bar = *stave.GetBarAt(from->GetIndex());
        // Over a copy, since the loop removes from the bar's own items.
        for (const std::shared_ptr<Item>& item : bar.Items().Copy())
            if (isTaken(*item)) bar.RemoveItem(*item, EditContext());
        for (const Item* const item : from->Items())
            if (isTaken(*item)) bar.AddItem(item->Clone());
    }
}

// The stave beside must belong to an instrument. The new one is finished apart, then goes into the
// music, the instrument, the groups and the parts.
Stave& InstrumentList::AddStaveBeside(Stave& beside, bool isBelow, const EditContext& edit,
                                      StaveType* type) {
    Instrument& instrument = *beside.GetInstrument();
    const DefaultInstrument* const entry =
        GetDefaultInstruments().FindByName(instrument.GetDefaultInstrumentName());
    const int place = instrument.IndexOfStave(beside);
    // The place of the stave beside decides on clef and type, so beside the top stave the new one
    // gets the first clef even when it goes below. An instrument whose name is not in the
    // catalogue borrows the first entry.
    const std::shared_ptr<Stave> added =
        MakeStave(music_, entry ? *entry : GetDefaultInstruments().At(0), place, edit);
    TakeKeysAndTranspositions(*added, beside);
    if (type) added->SetInitialStaveType(type);
    PlayLike(beside.GetChannel(), added->GetChannel());
    // `isBelow` counts as 0 or 1: beside stave 3 the new one becomes 4 when below, and 3 when
    // above, which moves the old one to 4. The instrument is treated likewise with `place`, which
    // was read before.
    InsertStave(music_, added, music_.GetStaveNumber(beside) + isBelow, edit);
    instrument.InsertStave(*added, place + isBelow, edit);

    const auto joinGroup = [&](auto& groups) {
        auto* const group = FindContaining(groups, beside);
        if (!group) return;
        isBelow ? group->InsertAfter(*added, beside, edit)
                : group->InsertBefore(*added, beside, edit);
    };
    brackets_.ForEachList(joinGroup);
    barlines_.ForEachList(joinGroup);

    MusicParts& parts = music_.GetParts();
    // Only parts that show the stave beside get the new one, next to it in their own order. The
    // full score is passed over: the stave is in the music by now.
    for (const int32_t part : parts.GetPartsOfStave(beside)) {
        if (part == kFullScore) continue;
        MusicParts::StaveList staves = parts.GetPartStaves(part);
        staves.insert(std::ranges::find(staves, &beside) + isBelow, added.get());
        parts.SetStaves(part, std::move(staves), edit);
    }
    return *added;
}

// Not for the last stave: the next one is looked up as soon as this one has a group. A stave
// without a group counts as not joined.
bool InstrumentList::AreBarlinesJoined(int stave, int32_t part) const {
    const Barline* const group = FindContaining(GetBarlines(part), music_.GetStaveAt(stave));
    return group && group->Contains(music_.GetStaveAt(stave + 1));
}

bool InstrumentList::JoinBarlines(int stave, bool areJoined, const Barline& kept,
                                  const EditContext& edit) {
    // Tested before the list is opened for editing, so a call that changes nothing leaves the
    // groups untouched.
    if (areJoined == AreBarlinesJoined(stave, edit.part)) return false;
    SharedList<Barline>& barlines = barlines_.Edit(edit);
    // A stave without a group gets one here, so that both sides have something to join.
    const auto groupOf = [&](Stave& of) -> Barline& {
        if (Barline* const group = FindContaining(barlines, of)) return *group;
        return barlines.Append(std::make_shared<Barline>(of), edit);
    };
    Barline& upper = groupOf(music_.GetStaveAt(stave));
    if (areJoined) {
        Barline& lower = groupOf(music_.GetStaveAt(stave + 1));
        if (&lower != &kept) {
            upper.AppendAll(lower, edit);
            barlines.RemoveAt(barlines.IndexOf(lower), edit);
            return true;
        }
        // The lower group is the one to keep, so it takes in the upper one, from its bottom stave
        // up: {1, 2} before {3} gives {2, 3}, then {1, 2, 3}.
        const StaveGroup::Staves above = upper.GetStaves();
        for (auto each = above.rbegin(); each != above.rend(); ++each)
            lower.InsertFirst(**each, edit);
        barlines.RemoveAt(barlines.IndexOf(upper), edit);
        return true;
    }

    // Copied, because the loop removes staves from the group. Parting {1, 2, 3, 4} after stave 2
    // sets `cut` on 3: the old group keeps 1 and 2, the new one behind it gets 3 and 4. There is a
    // stave to cut at, since the test at the start found the next one in this group.
    const StaveGroup::Staves staves = upper.GetStaves();
    const auto cut = staves.begin() + upper.IndexOf(music_.GetStaveAt(stave)) + 1;
    const auto rest = std::make_shared<Barline>(**cut);
    barlines.Insert(rest, barlines.IndexOf(upper) + 1, edit);
    for (auto each = cut; each != staves.end(); ++each) {
        upper.RemoveStave(**each, edit);
        // The stave at `cut` founded the new group and must not go in twice.
        if (each != cut) rest->InsertStaveAtIndex(**each, rest->GetNumStaves(), edit);
    }
    return true;
}

void InstrumentList::RemoveStave(Stave& stave, const EditContext& edit) {
    LeaveGroups(stave, edit);
    // Fetched before the stave leaves, as it is needed afterwards to see whether the instrument is
    // empty. Its last stave takes it out of the list.
    Instrument* const instrument = stave.GetInstrument();
    if (instrument) instrument->RemoveStave(stave, edit);
    music_.RemoveStave(stave, edit);
    if (instrument && instrument->GetStaves().empty())
        instruments_.RemoveAt(instruments_.IndexOf(*instrument), edit);
}

// --- In files ---

template <typename Group>
using GroupList = std::vector<std::shared_ptr<Group>>;

// Found by part_map_stream.h.
template <typename Group>
static void WriteValue(ScoreOutStream& stream, const std::shared_ptr<Group>& group) {
    stream.WriteRecord(*group);
}
template <typename Group>
static void ReadValue(ScoreInStream& stream, std::shared_ptr<Group>& group) {
    group = std::make_shared<Group>();
    stream.BeginObject(group->TypeId());
    group->Read(stream);
    stream.EndObject();
}

namespace {

// Those with staves among the written ones: a part that is saved as a score of its own has no
// others.
template <typename T>
GroupList<T> GetWritten(const ScoreOutStream& stream, const SharedList<T>& entries,
                        int fewestStaves = 1) {
    // The full score writes every entry, even one without staves. For a part only staves that are
    // in the file count: with a minimum of 2, a bracket round staves 3 and 4 is left out when the
    // part has only stave 4.
    GroupList<T> written;
    for (const auto& entry : entries) {
        const auto count = std::ranges::count_if(entry->GetStaves(), [&](const Stave* stave) {
            return stream.FindPosition(ScoreList::Staves, stave) >= 0;
        });
        if (count >= fewestStaves || stream.GetCurrentPartId() == kFullScore)
            written.push_back(entry);
    }
    return written;
}

template <typename Group>
void WriteGroups(ScoreOutStream& stream, const WChar* key, const PartGroups<Group>& groups,
                 int fewestStaves = 1) {
    // The groups of the saved part become the default of the file; the full score adds those of
    // each part that has its own.
    PartMap written(GetWritten(stream, groups.Get(stream.GetCurrentPartId()), fewestStaves));
    if (stream.GetCurrentPartId() == kFullScore)
        for (const auto& own : groups.GetLists().Overrides())
            written.Set(PartSelection(own.part), GetWritten(stream, *own.value));
    // Formats before 13.0 hold a single list, so the parts' own groups are not written there.
    if (!stream.IsFrom(13, 0)) return stream.Value(key, written.Default());
    stream.PerPart(key, written);
}

template <typename Group>
void ReadGroups(ScoreInStream& stream, const WChar* key, PartGroups<Group>& groups) {
    // Both formats end up in the same map; the older one just has no entries for parts.
    PartMap<GroupList<Group>> stored;
    if (stream.IsFrom(13, 0)) {
        stream.PerPart(key, stored);
    } else {
        GroupList<Group> ofScore;
        stream.Value(key, ofScore);
        stored = PartMap(std::move(ofScore));
    }
    const auto append = [](SharedList<Group>& list, const GroupList<Group>& entries) {
        for (const auto& entry : entries)
            list.Append(entry, EditContext());
    };
    append(groups.Get(kFullScore), stored.Default());
    for (const auto& own : stored.Overrides()) {
        // The part gets an empty list of its own first, so that the append does not depend on the
        // score's groups.
        groups.SetOwn(own.part, std::make_shared<SharedList<Group>>(), EditContext());
        append(groups.Get(own.part), own.value);
    }
}

} // namespace

void InstrumentList::Write(ScoreOutStream& stream) const {
    stream.Records(u"Instruments", GetWritten(stream, instruments_));
    WriteGroups(stream, u"Barlines", barlines_);
    // Parts don't show brackets of single staves.
    WriteGroups(stream, u"Brackets", brackets_, 2);
}

void InstrumentList::Read(ScoreInStream& stream) {
    // Entries are appended without clearing the lists, so whatever they held would stay in front.
    stream.List(u"Instruments", [&](int32_t) {
        const auto instrument = std::make_shared<Instrument>(music_);
        stream.BeginObject(instrument->TypeId());
        instrument->Read(stream);
        stream.EndObject();
        instruments_.Append(instrument, EditContext());
    });
    ReadGroups(stream, u"Barlines", barlines_);
    ReadGroups(stream, u"Brackets", brackets_);
}
