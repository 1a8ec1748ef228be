/*
 * Converts music between its present form and that of older files, in both directions. One entry
 * point readies music for an older version by moving values back to where that version keeps them
 * and removing what it can't show; the other takes music that was just read and moves the same
 * things forward. Several helpers are therefore counterparts: for repeat symbols, string numbers,
 * name margins and the start of the time code. Steps that add or remove items walk a copy of the
 * bar's list, since the list itself changes under them.
 */
#include "document/older_score.h"

#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/name_margins.h"
#include "score/music.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/playback/music_keyword.h"
#include "score/playback/playback_data.h"
#include "score/signatures/clef.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/symbols/symbol_item.h"

#include <algorithm>

// Nobody works on these scores yet: nothing is recorded for undo.

namespace {

// The time code of old files counts milliseconds, the video 1/100000 seconds.
constexpr int64_t kTimePerMillisecond = 100;

// Signs that only parts show. Parts came later.
void RemovePartOnlySigns(const Music& music, const StaveBase& stave) {
    for (const auto& bar : stave.Bars())
        for (const auto& item : bar->Items().Copy()) {
            const int type = item->TypeId();
            // Only these four kinds are removed. Other items that the score hides stay where they
            // are.
            const bool isSign = type == TypeCode::StaveTypeChange || type == TypeCode::Clef ||
                                type == TypeCode::Transposition || type == TypeCode::KeySignature;
            // A default PartSelection is the full score, so this asks whether the sign is switched
            // off there.
            if (isSign &&
                !item->IsEnabledInPart(PartSelection(), music.GetEngravingRules(), bar->GetIndex()))
                bar->RemoveItem(*item, EditContext());
        }
}

// Segnos and codas stood on the top stave.
void MoveSystemSymbolsToStave(Music& music) {
    for (const auto& bar : music.GetSystemStave().Bars())
        for (const auto& item : bar->Items().Copy()) {
            auto* symbol = As<SystemSymbolItem>(item);
            if (!symbol) continue;
            const PartSelection score;
            // Index 0 is the top stave. Without staves there is nowhere to put the symbol, and it
            // is only removed.
            if (music.GetNumStaves() > 0)
                music.GetStaveAt(0)
                    .GetBarAt(bar->GetIndex())
                    ->AddItem(std::make_shared<SymbolItem>(
                        symbol->GetSymbolDef(), symbol->Position(), kAllVoices,
                        symbol->GetDx(score),
                        static_cast<int16_t>(symbol->GetYPositions()->GetDy(score, 0)),
                        symbol->GetSize()));
            bar->RemoveItem(*symbol, EditContext());
        }
}

// The way back from MoveSystemSymbolsToStave, but it searches every stave and not just the top
// one. Symbols that aren't repeat symbols stay on their stave.
bool MoveRepeatSymbolsToSystem(Music& music) {
    bool isChanged = false;
    for (const auto& stave : music.Staves())
        for (const auto& bar : stave->Bars())
            for (const auto& item : bar->Items().Copy()) {
                if (item->TypeId() != TypeCode::SymbolItem) continue;
                const auto& symbol = static_cast<const SymbolItem&>(*item);
                if (!symbol.IsRepeatSymbol()) continue;
                const PartSelection score;
                music.GetSystemStave()
                    .GetBarAt(bar->GetIndex())
                    ->AddItem(std::make_shared<SystemSymbolItem>(
                        symbol.GetSymbolDef(), symbol.Position(), symbol.GetDx(score),
                        symbol.GetDy(score), symbol.GetSize()));
                bar->RemoveItem(*item, EditContext());
                isChanged = true;
            }
    return isChanged;
}

// Repeats used to start at the end of the bar before.
void MoveStartRepeats(Music& music) {
    // A start repeat at the end of bar 4 goes to the start of bar 5. When the loop reaches bar 5,
    // it no longer stands at an end and isn't moved again.
    for (int index = 0; index < music.GetNumBars(); ++index) {
        Bar& bar = *music.GetSystemStave().GetBarAt(index);
        std::shared_ptr<Item> start;
        bool hasOther = false; // an end repeat stays the barline
        for (const auto& item : bar.Items().Copy()) {
            const auto* barline = As<SpecialBarline>(item);
            if (!barline) continue;
            // The end of a bar is written in two ways, as the special position or as the bar's
            // length.
            const bool isAtEnd = item->Position() == kBarEnd || item->Position() == bar.GetLength();
            if (!isAtEnd) continue;
            if (barline->GetBarlineType() != BarlineType::StartRepeat) {
                hasOther = true;
            } else if (!start) {
                // Only the first start repeat at the end is taken. It is cloned, so that the copy
                // can get a new position apart from the item that the bar gives up.
                start = item->Clone();
                bar.RemoveItem(*item, EditContext());
            }
        }
        if (!start) continue;
        // The position is set before the item is added, so that the next bar receives it at its
        // start.
        start->StorePosition(kBarStart);
        music.GetSystemStave().GetBarAt(index + 1)->AddItem(start);
        // The end of the bar gets an invisible barline in place of the repeat, unless another
        // special barline stands there already.
        if (!hasOther) bar.AddItem(std::make_shared<SpecialBarline>(BarlineType::Invisible));
    }
}

// Answers whether there are any.
template <typename Change>
bool ChangeTabChords(Music& music, Change change) {
    // Calls the change with the notes of each chord in tablature and the stave type that holds
    // there. The answer is about chords found: it is true even if the change left their notes as
    // they were.
    bool isChanged = false;
    for (const auto& stave : music.Staves())
        for (const auto& bar : stave->Bars())
            for (Item* const item : bar->Items()) {
                auto* chord = As<NoteRest>(item);
                if (!chord) continue;
                // Looked up for each chord at its own position, because a stave can turn into
                // tablature, or back, in the middle of a bar.
                const StaveType* const type =
                    stave->GetPartStateAtBar(PartSelection(), bar->GetIndex(), item->Position())
                        .GetStaveType();
                if (!type || !type->IsTab()) continue;
                NoteList& notes = chord->BuildNotes();
                change(notes, *type);
                // A change may alter pitches and strings, so the notes are put back in order
                // afterwards.
                notes.Sort();
                isChanged = true;
            }
    return isChanged;
}

// Tablature notes had the number of their string in the place of their step.
bool MoveStringNumbers(Music& music) {
    return ChangeTabChords(music, [](NoteList& notes, const StaveType&) {
        for (Note& note : notes) {
            // The string has to be saved first, since SetPitch overwrites the step it is read
            // from. A note with step 2 gets string 2, then the step that belongs to its sounding
            // pitch.
            note.SetStringNum(note.Diat());
            note.SetPitch(StepOfPitch(note.Chrom2()), note.Chrom2(), true);
        }
    });
}

void AddMissingStringNumbers(Music& music, const FretPreferences& frets) {
    // Strings are chosen only where no note of the chord has one. A chord with even a single
    // string number keeps what it has.
    ChangeTabChords(music, [&](NoteList& notes, const StaveType& tablature) {
        if (std::ranges::all_of(notes, [](const Note& note) { return note.StringNum() < 0; }))
            FretChooser(*tablature.GetTuning(), frets).ChooseStrings(notes);
    });
}

// The margins followed from the names, but for what users added to them.
void WorkOutNameMargins(Music& music) {
    const PartSelection score;
    const EditContext edit;
    MusicOptions& rules = music.GetEngravingRules();
    // Gap, widest name and the user's change added up: with a gap of 40, a widest name of 200 and
    // a change of -10, the margin is 230. Without names the width is 0.
    const auto margin = [&](int nameWidth, int16_t change) {
        return static_cast<int16_t>(rules.GetInstrumentNameDx(score) + nameWidth + change);
    };
    rules.SetStaffLeftMarginNoNames(margin(0, rules.GetNoNameWidthDelta()), edit);
    rules.SetStaffLeftMarginShortNames(
        margin(GetWidestName(music, Instrument::ShortName, score), rules.GetShortNameWidthDelta()),
        edit);
    rules.SetStaffLeftMarginFullNames(
        margin(GetWidestName(music, Instrument::FullName, score), rules.GetFullNameWidthDelta()),
        edit);
}

void UpdatePartClefFlags(Music& music) {
    for (const auto& stave : music.Staves())
        for (const auto& bar : stave->Bars())
            for (Item* const item : bar->Items())
                if (auto* clef = As<Clef>(item)) UpdatePartClefFlag(*clef, EditContext());
}

} // namespace

