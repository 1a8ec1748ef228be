/*
 * Gathers guitar frames for a chord from the score, a default library, a chosen library and
 * computed shapes. The settings switch each source on or off, and the order of the calls in
 * Generate is the order of the results. Loaded libraries and the score's frames are kept between
 * calls, so asking again costs less.
 */
#include "components/vlm_chord_generator.h"

#include "components/chord_library_settings.h"
#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"

using Respell = ChordDiagramLibrary::Respell;

VlmChordGenerator::VlmChordGenerator(const Music& music, ScoreFrames place)
    : ChordShapeGenerator(music), place_(place) {}

VlmChordGenerator::~VlmChordGenerator() = default;

const GuitarFrameList& VlmChordGenerator::Generate(const ChordName& chord, StaveType& type) {
    const ChordLibrarySettings& settings = GetChordLibrarySettings();
    const HouseStyle& house = GetMusic().GetHouseStyle();
    // Comes before the check of the chord, so an invalid one gives an empty list and not the
    // shapes of the call before.
    ClearResults();
    if (!chord.IsValid()) return GetResults();
    if (settings.showScore && place_ == ScoreFrames::First) AddScoreFrames(chord, type);
    if (settings.showDefault)
        GetLibrary(defaultLibrary_, ChordDiagramLibrary::GetDefaultName())
            .FindDiagrams(chord, type, house, Respell::Yes, Results());
    if (settings.showLib && settings.libName.IsNotEmpty())
        GetLibrary(library_, settings.libName)
            .FindDiagrams(chord, type, house, Respell::No, Results());
    if (settings.showAuto) AddComputedShapes(chord, type);
    if (settings.showScore && place_ == ScoreFrames::Last) AddScoreFrames(chord, type);
    return GetResults();
}

// Libraries are read when they are first needed, and again after somebody changed one.
const ChordDiagramLibrary&
VlmChordGenerator::GetLibrary(std::unique_ptr<ChordDiagramLibrary>& library, const String& name) {
    if (libraryChangeCount_ != ChordDiagramLibrary::GetChangeCount()) {
        libraryChangeCount_ = ChordDiagramLibrary::GetChangeCount();
        library_.reset();
    }
    // The name is compared too, since another library can be chosen in the settings between two
    // calls.
    if (!library || library->GetName() != name) {
        library = std::make_unique<ChordDiagramLibrary>();
        library->Load(name);
    }
    return *library;
}

void VlmChordGenerator::FindScoreFrames() {
    const uint32_t now = GetMusic().GetHistory().GetChangeCount();
    // An unset count equals no number, so the first call searches the score even when its history
    // stands at 0.
    if (scoreChangeCount_ == now) return;
    scoreChangeCount_ = now;
    scoreFrames_.clear();
    for (const auto& stave : GetMusic().Staves())
        for (int bar = 0; bar < GetMusic().GetNumBarEntries(); ++bar)
            for (const Item* item : stave->GetBarAt(bar)->Items())
                if (item->TypeId() == TypeCode::GuitarFrame)
                    scoreFrames_.push_back(std::static_pointer_cast<const GuitarFrame>(
                        stave->GetBarAt(bar)->Items().Share(item)));
}

void VlmChordGenerator::AddScoreFrames(const ChordName& chord, StaveType& type) {
    FindScoreFrames();
    for (const auto& frame : scoreFrames_) {
        const StaveType* const its = frame->GetStaveType();
        // Tunings are compared by value, so a frame from another stave counts when that stave's
        // type is tuned the same. Frames without a fretted string are passed over.
        if (!(frame->GetChord() == chord) || !its || !its->GetTuning() || !type.GetTuning() ||
            *its->GetTuning() != *type.GetTuning() || frame->GetFrettedStrings().empty())
            continue;
        // A new frame, because it must refer to the caller's type, and because results can be
        // changed through EditResults while the score's own frame stays as it is.
        auto copy = std::make_shared<GuitarFrame>(&type, chord, GetMusic().GetHouseStyle());
        copy->SetStrings(frame->GetStrings());
        if (frame->HasCustomChordName()) copy->SetCustomChordName(frame->GetChordName().GetText());
        copy->SetFingerings(frame->GetFingerings());
        copy->SetShowsFingerings(frame->ShowsFingerings());
        Results().Add(std::move(copy));
    }
}
