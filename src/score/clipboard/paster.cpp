#include "score/clipboard/paster.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/songs.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/cut_tremolos.h"
#include "score/clipboard/left_out_items.h"
#include "score/clipboard/moved_words.h"
#include "score/clipboard/octave_lines.h"
#include "score/clipboard/paste_room.h"
#include "score/clipboard/same_kind.h"
#include "score/edits/append_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/note_entry.h"
#include "score/edits/respacer.h"
#include "score/edits/signs_in_force.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/lines_over_bars.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/note_rest.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_of_stave.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "texts/editing.h"

#include <algorithm>
#include <utility>

namespace {

// Entries of one bar of a stave stand together.
size_t FindEndOfBar(std::span<const PasteSelection> entries, size_t first) {
    size_t end = first + 1;
    while (end < entries.size() && entries[end].stave == entries[first].stave &&
           entries[end].bar == entries[first].bar)
        ++end;
    return end;
}

// It ends the bar that is clicked or selected, not the next one.
bool IsBarlineAtEnd(const CopiedMusic& copied) {
    if (copied.isPassage || copied.entries.size() != 1) return false;
    const Item& item = *copied.entries[0].item;
    return item.TypeId() == TypeCode::SpecialBarline && item.Position() == kBarEnd;
}

bool IsWholeBar(const CopiedMusic& copied, const PasteSelection& entry) {
    const SelectionRange& range = copied.range;
    return copied.isPassage && entry.bar >= range.GetStartBar() &&
           (entry.bar > range.GetStartBar() || range.GetStartSr() <= 0) &&
           (entry.bar < range.GetEndBar() || range.GetEndSr() >= entry.barLength);
}

// Music that goes on neither counts its bars anew nor tells its time again, as another piece would.
void RemoveStartOfPiece(Music& music, int bar, const EditContext& edit) {
    if (!GoesOnWith(music, bar)) return;
    Bar& place = *music.GetSystemStave().GetBarAt(bar);
    if (Item* const number = place.FindItem(TypeCode::BarNumber, kBarStart, kBarStart))
        place.RemoveItem(*number, edit);
    Item* const time = place.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart);
    if (!time) return;
    const auto& own = static_cast<const TimeSignature&>(*time);
    const TimeSignature& before = music.GetTimeSignatureInForce(bar - 1);
    if (own.GetBeamGroups() == before.GetBeamGroups()) place.RemoveItem(*time, edit);
}

} // namespace

// Bars of one length are added at once.
void Paster::InsertBars(const CopiedMusic& copied, int bar) {
    const int first = copied.range.GetStartBar();
    const int count = copied.range.GetEndBar() - first + 1;
    const bool isHead = BeginsPiece(music_, bar);
    std::vector<int> lengths(count, music_.GetMeter(bar).BarLength());
    for (const PasteSelection& entry : copied.entries)
        if (entry.bar >= first && entry.bar < first + count)
            lengths[entry.bar - first] = entry.barLength;
    for (int i = 0, end = 0; i < count; i = end) {
        while (end < count && lengths[end] == lengths[i])
            ++end;
        // Before the piece, its head moves when the bars have got their own signs.
        if (isHead)
            music_.AddBars(bar + i, end - i, lengths[i], edit_);
        else
            InsertWholeBars(music_, bar + i, end - i, lengths[i], edit_);
    }
}

// Lines that go on behind the passage end with its copy. Null for what is not copied.
std::shared_ptr<Item> Paster::CloneItem(const PasteSelection& entry) const {
    if (isPassage_ && IsTitleOfPiece(*entry.item, music_, headBar_)) return nullptr;
    std::shared_ptr<Item> copy = entry.item->Clone();
    auto* line = As<Line>(copy);
    if (!passage_ || !line || copy->TypeId() == TypeCode::Tuplet) return copy;
    const int32_t start = entry.GetStart();
    int32_t end = passageEnd_;
    if (!EndsOnNote(*line)) {
        line->SetDurationRaw(std::min(line->GetDuration(), end - start));
        return copy;
    }
    const auto* lyric = As<LyricItem>(line);
    const bool isHyphen = lyric && lyric->GetSyllableType() == LyricItem::Syllable::WithinWord;
    if (start + line->GetDuration() < end || isHyphen) return copy;
    end = start;
    for (const PasteSelection& other : passage_->entries) {
        const auto* chord = As<NoteRest>(other.item);
        const bool isChord = other.stave == entry.stave && chord &&
                             other.item->SharesVoice(line->Voices()) && chord->HasNotes();
        if (isChord) end = std::max(end, other.GetStart());
    }
    if (end == start && line->TypeId() != TypeCode::LyricItem) return nullptr;
    line->SetDurationRaw(end - start);
    return copy;
}