// Changes the music itself, and signs removed here are gone from it. The first steps are for every
// older version, those after the version test only for versions up to 2.
void PrepareForOlderVersion(Music& music, int version) {
    PlaybackData& playback = music.GetPlaybackData();
    MusicOptions& rules = music.GetEngravingRules();
    // The division drops what is below a millisecond: a start of 123456 is stored as 1234 and
    // comes back as 123400.
    rules.SetTimeCodeStartTimeInMilliSecs(
        static_cast<uint32_t>(playback.video.GetScoreStartTime() / kTimePerMillisecond),
        EditContext());
    // A timecode at the start of systems becomes one above every bar.
    if (rules.GetTimecodeAtStartOfSystem(kFullScore))
        rules.SetTimecodeAboveEveryBar(true, EditContext());
    // Where the timecode stands, and how large fingerings are, were rules before they were a matter
    // of their styles.
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    // If the house style lacks one of these text styles, the rule for it keeps its value.
    if (const TextStyle* const timecode = styles.Find(StyleIds::TextSystemTimecode))
        rules.SetTimeCodeVerticalPosition(timecode->GetDefaultPosition().DefaultDy, EditContext());
    if (const TextStyle* const fingerings = styles.Find(StyleIds::TextStaffFingeringChordDiagrams))
        rules.StoreFingeringsFontSize(fingerings->GetScaledSize());
    RemovePartOnlySigns(music, music.GetSystemStave());
    for (const auto& stave : music.Staves())
        RemovePartOnlySigns(music, *stave);
    if (version > 2) return;

    // Must come after the part-only signs are gone from the staves, or at least apart from it:
    // symbols aren't among the kinds removed there, so those moved here stay.
    MoveSystemSymbolsToStave(music);
    // Words that direct repeats are taken out. Keywords of another type, for which the cast gives
    // null, stay.
    std::erase_if(playback.systemKeywords, [](const auto& keyword) {
        const auto* word = As<MusicKeyword>(keyword);
        return word && word->category == MusicKeyword::Category::RepeatBehaviour;
    });
    // The gap beside the staves was one for all lines, and the names' changes count from it.
    const PartSelection score;
    // The margin without names is the gap alone, so its own change is 0 below. WorkOutNameMargins
    // does the reverse: a gap of 40, a widest name of 200 and a margin of 230 give a change of
    // -10, from which it gets 230 again.
    const int gap = rules.GetStaffLeftMarginNoNames(score);
    const auto changeOf = [&](int margin, Instrument::NameKind kind) {
        return static_cast<int16_t>(margin - GetWidestName(music, kind, score) - gap);
    };
    rules.SetInstrumentNameDx(static_cast<int16_t>(gap), EditContext());
    rules.StoreNameWidthDeltas(
        changeOf(rules.GetStaffLeftMarginFullNames(score), Instrument::FullName),
        changeOf(rules.GetStaffLeftMarginShortNames(score), Instrument::ShortName), 0);
    // The reverse of MoveStringNumbers: the step is replaced by the string, and the sounding pitch
    // stays. A note without a string has a negative number and is written as 0.
    ChangeTabChords(music, [](NoteList& notes, const StaveType&) {
        for (Note& note : notes)
            note.SetPitch(std::max(note.StringNum(), 0), note.Chrom2(), true);
    });
}

