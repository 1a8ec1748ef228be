/*
 * Keeps a plan of a score's staves that is edited as rows, and then carries it out. An entry is a
 * stave of the score or one still to be made, with the number of extra staves to add above and
 * below it. Neighbouring entries with the same group number are one instrument and move together.
 * Row numbers shift with the plan, so Find and RowOf translate between rows and places. The music
 * stays as it is until Apply deletes, arranges and creates, in that order; ApplyToScore first fits
 * the plan to another score and ends in Apply.
 */
#include "score/instruments/stave_organiser.h"

#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/signatures/clef.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "texts/dialogs.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace {

constexpr int kFirstBars = 5; // of a score that had none

// An instrument with several staves gets a letter for each: index 1 gives (b).
String NameOf(const DefaultInstrument& instrument, int index) {
    const String name = CleanInstrumentName(instrument.GetDialogName());
    return instrument.numStaves > 1 ? name + u" (" + static_cast<WChar>(u'a' + index) + u')' : name;
}

int CountFullSizeStaves(const Instrument& instrument) {
    return static_cast<int>(std::ranges::count_if(
        instrument.GetStaves(), [](const Stave* stave) { return !stave->Small().Default(); }));
}

// Small beside the stave that it is sung instead of.
bool IsOssia(const Stave& stave) {
    return stave.Small().Default() && CountFullSizeStaves(*stave.GetInstrument()) > 0;
}

// As the score has it, so that of two trumpets the right one is chosen.
String NameOf(const Stave& stave, const DefaultInstrument& instrument, int index) {
    // Small staves don't count here, so a single full-size stave with an ossia beside it gets no
    // letter.
    const bool isOneOfMany =
        instrument.numStaves > 1 || CountFullSizeStaves(*stave.GetInstrument()) > 1;
    const int letter = isOneOfMany ? index : -1;
    return InstrumentDisplayName(stave.GetInstrument(), PartSelection(), letter,
                                 NameOf(instrument, index), -1, false);
}

// Compares the clef at the very start with that of the catalogue; a stave with no clef there
// doesn't have it. PairGroup tells right hands from left by this.
bool HasFirstClef(const Stave& stave, const DefaultInstrument& instrument) {
    const Item* const clef = stave.GetBarAt(0)->FindItem(TypeCode::Clef, 0, 0);
    const ClefStyle* const style =
        clef ? static_cast<const Clef*>(clef)->GetClefStyle(PartSelection()) : nullptr;
    return style && style->GetId() == StyleId(instrument.clef);
}

// The list of all also orders what it doesn't offer, as the strings and brass of MIDI files.
int OrderOf(const DefaultInstrument* instrument, const String& ensemble) {
    if (ensemble != ResId(Texts::AllInstruments).GetString())
        return GetInstrumentOrder(ensemble, instrument);
    const auto& all = GetScoreInstruments().GetEntries();
    const auto found =
        std::ranges::find_if(all, [&](const auto& entry) { return entry.get() == instrument; });
    // A null instrument isn't found either, and callers take -1 as not in the list.
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

} // namespace

StaveOrganiser::StaveOrganiser(const Music& music) {
    const Instrument* previous = nullptr;
    for (const auto& stave : music.Staves()) {
        const Instrument* const instrument = stave->GetInstrument();
        // Staves without an instrument get a group each, even side by side: two of a piano, two
        // without an instrument and a flute make four groups.
        if (!instrument || instrument != previous) ++groupCount_;
        previous = instrument;
        Entry entry{.stave = stave.get(), .group = groupCount_};
        const MIDIConnectionList& connections = music.GetPlaybackData().connections;
        const int connection = stave->GetChannel().GetConnection();
        // The name is kept besides the number because the same output can have another place in
        // the list of another score.
        if (connection >= 0 && connection < static_cast<int>(connections.size()))
            entry.connectionName = connections[static_cast<size_t>(connection)]->Name;
        if (instrument) {
            // Null when the catalogue has no such name. Whoever uses the instrument must check it
            // first, or skip entries without rows as GetRows does.
            entry.instrument =
                GetDefaultInstruments().FindByName(instrument->GetDefaultInstrumentName());
            entry.index = instrument->IndexOfStave(*stave);
            entry.hasFirstClef = entry.instrument && HasFirstClef(*stave, *entry.instrument);
        }
        entries_.push_back(entry);
    }
}