// What follows a passage looks as it did. Where nothing else follows, the new time goes on.
void Paster::KeepSignsBehind(const SignsInForce& signs, const BarPlace& place) {
    if (place.bar > music_.GetNumBars()) return;
    signs.KeepAt(music_, place, edit_);
    if (place.position > 0 || signs.IsTimeAt(music_, place.bar)) return;
    if (HasNotesInTime(music_, place.bar))
        signs.KeepTimeAt(music_, place.bar, edit_);
    else
        ItemPlacer(music_, edit_).ReapplyBarLengths(place.bar);
}

Paster::Result Paster::Paste(const CopiedMusic& copied, const Target& target,
                             ProgressCallback* progress) {
    Result result;
    if (copied.entries.empty()) return result;
    Target to = target;
    if (to.position == kBarEnd && IsBarlineAtEnd(copied)) {
        to.position = static_cast<int16_t>(music_.GetBarLength(to.bar) - 1);
    } else if (to.position == kBarEnd) {
        ++to.bar;
        to.position = 0;
    }
    int32_t start = music_.GetBarStartPosition(to.bar) + std::max<int>(to.position, 0);
    origin_ = copied.GetStart();
    const PasteRoom room(music_, copied, to.stave, edit_);
    targetStaves_ = room.GetStaves();
    BarPlace behind{to.bar, 0};
    if (!copied.IsSystemPassage()) {
        if (to.snapsToNotes) start = room.Snap(start);
        result.refusal = room.FindObstacle(start);
        if (result.refusal != 0) return result;
        behind = music_.PositionToBar(start + copied.GetEnd() - origin_);
    }
    const SignsInForce signs(music_, behind);
    isBehindAll_ = copied.IsSystemPassage() && to.bar > music_.GetNumBars();
    if (copied.IsSystemPassage()) {
        if (progress) progress->SetMessage(ResId(Texts::AddingBars).GetString());
        const bool beginsPiece = BeginsPiece(music_, to.bar);
        InsertBars(copied, to.bar);
        start = music_.GetBarStartPosition(to.bar);
        for (const PasteSelection& entry : copied.entries)
            if (entry.bar == copied.range.GetStartBar()) origin_ = entry.barStart;
        behind.bar += copied.range.GetEndBar() - copied.range.GetStartBar() + 1;
        if (beginsPiece && behind.bar <= music_.GetNumBars()) headBar_ = behind.bar;
    } else {
        room.Clear(start);
    }
    result.isPasted = true;
    result.start = pastedStart_ = start;
    result.lastStave = to.stave;
    isPassage_ = copied.isPassage;
    replacesSigns_ = !isPassage_ && to.replacesSigns;
    keepsFingering_ = to.keepsFingering;
    passage_ = copied.isPassage ? &copied : nullptr;
    passageEnd_ = copied.GetEnd();
    selectedEnd_ = copied.GetEndOfPassage();
    PasteBars(copied, room, to, progress, result);
    finisher_.Finish();
    const bool isNewHead = headBar_ > 1;
    if (isNewHead) {
        MoveHeadToStart(music_, to.bar, headBar_, edit_);
        RemoveStartOfPiece(music_, headBar_, edit_);
    }
    const bool isInserted = copied.IsSystemPassage() && !isNewHead && !isBehindAll_;
    if (isInserted) EndSongAlike(music_, to.bar - 1, behind.bar - 1, edit_);
    if (isPassage_) KeepSignsBehind(signs, behind);
    if (copied.IsSystemPassage() && !isBehindAll_)
        RemoveFinalBarline(music_, behind.bar - 1, edit_);
    if (copied.IsSystemPassage() && to.bar > 1) JoinNeighbours(to.bar, behind.bar - 1);
    if (copied.entries.size() != 1) result.only = nullptr;
    return result;
}

