/*
 * Changes, stores and loads the settings a score is played by. One Fields template serves both
 * directions, so the order of the values in the file is laid down once. The setters made from
 * playing_options.inc record the old value before they change anything, and undo finds its way
 * back to the same setters by id. Reading starts from the initial values, takes what the file has
 * and then replaces some of them for files older than 8.10.
 */
#include "score/options/playing_options.h"

#include "score/housestyle/swing_stream.h"
#include "score/options/option_setters.h"

template <typename Stream, typename Self>
void ArticulationMark::Fields(Stream& stream, Self& self) {
    stream.UInt8(u"InstScaleLength", self.LengthPercent);
    stream.Float(u"InstDeltaVolume", self.VolumeChange);
    stream.Float(u"InstPauseLength", self.PauseLength);
    stream.SizedSection([&] {
        // Files before 2.8 hold no stress; PlayingOptions::Read fills it in for articulations 4 to
        // 6.
        if (stream.IsFrom(2, 8)) stream.Float(u"InstStressAmount", self.StressAmount);
    });
}

void ArticulationMark::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void ArticulationMark::Read(ScoreInStream& stream) {
    Fields(stream, *this);
}

// SetOption returns early when the value is the same, so such a call leaves no undo step and no
// notice.
#define OPTION(key, type, initial, id)                                                             \
    void PlayingOptions::Set##key(const type& value, const EditContext& edit) {                    \
        SetOption(*this, key##_, value, id, OptionNotice::Options, edit);                          \
    }
#include "score/options/playing_options.inc"