// An entry gives its extra staves above, then its own row, then those below: with 1 above and 2
// below it has four rows, and the second is its own. Find and RowOf count on this order.
std::vector<StaveOrganiser::Row> StaveOrganiser::GetRows() const {
    std::vector<Row> rows;
    for (const Entry& entry : entries_) {
        if (!entry.RowCount()) continue;
        Row row{.name = entry.stave ? NameOf(*entry.stave, *entry.instrument, entry.index)
                                    : NameOf(*entry.instrument, entry.index),
                .isExtra = true};
        rows.insert(rows.end(), static_cast<size_t>(entry.extraAbove), row);
        rows.push_back({.name = row.name,
                        .isExtra = entry.stave && IsOssia(*entry.stave),
                        .isInScore = entry.stave != nullptr});
        rows.insert(rows.end(), static_cast<size_t>(entry.extraBelow), row);
    }
    return rows;
}

// Takes off the rows of whole entries until the row falls within one. The part is 0 for the
// entry's own row, negative above and positive below it. The row must exist, as the loop has no
// other end.
StaveOrganiser::Place StaveOrganiser::Find(int row) const {
    int entry = 0;
    while (row >= entries_[static_cast<size_t>(entry)].RowCount())
        row -= entries_[static_cast<size_t>(entry++)].RowCount();
    return {entry, row - entries_[static_cast<size_t>(entry)].extraAbove};
}

// The reverse of Find. With one row in entry 0 and one extra above entry 1, the place {1, -1}
// gives 1 - 1 for its part and 1 for the entry before it, so row 1.
int StaveOrganiser::RowOf(const Place& place) const {
    int row = entries_[place.entry].extraAbove + place.part;
    for (int i = 0; i < place.entry; ++i)
        row += entries_[i].RowCount();
    return row;
}

// --- Groups: the neighbouring entries of one instrument ---

int StaveOrganiser::GroupStart(int entry) const {
    while (entry > 0 && entries_[entry - 1].group == entries_[entry].group)
        --entry;
    return entry;
}

// One past the last entry of the group, so that loops can step from group to group with it.
int StaveOrganiser::GroupEnd(int entry) const {
    const int group = entries_[entry].group;
    while (entry < static_cast<int>(entries_.size()) && entries_[entry].group == group)
        ++entry;
    return entry;
}

int StaveOrganiser::GroupRowCount(int start) const {
    int count = 0;
    for (int i = start; i < GroupEnd(start); ++i)
        count += entries_[i].RowCount();
    return count;
}

// Steps over groups that have no rows, since a move past one of them would change nothing in the
// list. Gives the start of the group it finds, or -1 at the edge.
int StaveOrganiser::FindNeighbour(int entry, bool isDown) const {
    int next = isDown ? GroupEnd(entry) : GroupStart(entry) - 1;
    while (next >= 0 && next < static_cast<int>(entries_.size())) {
        if (GroupRowCount(GroupStart(next)) > 0) return GroupStart(next);
        next = isDown ? GroupEnd(next) : GroupStart(next) - 1;
    }
    return -1;
}

void StaveOrganiser::MoveGroup(int entry, bool isDown) {
    const int neighbour = FindNeighbour(entry, isDown);
    if (neighbour < 0) return;
    // Swaps the group with its neighbour in one rotation. Groups without rows that lie between the
    // two stay beside the neighbour.
    const auto start = entries_.begin() + GroupStart(entry),
               end = entries_.begin() + GroupEnd(entry);
    if (isDown)
        std::rotate(start, end, entries_.begin() + GroupEnd(neighbour));
    else
        std::rotate(entries_.begin() + neighbour, start, end);
}

