#pragma once

#include "core/text/text.h"
#include "score/parts/part_id_set.h"
#include "score/parts/part_map.h"

#include <cstdint>
#include <vector>

class EditContext;
class Instrument;
class Item;
class Music;
class Stave;
class StaveBase;
class String;

// The dynamic parts of a score: which exist, and which staves each of them shows. The full score
// (part -1) is one of them and shows all staves.
class MusicParts {
public:
    using StaveList = std::vector<Stave*>;

    explicit MusicParts(Music& music) : music_(music) {}

    // Always holds the full score.
    const PartIdSet& GetPartIds() const { return partIds_; }
    // Without the full score, by the first stave that they show; then the larger one first.
    std::vector<int32_t> GetPartsInScoreOrder() const;
    // Parts that an undo may bring back. Their values are not written to files.
    const PartIdSet& GetRemovedPartIds() const { return removedPartIds_; }

    // As it is read, in one line; empty for a full score without a name.
    String GetName(int32_t part) const;

    bool IsStaveInPart(int32_t part, const StaveBase& stave) const;
    const StaveList& GetPartStaves(int32_t part) const { return staves_.Get(part); }
    const PartMap<StaveList>& GetStaveLists() const { return staves_; }
    // The parts that show a stave; all of them for the system stave.
    PartIdSet GetPartsOfStave(const StaveBase& stave) const;

    // A new part of these staves, set up for players. Answers its id.
    int32_t Add(StaveList staves, const EditContext& edit);
    // Its staves and what it has of its own stay for an undo.
    void Remove(int32_t part, const EditContext& edit);
    // A part's own staves; the full score shows all.
    void SetStaves(int32_t part, StaveList staves, const EditContext& edit);
    // The edit's part gets a name of its own, which its pages show.
    void Rename(const String& name, const EditContext& edit);
    // Parts are called what their players are, unless they got names of their own.
    void FollowName(const Instrument& instrument, const EditContext& edit);
    // From every part. A part that shows nothing any more goes.
    void RemoveStave(Stave& stave, const EditContext& edit);

    // One of the texts that tell the name of a part on its pages.
    static bool IsNameText(const Item& item);

    // Without undo, while a score is built or read.
    void StorePartStaves(int32_t part, StaveList staves);

    // Music keeps the full score's list in step with its staves.
    void InsertScoreStave(Stave& stave, int index);
    void RemoveScoreStave(Stave& stave);

private:
    friend class PartListAction;
    friend class PartStavesAction;
    void Restore(int32_t part, const EditContext& edit);
    void StoreStaves(int32_t part, StaveList staves, const EditContext& edit);
    void SetUpRules(const EditContext& inPart);
    void AddNameTexts(const EditContext& edit);
    void Update(const EditContext& inPart);
    void UpdateName(const EditContext& inPart);
    void UseClefsOfPlayers(int32_t part);
    String MakeName(int32_t part) const;

    Music& music_;
    PartIdSet partIds_{kFullScore};
    PartIdSet removedPartIds_;
    PartMap<StaveList> staves_;
};