// Whole bars that came behind others.
void Paster::JoinNeighbours(int firstBar, int lastBar) {
    for (const int bar : {firstBar - 1, lastBar})
        RemoveRepeatedSigns(music_, bar, edit_);
    RemoveStartOfPiece(music_, firstBar, edit_);
    EndSectionAlike(music_, firstBar - 1, lastBar, edit_);
    // Other keys stand behind the barlines now, or none.
    for (const int bar : {firstBar - 1, lastBar}) {
        Item* const barline = music_.GetSystemStave().GetBarAt(bar)->FindItem(
            TypeCode::SpecialBarline, kBarEnd, kBarEnd);
        if (barline) Respacer(music_, edit_).PlaceItem(*barline);
    }
}

void Paster::PasteBars(const CopiedMusic& copied, const PasteRoom& room, const Target& to,
                       ProgressCallback* progress, Result& result) {
    const int32_t way = result.start - origin_;
    std::vector<PasteSelection> fitted = MoveWordsByNotes(music_, copied, to.stave, result.start);
    if (fitted.empty()) fitted = CutTremolosAtBarlines(music_, copied.entries, way);
    const Entries all(fitted.empty() ? copied.entries : fitted);
    if (progress) {
        progress->SetRange(0, static_cast<int>(all.size()));
        progress->SetMessage(ResId(Texts::Pasting).GetString());
    }
    for (size_t first = 0, end = 0; first < all.size(); first = end) {
        const PasteSelection& entry = all[first];
        end = FindEndOfBar(all, first);
        if (progress) progress->Advance(static_cast<int>(end - first));
        const int stave = copied.IsSystemPassage() ? entry.stave : room.GetStave(entry.stave);
        if ((stave < 0 && !entry.IsOfSystem()) || stave >= music_.GetNumStaves()) continue;
        result.lastStave = std::max(result.lastStave, stave);
        const Entries bar = all.subspan(first, end - first);
        if (IsWholeBar(copied, entry) && PasteWholeBar(bar, stave, entry.barStart + way)) continue;
        for (const PasteSelection& one : bar) {
            if (to.isForFurtherStaves && one.item->IsSystemObject()) continue;
            if (!PasteEntry(one, stave, one.GetStart() + way, result)) result.isPasted = false;
        }
    }
}

// A bar that is copied whole onto one of the same time becomes the same in every detail.
bool Paster::PasteWholeBar(Entries entries, int staveNumber, int32_t start) {
    const PasteSelection& first = entries.front();
    const BarPlace place = music_.PositionToBar(start);
    if (place.position != 0 || place.bar > music_.GetNumBars() ||
        music_.GetBarLength(place.bar) != first.barLength)
        return false;
    if (staveNumber >= 0) {
        const StaveType* const type =
            music_.GetStaveAt(staveNumber).GetStaveTypeAt(place.bar, 0, PartSelection());
        const bool isSameKind = first.isOnTab == (type && type->IsTab()) &&
                                (!first.isOnTab || first.tuning == *type->GetTuning()) &&
                                first.isOnPercussion == (type && type->GetPitchMap());
        if (!isSameKind || !(music_.GetMeter(place.bar) == first.meter)) return false;
    }
    Bar& bar = *music_.GetStave(staveNumber).GetBarAt(place.bar);
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet) bar.RemoveItem(*item, edit_);
    for (const PasteSelection& entry : entries) {
        if (isPassage_ && staveNumber >= 0 &&
            IsForOtherPlayer(entry, music_.GetStaveAt(staveNumber)))
            continue;
        const std::shared_ptr<Item> copy = CloneItem(entry);
        if (!copy) continue;
        if (auto* chord = As<NoteRest>(copy); staveNumber >= 0 && chord)
            KeepOnLines(entry, *chord, music_.GetStaveAt(staveNumber),
                        {place.bar, copy->Position()});
        AddCopy(entry, bar, copy);
        KeepPause(entry, place);
    }
    edit_.Changes().AddRespacedBar(place.bar);
    return true;
}

