#pragma once

#include "core/containers/listener_list.h"
#include "score/editable.h"
#include "score/parts/part_selection.h"

#include <cstdint>
#include <memory>
#include <vector>

class Bar;
class BarSpacing;
class BeamGroups;
class EditHistory;
class HouseStyle;
class InstrumentList;
class MusicCallback;
struct MusicExtras;
class MusicOptions;
class MusicParts;
class MusicSelectionList;
class MusicSummary;
class PartEditContext;
struct PlaybackData;
class ScoreTextSource;
class Stave;
class StaveBase;
class SystemStave;
class TimeSignature;

// A place in the score: a bar and a position in it.
struct BarPlace {
    int bar = 1;
    int16_t position = 0;
};

// The content of a score: its staves with their bars and items, what they share (bars, house style,
// engraving rules, parts, instruments), the selection, and the history of edits.
//
// Larger groups of members are classes of their own, reached through the getters. What commands and
// tools do to the music is in score/edits.
class Music : public Editable {
public:
    Music();
    ~Music() override;
    int TypeId() const override { return TypeCode::Music; }

    // Staves by index; the system stave has the number -1 and is not counted.
    static constexpr int kSystemStaveNumber = -1;
    int GetNumStaves() const { return static_cast<int>(staves_.size()); }
    Stave& GetStaveAt(int index) const { return *staves_[index]; }
    StaveBase& GetStave(int number) const;
    SystemStave& GetSystemStave() const { return *systemStave_; }
    int GetStaveNumber(const StaveBase& stave) const; // -1 for the system stave
    bool ContainsStave(const Stave& stave) const;
    const std::vector<std::shared_ptr<Stave>>& Staves() const { return staves_; }
    void InsertStave(std::shared_ptr<Stave> stave, int index, const EditContext& edit);
    void RemoveStave(Stave& stave, const EditContext& edit);
    // It stays in its parts.
    void MoveStave(Stave& stave, int index, const EditContext& edit);

    // Bars. Real bars have the indices 1 to GetNumBars(); entry 0 is a zero-length place before
    // them.
    static constexpr int kMostBars = 32766; // counted in 16 bits; edits name all bars by the last
    int GetNumBars() const { return GetNumBarEntries() - 1; }
    int GetNumBarEntries() const { return static_cast<int>(bars_.size()); }
    BarSpacing& GetScoreBar(int index) const { return *bars_[index]; }
    const std::vector<std::shared_ptr<BarSpacing>>& ScoreBars() const { return bars_; }
    int GetBarLength(int index) const;
    // As long as the last bar; in an empty score, what the time signature says.
    int GetLengthOfNewBars() const;
    // Positions in the whole score. Past the end, the bars that would be new count on.
    int32_t GetBarStartPosition(int index) const;
    BarPlace PositionToBar(int32_t position) const;
    void RecomputeBarStarts(int fromBar = 1);
    // 4/4 before the first time signature.
    const TimeSignature& GetTimeSignatureInForce(int barIndex) const;
    const BeamGroups& GetMeter(int barIndex) const;
    // Bars of a length, with a rest in every stave, before the one at the index. False for none;
    // throws MusicException, with nothing changed, when the score would get too many. Lines over
    // the place become longer or shorter with it. Edits of the user: see whole_bars.h.
    enum class Lines : bool { Follow, Stay };
    bool AddBars(int index, int count, int length, const EditContext& edit,
                 Lines lines = Lines::Follow);
    void DeleteBars(int first, int count, const EditContext& edit, Lines lines = Lines::Follow);
    // The shared side of the bars alone; the staves follow.
    void InsertScoreBars(int index, std::vector<std::shared_ptr<BarSpacing>> bars,
                         const EditContext& edit);
    void RemoveScoreBars(int first, int count, const EditContext& edit);

    // Text, line, pen, clef and note styles, stave types, symbols, note spacing.
    HouseStyle& GetHouseStyle() const { return *houseStyle_; }
    MusicOptions& GetEngravingRules() const { return *rules_; }

    InstrumentList& GetInstruments() const { return *instruments_; }
    MusicSummary& GetMusicSummary() const { return *summary_; }
    MusicExtras& GetExtras() const { return *extras_; }
    PlaybackData& GetPlaybackData() const { return *playback_; }
    // What texts get from the score: the font of their signs, and the values of wildcards.
    ScoreTextSource& GetTextSource() const { return *textSource_; }

    MusicSelectionList& GetSelectionList() const { return *selection_; }
    MusicParts& GetParts() const { return *parts_; }

    // What was edited, to be undone and redone. Edits are made between its Begin and End: see
    // ScopedEdit.
    EditHistory& GetHistory() const { return *history_; }
    // For the notes of tablature that have none in these bars. Those that sound together get one
    // each.
    void ChooseStrings(const std::vector<int>& bars, const EditContext& edit);
    // Brings the parts up to date with what the edit touched; the last step of every edit.
    void UpdatePartPositions(const EditContext& edit);

    // Observers are told of every edit, in the order in which they came.
    void AddCallback(MusicCallback& callback) { callbacks_.Add(callback); }
    void RemoveCallback(MusicCallback& callback) { callbacks_.Remove(callback); }
    void NotifyChanges(const EditContext& edit);
    void NotifySelectionChanged();
    void NotifyPartCreated(const EditContext& inPart);

    void Serialize(ScoreOutStream& stream) const override;
    // Fills a new music; when reading was stopped, it is incomplete and has to go.
    void Read(ScoreInStream& stream);
    // Lets a stream find what its objects refer to.
    void InstallWritingContext(ScoreOutStream& stream) const;

private:
    void ChooseMissingStrings(int barIndex, const EditContext& edit);
    bool ChooseMissingStrings(const Stave& stave, const PartSelection& part, int barIndex,
                              const EditContext& edit);
    void TellTextStylesStaveHeights();
    int RenumberBars(int from); // answers the first bar that begins elsewhere now
    void WriteLaterSections(ScoreOutStream& stream) const;
    void ReadBars(ScoreInStream& stream);
    void ReadStaves(ScoreInStream& stream);
    void ReadLaterSections(ScoreInStream& stream);

    // Items point at styles: these go last.
    std::unique_ptr<HouseStyle> houseStyle_;
    std::unique_ptr<MusicOptions> rules_;
    std::unique_ptr<MusicExtras> extras_;
    std::unique_ptr<PlaybackData> playback_;
    std::unique_ptr<MusicParts> parts_;
    std::vector<std::shared_ptr<BarSpacing>> bars_;
    std::vector<std::shared_ptr<Stave>> staves_;
    std::unique_ptr<SystemStave> systemStave_;
    std::unique_ptr<InstrumentList> instruments_;
    std::unique_ptr<MusicSummary> summary_;
    std::unique_ptr<ScoreTextSource> textSource_;
    std::unique_ptr<MusicSelectionList> selection_;
    ListenerList<MusicCallback> callbacks_;
    std::unique_ptr<EditHistory> history_; // goes first: its records refer to all the rest
};