// Undoing is an ordinary change through the setter, so dialogs hear of it too. The ids in the list
// have to differ, or the case labels clash.
void PlayingOptions::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                         const BarEditContext& context) {
    switch (id) {
#define OPTION(key, type, initial, undoId)                                                         \
    case undoId:                                                                                   \
        return Set##key(FromPropertyValue<type>(value), context);
#include "score/options/playing_options.inc"
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

// Both switches must be on for a style above 0. Espressivo 2 then gives style 3; with either
// switch off the result is 0, whatever Espressivo holds.
int PlayingOptions::GetPerformanceStyle() const {
    return RandomVolumes_ && AccentBeams_ ? Espressivo_ + 1 : 0;
}

void PlayingOptions::SetPerformanceStyle(int style, const EditContext& edit) {
    constexpr int mostFree = 4;
    // Comes before the range check, so dialogs are told even when the style is refused or changes
    // nothing.
    edit.Changes().SetOptionsChanged(true);
    if (style < 0 || style > mostFree) return;
    // Style 0 needs a case of its own: 0 - 1 would become 255 in a uint8_t. Style 3 stores
    // Espressivo 2 and turns both switches on, which GetPerformanceStyle reads as 3 again.
    SetEspressivo(static_cast<uint8_t>(style == 0 ? 0 : style - 1), edit);
    SetRandomVolumes(style > 0, edit);
    SetAccentBeams(style > 0, edit);
}

template <typename Stream, typename Self>
void PlayingOptions::Fields(Stream& stream, Self& self) {
    stream.Float(u"DefaultVoiceVolume", self.DefaultVoiceVolume_);
    stream.UInt8(u"TremoloNoteLength", self.TremoloNoteLength_);
    stream.UInt8(u"SlurNoteLength", self.SlurNoteLength_);
    stream.UInt8(u"NormalNoteLength", self.NormalNoteLength_);
    stream.Float(u"ArpeggiateTime", self.ArpeggiateTime_);
    stream.UInt8(u"Espressivo", self.Espressivo_);
    stream.Bool(u"RandomVolumes", self.RandomVolumes_);
    stream.Bool(u"AccentBeams", self.AccentBeams_);
    stream.Float(u"GraceNoteDurationPerSu", self.GraceNoteDurationPerSu_);
    SwingId(stream, u"Swing", u"Swing", self.Swing_);
    stream.Records(u"Articulations", self.articulations_);
    stream.Bool(u"SendReverbData", self.SendReverbData_);
    stream.UInt8(u"AverageReverb", self.AverageReverb_);
    stream.Bool(u"SendPanData", self.SendPanData_);
    // The versions rise from step to step, and each return leaves just this section. A file of
    // version 6.2 ends after RubatoLevel, and the later settings keep their initial values. A new
    // setting belongs at the end with its own version, since a place further up would shift what
    // existing files hold.
    stream.SizedSection([&] {
        if (!stream.IsFrom(2, 8)) return;
        stream.Float(u"MinTremoloTime", self.MinTremoloTime_);
        stream.Bool(u"SendDetuneData", self.SendDetuneData_);
        if (!stream.IsFrom(3, 2)) return;
        stream.Bool(u"PlayRepeats", self.PlayRepeats_);
        stream.Bool(u"ShortenDotted", self.ShortenDotted_);
        stream.Bool(u"ResetControllers", self.ResetControllers_);
        stream.Bool(u"SendBankChangesMSB", self.SendBankChangesMSB_);
        stream.Bool(u"SendBankChangesLSB", self.SendBankChangesLSB_);
        stream.Bool(u"SendProgramChanges", self.SendProgramChanges_);
        stream.Bool(u"SwingAsShorthand", self.SwingAsShorthand_);
        if (!stream.IsFrom(5, 6)) return;
        stream.Int32(u"SoloState", self.SoloState_);
        stream.Int32(u"SoloedStave", self.SoloedStave_);
        stream.Int32(u"FirstStaveOnMixer", self.firstStaveOnMixer_);
        if (!stream.IsFrom(6, 2)) return;
        stream.UInt32(u"RubatoLevel", self.RubatoLevel_);
        if (!stream.IsFrom(6, 6)) return;
        stream.Float(u"MaxLengthAdjustment", self.MaxLengthAdjustment_);
        if (!stream.IsFrom(8, 18)) return;
        stream.Bool(u"DynamicsAffectAdjacentStaves", self.DynamicsAffectAdjacentStaves_);
        stream.UInt32(u"SpacesForMultistaveDynamics", self.SpacesForMultistaveDynamics_);
        if (!stream.IsFrom(8, 20)) return;
        stream.Bool(u"LiveMode", self.LiveMode_);
        if (!stream.IsFrom(8, 28)) return;
        stream.UInt32(u"FineLengthInBeats", self.FineLengthInBeats_);
        if (stream.IsFrom(10, 28)) stream.Bool(u"TiesBetweenVoices", self.TiesBetweenVoices_);
    });
}

void PlayingOptions::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void PlayingOptions::Read(ScoreInStream& stream) {
    *this = PlayingOptions();
    Fields(stream, *this);
    // From here on only files before 8.10 are treated. The steps go from newer to older files: one
    // of version 5.0 gets the changes for 7.14 and 6.2, but neither the swing nor the stress step.
    if (stream.IsFrom(8, 10)) return;

    // What the oldest files played by, and don't say.
    MinTremoloTime_ = PlayingOptions().MinTremoloTime_;
    // Articulations beyond the end of the list that was read are skipped.
    const auto change = [&](size_t articulation, auto value, auto ArticulationMark::*field) {
        if (articulation < articulations_.size()) articulations_[articulation].*field = value;
    };
    if (!stream.IsFrom(7, 14)) {
        change(4, 10.0F, &ArticulationMark::VolumeChange);
        change(4, uint8_t{150}, &ArticulationMark::LengthPercent);
    }
    // The three pauses change together or not at all. With 14 entries, change alone would still
    // set numbers 12 and 13.
    if (!stream.IsFrom(6, 2) && articulations_.size() > 14) {
        change(12, 2.0F, &ArticulationMark::PauseLength);
        change(13, 3.0F, &ArticulationMark::PauseLength);
        change(14, 1.5F, &ArticulationMark::PauseLength);
    }
    // These files don't say how swing is shown, so it follows from the preset that matches the
    // swing just read.
    if (!stream.IsFrom(3, 2))
        SwingAsShorthand_ = SwingPattern(GetSwingPresetIndex(Swing_)).GetSwingAsShorthand();
    // What follows is for files before 2.8; the two note lengths are replaced although the file
    // had values for them.
    if (stream.IsFrom(2, 8)) return;
    change(4, 0.4F, &ArticulationMark::StressAmount);
    change(5, 0.7F, &ArticulationMark::StressAmount);
    change(6, 1.0F, &ArticulationMark::StressAmount);
    SlurNoteLength_ = NormalNoteLength_ = 100;
}