// Rows and entries get new numbers with each move, so the chosen ones are remembered by group
// number and by place in the group, and looked up again afterwards.
StaveOrganiser::Rows StaveOrganiser::MoveRows(const Rows& rows, bool isDown) {
    struct Chosen {
        int group;
        Place place; // in its group
    };
    std::vector<Chosen> chosen;
    for (const int row : rows) {
        const auto [entry, part] = Find(row);
        chosen.push_back({entries_[entry].group, {entry - GroupStart(entry), part}});
    }
    // The group that is furthest in the direction of the move must go first. With A and B chosen
    // in A B C, moving A down and then B would give A B C again; B first gives C A B.
    if (isDown) std::ranges::reverse(chosen);
    const auto findGroup = [&](int group) {
        return static_cast<int>(std::ranges::find(entries_, group, &Entry::group) -
                                entries_.begin());
    };
    // Rows of one group follow one another here, so comparing with the last number moves a group
    // once, however many of its rows are chosen.
    int moved = 0;
    for (const Chosen& each : chosen)
        if (each.group != std::exchange(moved, each.group))
            MoveGroup(findGroup(each.group), isDown);
    Rows now;
    for (const auto& [group, place] : chosen)
        now.push_back(RowOf({findGroup(group) + place.entry, place.part}));
    std::ranges::sort(now);
    return now;
}

// Looks at the outermost row alone, so the rows must be sorted. Ask this before MoveRows: if the
// first chosen group were stuck at the edge, the next one would jump over it.
bool StaveOrganiser::CanMove(const Rows& rows, bool isDown) const {
    return !rows.empty() &&
           FindNeighbour(Find(isDown ? rows.back() : rows.front()).entry, isDown) >= 0;
}

// --- Adding and deleting ---

bool StaveOrganiser::AreAllIn(const String& ensemble) const {
    return std::ranges::all_of(entries_, [&](const Entry& entry) {
        return !entry.RowCount() || OrderOf(entry.instrument, ensemble) >= 0;
    });
}

// Goes through the groups from the top and puts the instrument below the last one that doesn't
// come after it in the ensemble. In a list with the orders 0, 2 and 5, a new 2 goes between 2 and
// 5. Groups that the ensemble lacks are passed over.
void StaveOrganiser::AddInstrument(const DefaultInstrument& instrument, const String& ensemble,
                                   int connection) {
    const int order = OrderOf(&instrument, ensemble);
    int place = static_cast<int>(entries_.size());
    for (int i = 0; i < static_cast<int>(entries_.size()); i = GroupEnd(i)) {
        const Entry& entry = entries_[i];
        const int other = OrderOf(entry.instrument, ensemble);
        if (other < 0) continue;
        place = other <= order ? GroupEnd(i) : i; // those who play the same keep their numbers
        if (other > order) break;
    }
    // An order of -1 would have put it above the first known group, so an instrument that the
    // ensemble lacks goes to the bottom.
    if (order < 0) place = static_cast<int>(entries_.size());
    ++groupCount_;
    for (int index = 0; index < instrument.numStaves; ++index)
        entries_.insert(entries_.begin() + place + index, Entry{.instrument = &instrument,
                                                                .group = groupCount_,
                                                                .index = index,
                                                                .connection = connection});
}

// A connection chosen in the plan goes before the one that the stave has in the score.
int StaveOrganiser::GetConnection(int row) const {
    const Entry& entry = entries_[Find(row).entry];
    if (entry.connection >= 0 || !entry.stave) return entry.connection;
    return entry.stave->GetChannel().GetConnection();
}

void StaveOrganiser::SetConnection(const Rows& rows, int connection) {
    for (const int row : rows)
        entries_[Find(row).entry].connection = connection;
}

// An extra stave goes first if there is one, as it costs no music: from above for the entry's own
// row and those over it, else from below. The stave itself goes when neither is left to take.
void StaveOrganiser::DeleteRow(int row) {
    const auto [index, part] = Find(row);
    Entry& entry = entries_[index];
    if (entry.extraAbove > 0 && part <= 0) {
        --entry.extraAbove;
    } else if (entry.extraBelow > 0) {
        --entry.extraBelow;
    } else if (entry.stave) {
        deleted_.push_back(entry.stave);
        entries_.erase(entries_.begin() + index);
    } else {
        // A new instrument is created with its full number of staves, so the entry must stay to
        // tell CreateGroup which of them to remove. Once the group has no rows, it goes as a whole
        // and nothing is created.
        entry.isLeftOut = true;
        const int start = GroupStart(index);
        if (GroupRowCount(start) == 0)
            entries_.erase(entries_.begin() + start, entries_.begin() + GroupEnd(start));
    }
}