void Paster::KeepPause(const PasteSelection& barRest, const BarPlace& place) {
    const int kind = barRest.GetPause();
    if (kind > 0 && place.position == 0 && place.bar <= music_.GetNumBars())
        music_.GetScoreBar(place.bar).SetPauseType(kind, edit_);
}

void Paster::PutBack(const CopiedMusic& copied, bool keepsFingering) {
    keepsFingering_ = keepsFingering;
    Result result;
    const std::vector<PasteSelection> cut = CutTremolosAtBarlines(music_, copied.entries, 0);
    for (const PasteSelection& entry : cut.empty() ? copied.entries : cut)
        PasteEntry(entry, entry.stave, entry.GetStart(), result);
    finisher_.FinishPutBack();
}

// One that was picked. It can be repeated again and again.
void Paster::PasteBarRest(Stave& stave, const BarPlace& place, Result& result) {
    constexpr uint8_t voice = 1;
    if (place.position > 0 || place.bar > music_.GetNumBars()) return;
    Bar& bar = *stave.GetBarAt(place.bar);
    BarEditor editor(bar, music_.GetMeter(place.bar), edit_);
    if (editor.HasNotes(voice)) return;
    editor.EmptyVoice(voice);
    result.only = bar.FindItem(TypeCode::BarRest, 0, 0);
    if (result.only) result.picked.push_back(bar.Items().Share(result.only));
}

bool Paster::PasteEntry(const PasteSelection& entry, int staveNumber, int32_t start,
                        Result& result) {
    const int type = entry.item->TypeId();
    if (type == TypeCode::BarRest) { // what is there instead shows the same
        const BarPlace there = music_.PositionToBar(start);
        KeepPause(entry, there);
        if (!isPassage_ && staveNumber >= 0)
            PasteBarRest(music_.GetStaveAt(staveNumber), there, result);
        return true;
    }
    const bool isStave = staveNumber >= 0;
    if (isPassage_ && isStave && IsForOtherPlayer(entry, music_.GetStaveAt(staveNumber)))
        return true;
    const int16_t edge = entry.item->Position();
    BarPlace place = music_.PositionToBar(start);
    // Signs for the next bar go before its music, wherever that comes to stand.
    if (entry.IsForNextBar()) {
        if (place.position == 0) place = {place.bar - 1, kBarEnd};
    } else if (isPassage_ && type == TypeCode::SpecialBarline && edge != kBarStart) {
        // Barlines and endings keep their place in the music, also where bars have other lengths
        // now.
        place = music_.PositionToBar(start + (edge == kBarEnd));
        const bool isStart =
            place.bar == 1 || static_cast<const SpecialBarline&>(*entry.item).GetBarlineType() ==
                                  BarlineType::StartRepeat;
        if (place.position == 0)
            place = isStart ? BarPlace{place.bar, kBarStart} : BarPlace{place.bar - 1, kBarEnd};
    } else if (isPassage_ && place.position > 0 &&
               (type == TypeCode::SpecialBarline || type == TypeCode::RepeatTimeLine)) {
        // In the middle of a bar by now.
    } else if (edge == kBarStart || edge == kBarEnd) {
        place.position = edge;
    }
    if (place.bar > music_.GetNumBars()) {
        const int missing = place.bar - music_.GetNumBars();
        if (!AppendBars(music_, missing, music_.GetLengthOfNewBars(), edit_)) return true;
    }
    StaveBase& stave = music_.GetStave(staveNumber);
    Bar& bar = *stave.GetBarAt(place.bar);
    if (isStave && type == TypeCode::Tuplet) return PasteTuplet(entry, bar, place.position, result);
    if (isStave && type == TypeCode::NoteRest) {
        PasteNotes(entry, static_cast<Stave&>(stave), start, result);
        return true;
    }
    if (isPassage_ && isStave && IsToldByTab(entry, static_cast<const Stave&>(stave), place))
        return true;
    std::shared_ptr<Item> copy = CloneItem(entry);
    if (!copy) return true;
    copy->StorePosition(place.position);
    // A piece begins with one sign of a kind.
    if (place.bar == 0)
        if (Item* const old = bar.FindItem(type, kBarEnd, kBarEnd)) bar.RemoveItem(*old, edit_);
    // A passage brings the copies on all staves, and its bars; a single sign has to reach them.
    const bool reachesOthers = type == TypeCode::KeySignature || type == TypeCode::TimeSignature;
    result.only = reachesOthers && !isPassage_
                      ? ItemPlacer(music_, edit_).Add(stave, place.bar, std::move(copy))
                      : AddCopy(entry, bar, std::move(copy));
    if (!isPassage_ && result.only && result.only->GetBar())
        result.picked.push_back(result.only->GetBar()->Items().Share(result.only));
    const bool isInBar = place.position > 0 && place.position != kBarEnd;
    if (isInBar && type == TypeCode::SpecialBarline) finisher_.AddBarlineInBar(*result.only);
    return true;
}

