/*
 * Fills an empty score from a parsed scan. The instruments come first, since keys, tablature and
 * notes need their staves; then bars and signatures, and then the notes, stave by stave from the
 * top. Overfull bars are lengthened only when the notes of all staves are there, and parts and
 * layout come last. Staves of the music and of the file are matched by index alone, so both have
 * to keep the same order.
 */
#include "exchange/scan/opt_importer.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "exchange/bar_items.h"
#include "exchange/scan/scan_instruments.h"
#include "exchange/scan/scan_stave_writer.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/longest_bar.h"
#include "score/engraving/engraving_styles.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/instruments/instrument_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "sounds/midi_connections.h"
#include "texts/scans.h"

#include <algorithm>

namespace {

// Scans can have more in a bar than the time signature allows: what was read is kept.
void LengthenOverfullBars(Music& music) {
    const EditContext building;
    for (int i = 1; i <= music.GetNumBars(); ++i) {
        // The latest end of a chord or rest on any stave. In a bar of length 768 where one stave
        // goes on to 800, the bar becomes 800 for all staves.
        int end = music.GetBarLength(i);
        for (const auto& stave : music.Staves()) {
            const Bar& bar = *stave->GetBarAt(i);
            for (const Item* const item : bar.Items())
                if (const auto* chord = As<NoteRest>(item))
                    end = std::max(end, bar.GetNoteRestEnd(*chord));
        }
        if (end == music.GetBarLength(i)) continue;
        end = std::min(end, kLongestBar);
        music.GetScoreBar(i).SetBarLength(end, building);
        // A second pass, as the new length is known only after the last stave: bar rests have to
        // fill the longer bar too.
        for (const auto& stave : music.Staves()) {
            const Bar& bar = *stave->GetBarAt(i);
            for (Item* const item : bar.Items())
                if (auto* rest = As<BarRest>(item)) rest->SetDuration(end, bar.Context(building));
        }
    }
    // Once for all bars, since a longer bar moves those after it.
    music.RecomputeBarStarts();
}

// From the key that is written to the one that sounds.
int GetSoundingKey(const Stave& stave, int sharps) {
    // The transposition is read from the stave, so its instrument must have been created already.
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), 1);
    return TransposeKey(sharps, -state.GetChromaticTransposition(),
                        -state.GetDiatonicTransposition(), true)
        .sharps;
}

} // namespace

void OPTImporter::CreateInstruments(Music& music, const ScanOptions& options,
                                    ImportHost& host) const {
    std::vector<const DefaultInstrument*> chosen;
    PreferConnection(music, options.connection);
    if (options.instruments == ScanOptions::Instruments::Chosen) {
        std::vector<String> names;
        for (const ScanStave& stave : file_.GetStaves())
            names.push_back(stave.name);
        chosen = host.ChooseInstruments(names);
    }
    // Empty also when the user was asked but chose nothing. Names are then not looked up, so the
    // staves get the unnamed instrument.
    if (chosen.empty())
        CreateScanInstruments(music, file_.GetStaves(),
                              options.instruments == ScanOptions::Instruments::ByName);
    else
        CreateChosenInstruments(music, chosen, file_.GetStaves());
    ConnectNewStaves(music);
}

// Bars have their lengths already: the signatures only say how they are counted.
void OPTImporter::AddTimeSignatures(Music& music) const {
    for (const auto& [bar, time] : structure_.GetTimes()) {
        // The music can have fewer bars than the signatures of the scan refer to.
        if (!time.isShown || bar > music.GetNumBars()) continue;
        music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<TimeSignature>(time.top, time.bottom,
                                            static_cast<TimeSignature::Symbol>(time.symbol)),
            true);
    }
}