void StaveOrganiser::DeleteRows(const Rows& rows) {
    // From the bottom up, so that the row numbers still to come stay valid; the rows must be
    // sorted for this.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        DeleteRow(*row);
}

StaveOrganiser::Rows StaveOrganiser::AddExtraStaves(const Rows& rows, bool isBelow) {
    // Places are found before a count changes, because an extra stave shifts the rows below it.
    // They stay right afterwards, as the part counts from the entry's own row: row 0 with a new
    // stave above it becomes row 1.
    std::vector<Place> chosen;
    for (const int row : rows)
        chosen.push_back(Find(row));
    for (const Place& place : chosen)
        ++(isBelow ? entries_[place.entry].extraBelow : entries_[place.entry].extraAbove);
    Rows now;
    for (const Place& place : chosen)
        now.push_back(RowOf(place));
    return now;
}

// --- The score ---

int StaveOrganiser::CreateGroup(int start, int staveIndex, Music& music, const EditContext& edit) {
    InstrumentList& list = music.GetInstruments();
    // A copy of the list, so that removing a stave below doesn't shift the indices. Gives back how
    // many staves are kept, by which PlaceStaves moves on.
    const std::vector<Stave*> staves =
        list.Create(*entries_[start].instrument, staveIndex, edit).GetStaves();
    int count = 0;
    for (int i = start; i < GroupEnd(start); ++i) {
        Stave* const stave = staves[static_cast<size_t>(entries_[i].index)];
        if (entries_[i].isLeftOut) {
            list.RemoveStave(*stave, edit);
        } else {
            entries_[i].stave = stave;
            ++count;
        }
    }
    return count;
}

// Staves of the score are put in order first, and new instruments then go in between. The index
// counts the staves passed so far: after two that exist, an instrument with two staves of which
// one is left out is created at 2, and the next group is at 3.
void StaveOrganiser::PlaceStaves(Music& music, const EditContext& edit) {
    StaveGroup::Staves order;
    for (const Entry& entry : entries_)
        if (entry.stave) order.push_back(entry.stave);
    music.GetInstruments().Arrange(order, edit);
    int staveIndex = 0;
    // A group is either wholly in the score or wholly new, so its first entry decides.
    for (int i = 0; i < static_cast<int>(entries_.size()); i = GroupEnd(i))
        staveIndex += entries_[i].stave ? GroupEnd(i) - i : CreateGroup(i, staveIndex, music, edit);
}

void StaveOrganiser::Apply(Music& music, const EditContext& edit) {
    InstrumentList& list = music.GetInstruments();
    for (Stave* const stave : deleted_)
        list.RemoveStave(*stave, edit);
    PlaceStaves(music, edit);
    reconnected_.clear();
    for (const Entry& entry : entries_) {
        if (!entry.RowCount()) continue;
        // PlaceStaves has given new entries their staves by now, so what has rows also has a
        // stave.
        StaveChannel& channel = entry.stave->GetChannel();
        const bool isReconnected =
            entry.connection >= 0 && entry.connection != channel.GetConnection();
        if (isReconnected) {
            channel.SetConnection(entry.connection, edit);
            reconnected_.push_back(entry.stave);
        }
        // With 1 above and 2 below, i = 0 goes above and 1 and 2 go below.
        for (int i = 0; i < entry.extraAbove + entry.extraBelow; ++i) {
            Stave& extra = list.AddStaveBeside(*entry.stave, i >= entry.extraAbove, edit);
            if (isReconnected) reconnected_.push_back(&extra);
        }
    }
    // Extra staves were listed after the stave they stand beside, even those above it, so the
    // order of the score is restored here.
    std::ranges::sort(reconnected_, {},
                      [&](const Stave* stave) { return music.GetStaveNumber(*stave); });
    if (music.GetNumBars() == 0)
        music.AddBars(1, kFirstBars, music.GetTimeSignatureInForce(0).GetBarLength(), edit);
}