Item* Paster::AddCopy(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy) {
    const bool isTime =
        copy->TypeId() == TypeCode::Text && static_cast<const Text&>(*copy).IsTimeOfStave();
    const bool comesAlone = isTime && !(passage_ && passage_->IsSystemPassage());
    if (comesAlone) {
        if (passage_ && IsTimeInForce(static_cast<const Text&>(*copy), bar)) return nullptr;
        if (Text* const old = FindTimeOfStave(bar)) ItemPlacer(music_, edit_).Remove(*old);
    }
    if (passage_ && copy->TypeId() == TypeCode::OctavaLine &&
        JoinOctaveLine(static_cast<const Line&>(*copy), bar))
        return nullptr;
    if (replacesSigns_) RemoveSignsLike(*copy, bar);
    Item* const added = bar.AddItemUndoable(std::move(copy), edit_);
    if (replacesSigns_) signs_.insert(added);
    if (comesAlone) finisher_.AddTimeOfStave(*added);
    finisher_.AddItem(entry, *added);
    const bool isBefore = passage_ && entry.bar < passage_->range.GetStartBar();
    if (isBefore && !passage_->IsSystemPassage() && added->TypeId() == TypeCode::Clef)
        finisher_.AddClefBefore(*added);
    if (entry.names) TransposeChord(*added, *entry.names);
    return added;
}

// One that ran on into this place goes on over the copied notes: two would move them by two
// octaves.
bool Paster::JoinOctaveLine(const Line& copy, const Bar& bar) {
    const int32_t start = bar.GetStartPosition() + std::max<int>(copy.Position(), 0);
    for (Line* const line : FindOctaveLinesOver(bar.GetStave(), pastedStart_)) {
        const int32_t begun =
            line->GetBar()->GetStartPosition() + std::max<int>(line->Position(), 0);
        const int32_t end = begun + line->GetDuration();
        if (line->GetLineStyle() != copy.GetLineStyle() || end <= start) continue;
        ItemPlacer(music_, edit_)
            .SetLineDuration(*line, std::max(end, start + copy.GetDuration()) - begun);
        return true;
    }
    return false;
}

// A second copy does not print the same words twice.
void Paster::RemoveSignsLike(const Item& copy, Bar& bar) {
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->Position() == copy.Position() && IsSameKindOfSign(*item, copy) &&
            !signs_.contains(item.get()))
            bar.RemoveItem(*item, edit_);
}

// Slashes stay on the line where they were drawn, whatever pitch that is here.
void Paster::KeepOnLines(const PasteSelection& entry, NoteRest& chord, const Stave& stave,
                         const BarPlace& place) const {
    if (!HasNotesWithoutPitch(chord, music_)) return;
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), place.bar, place.position);
    const int way = GetMiddleStep(state) - entry.middleStep;
    if (way == 0 || entry.isOnTab || state.IsOnTablature()) return;
    const HouseStyle& house = music_.GetHouseStyle();
    for (Note& note : chord.BuildNotes()) {
        if (house.GetNoteStyle(note.NoteStyle()).Transposable) continue;
        const int step = note.Diat() + way;
        note.SetPitch(step, state.KeyPitchOf(step));
    }
}