// Every system repeats its key: only changes count. A key that sounds in all staves is one for the
// whole system.
void OPTImporter::AddKeySignatures(Music& music) const {
    const int staves = music.GetNumStaves();
    // These start at 0, so an opening key that sounds without sharps or flats is no change and
    // adds nothing.
    std::vector<int> inForce(static_cast<size_t>(staves));
    std::map<int, std::map<int, int>> changes; // by bar and stave
    for (const ScanStructure::Key& key : structure_.GetKeys()) {
        // One bar past the last is allowed, because a key is put at the end of the bar before its
        // own.
        if (key.stave >= staves || key.bar > music.GetNumBars() + 1) continue;
        const int sounding = GetSoundingKey(music.GetStaveAt(key.stave), key.sharps);
        int& last = inForce[static_cast<size_t>(key.stave)];
        // Sounding keys are compared, so that transposing instruments with different written keys
        // can still agree. The last key is kept for each stave on its own.
        if (sounding != last) changes[key.bar][key.stave] = last = sounding;
    }
    const auto put = [&](int stave, int bar, int sharps, bool isForOne) {
        // A key for bar 5 stands at the end of bar 4, and that for bar 1 at the end of bar 0.
        PutSign(*music.GetStave(stave).GetBarAt(bar - 1),
                std::make_shared<KeySignature>(sharps, true, kBarEnd, isForOne));
    };
    for (const auto& [bar, keys] : changes) {
        const int first = keys.begin()->second;
        // Staves without a change at this bar are not in the map, so they count against it: with
        // two of three staves changing to 2 sharps, the count is 2, not 3, and each key is for its
        // own stave.
        const bool isForAll =
            std::ranges::count(keys, first, [](const auto& key) { return key.second; }) == staves;
        // The system stave gets the key in addition to the staves, not in their place.
        if (isForAll) put(Music::kSystemStaveNumber, bar, first, false);
        for (const auto& [stave, sharps] : keys)
            put(stave, bar, sharps, !isForAll);
    }
}

// Tablature comes with and without rhythms.
void OPTImporter::ShowRhythms(Music& music, int index) const {
    Stave& stave = music.GetStaveAt(index);
    const StaveType* const type = stave.GetInitialStaveType();
    const bool showsRhythms = file_.GetStaves()[static_cast<size_t>(index)].showsRhythms;
    // Staves without a tuning are no tablature, and those that agree with the scan need no other
    // type.
    if (!type || !type->GetTuning() || type->ShowRhythms == showsRhythms) return;
    StaveType* const other = FindTab(music.GetHouseStyle().StaveTypes(), *type->GetTuning(),
                                     showsRhythms, type->AsNumbers);
    // Without a type of the same tuning and the wanted rhythms, the stave keeps the one it has.
    if (other) stave.ChangeInitialStaveType(other, EditContext());
}

bool OPTImporter::Import(Score& score, const ScanOptions& options, ImportHost& host) {
    const EditContext building;
    Music& music = score.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetTransposingScore(options.isTransposing, building);
    // A height of 0 in the file leaves the height that the score has.
    if (options.takesPageOfScan && file_.GetStaveHeight() > 0)
        rules.SetStaveHeightmm(file_.GetStaveHeight(), building);
    rules.SetShowBreaks(false, building);
    CreateInstruments(music, options, host);
    PlaceSignsAtWords(music);
    std::vector<int> lengths;
    for (int i = 1; i <= structure_.GetNumBars(); ++i)
        lengths.push_back(structure_.GetBarLength(i));
    MakeBars(music, lengths);
    AddTimeSignatures(music);
    AddKeySignatures(music);

    const std::unique_ptr<ProgressCallback> progress = host.ShowProgress(ResId(Texts::OpeningScan));
    // The smaller number, as the index is used for the staves of both the music and the file.
    const int staves = std::min(music.GetNumStaves(), static_cast<int>(file_.GetStaves().size()));
    progress->SetRange(0, staves);
    const EngravingStyles styles(music, PartSelection());
    // Passed on from stave to stave, because a chord can take its length from the same chord on
    // the stave above. The staves must therefore be written from the top down.
    ScanChordLengths lengthsAbove;
    for (int i = 0; i < staves; ++i) {
        ShowRhythms(music, i);
        if (file_.GetStaves()[static_cast<size_t>(i)].isSmall)
            music.GetStaveAt(i).SetSmall(true, building);
        ScanStaveWriter(music, file_, structure_, i, styles).Write(lengthsAbove);
        // The score is left unfinished here, and the caller has to drop it.
        if (!progress->SetPosition(i + 1)) return false;
    }
    LengthenOverfullBars(music);
    CreatePartsForInstrumentsWithoutParts(music, {}, building);
    ArrangeStaves(score);
    return true;
}