// --- Another score ---

// Takes the staves that the other score's instrument has. What it has too many of goes, what it
// lacks is added: right hands above, left hands below.
void StaveOrganiser::PairGroup(int start, const Instrument* instrument,
                               std::vector<Entry>& paired) {
    const Entry& first = entries_[start];
    const int wanted = GroupEnd(start) - start;
    const std::vector<Stave*> staves = instrument ? instrument->GetStaves() : std::vector<Stave*>();
    // When the other score lacks the instrument, the staves of the catalogue are planned as new
    // ones.
    const int found = instrument ? static_cast<int>(staves.size()) : first.instrument->numStaves;
    const auto high =
        static_cast<int>(std::count_if(entries_.begin() + start, entries_.begin() + GroupEnd(start),
                                       std::mem_fn(&Entry::hasFirstClef)));
    // When there are too many staves, the upper ones are kept if a right hand is wanted, else the
    // lowest: a left hand alone, out of two staves, gives 2 - 1 = 1.
    const int firstWanted = high > 0 ? 0 : std::max(found - wanted, 0);
    const size_t firstPaired = paired.size();
    for (int i = 0; i < found; ++i) {
        Entry entry{.instrument = first.instrument, .group = first.group, .index = i};
        if (instrument) entry.stave = staves[static_cast<size_t>(i)];
        const bool isWanted = firstWanted <= i && i < firstWanted + wanted;
        // A stave that exists is deleted, while one still to be made stays in the plan as left
        // out, for CreateGroup.
        if (!isWanted && instrument) {
            deleted_.push_back(entry.stave);
            continue;
        }
        entry.isLeftOut = !isWanted;
        const int same = std::clamp(i - firstWanted, 0, wanted - 1);
        entry.connectionName = entries_[start + same].connectionName;
        paired.push_back(entry);
    }
    if (wanted <= found) return;
    // With 3 right and 2 left hands wanted and 2 staves found, 3 are lacking: 3 - 1 = 2 go below
    // the first stave and the remaining 1 below the last. If one stave is found, it is both first
    // and last, hence the addition.
    const int above = std::clamp(high - 1, 0, wanted - found);
    paired[firstPaired].extraBelow = above;
    paired.back().extraBelow += wanted - found - above;
}

void StaveOrganiser::ApplyToScore(Music& other, const EditContext& edit) {
    std::vector<const Instrument*> there;
    for (const auto& instrument : other.GetInstruments().GetInstruments())
        there.push_back(instrument.get());
    std::vector<Entry> paired;
    deleted_.clear();
    for (int i = 0; i < static_cast<int>(entries_.size()); i = GroupEnd(i)) {
        const DefaultInstrument* const wanted = entries_[i].instrument;
        if (!wanted) continue;
        // Takes the first instrument of that name and strikes it off the list, so that a second
        // trumpet is paired with the second one there.
        const auto found = std::ranges::find_if(there, [&](const Instrument* instrument) {
            return instrument->GetDefaultInstrumentName() == wanted->GetName();
        });
        PairGroup(i, found == there.end() ? nullptr : *found, paired);
        if (found != there.end()) there.erase(found);
    }
    // Those that the catalogue lacks stay, as they do in Apply.
    for (const Instrument* const instrument : there)
        if (GetDefaultInstruments().FindByName(instrument->GetDefaultInstrumentName()))
            for (Stave* const stave : instrument->GetStaves())
                deleted_.push_back(stave);
    entries_ = std::move(paired);
    const MIDIConnectionList& connections = other.GetPlaybackData().connections;
    // Outputs are matched by name, since their numbers hold for one score's list. Without a match
    // the connection is left as it is.
    for (Entry& entry : entries_) {
        const auto same = std::ranges::find_if(connections, [&](const auto& connection) {
            return connection->Name == entry.connectionName;
        });
        if (same != connections.end())
            entry.connection = static_cast<int>(same - connections.begin());
    }
    Apply(other, edit);
}