// The chord sounds the same, as the notes do, and is named as the players of the stave read it.
void Paster::TransposeChord(Item& symbol, const PasteSelection::Transposition& from) {
    const PartSelection inScore;
    const StaveState state = GetStateAt(symbol, inScore);
    const int quarterTones = from.quarterTones - state.GetChromaticTransposition();
    if (quarterTones % kQuarterTonesInOctave == 0) return;
    symbol.MoveVertically(static_cast<int16_t>(from.steps - state.GetDiatonicShift()),
                          static_cast<int16_t>(quarterTones),
                          symbol.GetBar()->Context(EditContext(inScore, edit_)));
}

bool Paster::PasteTuplet(const PasteSelection& entry, Bar& bar, int16_t position, Result& result) {
    const Tuplet& source = static_cast<const Tuplet&>(*entry.item);
    auto copy = std::make_shared<Tuplet>(source);
    copy->StorePosition(position);
    BarEditor editor(bar, music_.GetMeter(bar.GetIndex()), edit_);
    result.only = editor.PlaceTuplet(std::move(copy));
    return result.only != nullptr;
}

// Strings are the player's choice, and stay as long as the same notes are on them. Answers whether
// there are new ones.
static bool FitStrings(const PasteSelection& entry, const StaveType* type, bool keepsFingering,
                       NoteList& notes) {
    const StaveType::Tuning* const tuning = type ? type->GetTuning() : nullptr;
    if (!tuning) {
        if (keepsFingering) return false;
        for (Note& note : notes)
            note.SetStringNum(kNoString);
        return false;
    }
    const FretChooser chooser(*tuning);
    const bool isKept = entry.isOnTab ? entry.tuning == *tuning : chooser.IsPlayable(notes);
    if (!isKept) chooser.ChooseStrings(notes);
    return !isKept;
}

// Grace notes of one place stand in the order in which they come.
void Paster::PutBehindLastGraceNote(NoteRest& noteRest, const Bar* bar, int16_t position) {
    const BarEditContext context(EditContext(), 0);
    const bool isNext = lastGraceNote_.bar == bar && lastGraceNote_.position == position;
    if (isNext && noteRest.GetDx(context) <= lastGraceNote_.dx)
        noteRest.SetDx(static_cast<int16_t>(lastGraceNote_.dx + 1), context);
    lastGraceNote_ = {bar, position, noteRest.GetDx(context)};
}

void Paster::PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start, Result& result) {
    NoteRest source(static_cast<const NoteRest&>(*entry.item));
    // What is left of its silence within the passage is there already.
    if (passage_ && source.IsRest() && entry.GetEnd() > selectedEnd_) return;
    const BarPlace place = music_.PositionToBar(start);
    const StaveType* const type = stave.GetStaveTypeAt(place.bar, place.position, PartSelection());
    if (passage_ && type && type->IsTab() && !entry.isOnTab) {
        const int octaves = GetOctaves(*passage_, entry) / kQuarterTonesInOctave;
        for (Note& note : source.BuildNotes())
            note.Transpose(octaves * kStepsInOctave, octaves * kQuarterTonesInOctave);
    }
    const bool hasNewStrings = FitStrings(entry, type, keepsFingering_, source.BuildNotes());
    KeepOnLines(entry, source, stave, place);
    if (!isPassage_ && place.bar <= music_.GetNumBars())
        FitIntoTuplet(*stave.GetBarAt(place.bar), place.position, source);
    if (source.IsGraceNote())
        PutBehindLastGraceNote(source, stave.GetBarAt(place.bar), place.position);
    // Played pitches find their places on tablature; elsewhere spelling is kept.
    const NoteEntry::Spelling spelling =
        entry.isOnTab ? NoteEntry::Spelling::ByKey : NoteEntry::Spelling::AsGiven;
    const NoteEntry::CreatedList created =
        NoteEntry(music_, stave, edit_, spelling).InsertNoteRest(source, start);
    if (created.empty()) return;
    result.only = created.back().noteRest;
    if (!isPassage_)
        for (const NoteEntry::Created& each : created)
            result.picked.push_back(each.bar->Items().Share(each.noteRest));
    finisher_.AddNotes(entry, source, created, hasNewStrings);
}
