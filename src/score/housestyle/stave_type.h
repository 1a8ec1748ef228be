#pragma once

#include "score/housestyle/pitch_map.h"
#include "score/housestyle/style_with_id.h"

#include <optional>
#include <vector>

// What a stave looks like and what is written on it.
class StaveType : public StyleWithId {
public:
    enum Kind : int32_t { Pitched, Percussion, Tab };
    enum StemMode : int32_t { StemsNormal, StemsUp, AllVoice1StemsUp, AllVoice1StemsDown };
    // Chromatic pitches of open strings in quarter tones, the lowest string first.
    using Tuning = std::vector<uint8_t>;

    int32_t Category = Pitched;
    uint8_t StaveLines = 5;
    int16_t StaveLineSeparation = 32; // lengths in 1/32 spaces
    int16_t BarlineDy = 0;            // how far barlines reach beyond the stave
    bool Default = false;
    bool Hiding = true; // empty staves may be hidden

    // What is shown.
    bool KeySignatures = true;
    bool Barlines = true;
    bool InitialClef = true;
    bool Bracket = true;
    bool InitBarline = true;
    bool BarRests = true;
    bool LegerLines = true;
    bool ShowRhythms = true; // stems, beams, rests and dots

    // Tablature.
    bool WhiteBehindTabNotes = false;
    bool AsNumbers = true; // otherwise letters
    bool NotesOnSpaces = false;
    bool DrawStemsBetweenTabChordNotes = false;

    // Stems and what sits on them.
    bool ArticulationsAbove = false;
    bool LevelBeams = false;
    bool StemsAboveOrBelowStave = false;
    int16_t NumBeamsToAllowOnExtendedStem = 3;
    int16_t ExtraGapToAllowOnExtendedStem = 14;
    bool ClipExtendedStemsInsideExtraGap = true;
    int32_t Stems = StemsNormal;

    StaveType() = default;
    StaveType(const StyleId& id, const String& name) : StyleWithId(id, name) {}
    int TypeId() const override { return TypeCode::StaveType; }

    // Also gives percussion its places and tablature its strings.
    void SetStaveLines(int lines);
    int Height() const { return StaveLines > 1 ? (StaveLines - 1) * StaveLineSeparation : 0; }
    // y: from the middle of the stave. Ledger lines are none of its own.
    bool HasLineAt(int y) const;

    enum class RestPlace { Ordinary, UpperVoice, LowerVoice };
    // How far a rest stands from the middle line. The index of the duration is 10 for a semibreve.
    int RestOffset(int durationIndex, RestPlace place) const;

    bool IsTab() const { return Category == Tab; }
    // Null for staves that are not fretted.
    const Tuning* GetTuning() const { return IsTab() ? &pitches_ : nullptr; }
    const Tuning& GetDiatonicTuning() const { return diats_; }
    void SetTuning(const Tuning& pitches, const Tuning& diats);

    // Null unless it is a percussion stave.
    const PitchMap* GetPitchMap() const { return pitchMap_ ? &*pitchMap_ : nullptr; }
    void SetPitchMap(const PitchMap& map) { pitchMap_ = map; }

    void RemapStyles(const StyleMapper& mapper) override;

    String IdPrefix() const override;
    // An entry that has an identifier keeps it.
    void MakeUserId(int32_t number) override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);

    Tuning pitches_;
    Tuning diats_;
    std::optional<PitchMap> pitchMap_;
};