bool UpdateOlderMusic(Music& music, ScoreInStream& stream) {
    const bool isTree = stream.IsTreeNodeMode();
    stream.BeginKey(u"Music");
    // These keys are looked up inside "Music", so both questions come before EndKey. Files before
    // 9.7 always have the old strings; later ones only if the key is there.
    const bool hasOldStrings = !stream.IsFrom(9, 7) || stream.HasKey(u"StringNum");
    const bool lacksStrings = stream.HasKey(u"AddMissingStringNumbers");
    stream.EndKey();

    MoveStartRepeats(music);
    // Moving comes before adding: until the old numbers are in their place, chords could look as
    // if they had no strings and get new ones.
    bool isChanged = hasOldStrings && MoveStringNumbers(music);
    if (lacksStrings) AddMissingStringNumbers(music, stream.GetFretPreferences());
    // Before 9.5 the margins have to be computed from gap, names and changes. Later files have
    // margins of their own, which are only fitted to the names if the stream is in tree mode.
    if (!stream.IsFrom(9, 5))
        WorkOutNameMargins(music);
    else if (isTree)
        FitNameMargins(music, EditContext());
    if (isTree || !stream.IsFrom(19, 7)) UpdatePartClefFlags(music);
    if (!stream.IsFrom(10, 31) && MoveRepeatSymbolsToSystem(music)) isChanged = true;
    if (!stream.IsFrom(12, 3)) {
        VideoSettings& video = music.GetPlaybackData().video;
        // The factor is a 64-bit number, so the product is too and doesn't overflow for long
        // times. Score and video get the same start.
        const int64_t start =
            kTimePerMillisecond * music.GetEngravingRules().GetTimeCodeStartTimeInMilliSecs();
        video.SetScoreStartTime(start, EditContext());
        video.SetVideoStartTime(start, EditContext());
    }
    // True if tablature chords had their strings moved or repeat symbols went to the system stave.
    // New margins, clef flags and video times don't count.
    return isChanged;
}
