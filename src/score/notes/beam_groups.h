#pragma once

#include <cstdint>
#include <vector>

class Bar;
class BarEditContext;
class NoteRest;
class ScoreInStream;
class ScoreOutStream;
class String;
enum class BeamSetting : uint8_t;

// The length of one note of a time signature's lower number.
int UnitDuration(int denominator);

// Which notes of a bar are beamed together, for one time signature. The groups are told for
// quavers, semiquavers and demisemiquavers, each counting notes of its own value; in the last two,
// subgroups say where the inner beams break.
class BeamGroups {
public:
    using Groups = std::vector<int>;
    enum Level { Quavers, SemiQuavers, DemiSemiQuavers, kLevels };

    // Groups as musicians expect them.
    explicit BeamGroups(int top = 4, int bottom = 4);
    // Of the lower number's own level; the others follow.
    BeamGroups(int top, int bottom, Groups groups);
    // Over 8, "3+3+2" is grouped as it says, "8" as musicians expect.
    static BeamGroups OfNumerator(const String& numerator, int bottom);

    int Top() const { return top_; }
    int Bottom() const { return bottom_; }
    int BarLength() const { return top_ * UnitDuration(bottom_); }
    const Groups& GetGroups(Level level) const { return groups_[level]; }
    const Groups& GetSubGroups(Level level) const { return subGroups_[level]; }
    // Of the lower number's level; i wraps round.
    Groups GetGroups() const;
    int GroupSizeAt(int i) const;
    // The same as lengths.
    std::vector<int> GetGroupLengths() const;

    void SetGroups(Groups groups);
    void SetLevel(Level level, Groups groups, Groups subGroups);
    // What a finer level has when nothing else is told: its groups follow from those of the level
    // above, its subgroups from its own groups.
    Groups DeriveGroups(Level level) const;
    Groups DeriveSubGroups(Level level) const;
    // False for lists that do not fill the bar, or subgroups that do not fit the groups.
    bool GroupsFillBar(const Groups& groups, Level level) const;
    static bool SubGroupsFitGroups(const Groups& groups, const Groups& subGroups);

    // "4,4". Numbers that are no group are left out.
    static String ToText(const Groups& groups);
    static Groups FromText(const String& text);

    // Bit i: beat i has three units, else two.
    uint16_t GetBeatGroupsMask() const;
    void SetFromBeatGroupsMask(uint16_t mask);

    bool AllowRestBeamAtGroupStartEnd() const { return allowRestBeamAtGroupStartEnd_; }
    void SetAllowRestBeamAtGroupStartEnd(bool on) { allowRestBeamAtGroupStartEnd_ = on; }
    bool AllowRestBeamOverGroupMiddle() const { return allowRestBeamOverGroupMiddle_; }
    void SetAllowRestBeamOverGroupMiddle(bool on) { allowRestBeamOverGroupMiddle_ = on; }
    bool UseSingleGroupWithinTuplets() const { return useSingleGroupWithinTuplets_; }
    // At a tuplet's edges a new beam starts, instead of a subgroup.
    bool SeparateTupletsFromAdjacentNotes() const { return separateTuplets_; }
    void SetSeparateTupletsFromAdjacentNotes(bool on) { separateTuplets_ = on; }

    // Whether the quaver group that holds the position lasts a half note.
    bool IsHalfNoteGroup(int position) const;
    // What the groups say about a note of a duration code at a position.
    BeamSetting EventFor(int durationCode, int position) const;
    // How a note-rest of the bar joins its neighbours; the plain form knows no tuplets.
    BeamSetting BeamSettingFor(const NoteRest& noteRest, const Bar& bar, bool plain = false) const;
    // The plain form, as if the note-rest lasted a quarter.
    BeamSetting BeamSettingAsQuarter(const NoteRest& noteRest, const Bar& bar) const;
    void ApplyBeamSetting(NoteRest& noteRest, const Bar& bar, const BarEditContext& context) const;

    bool operator==(const BeamGroups& other) const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

private:
    struct Event {
        BeamSetting setting;
        int position;
    };

    Level OwnLevel() const;
    Groups DefaultGroups() const;
    Groups Convert(const Groups& groups, bool subGroups, int from, int to) const;
    void RebuildEvents();
    BeamSetting AdjustForTuplets(BeamSetting setting, const NoteRest& noteRest,
                                 const Bar& bar) const;
    BeamSetting AdjustForNeighbours(BeamSetting setting, const NoteRest& noteRest,
                                    const Bar& bar) const;

    int top_;
    int bottom_;
    Groups groups_[kLevels];
    Groups subGroups_[kLevels]; // none for quavers
    std::vector<Event> events_[kLevels];
    bool allowRestBeamAtGroupStartEnd_ = false;
    bool allowRestBeamOverGroupMiddle_ = false;
    bool useSingleGroupWithinTuplets_ = false;
    bool separateTuplets_ = true;
};
