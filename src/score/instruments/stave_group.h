#pragma once

#include "score/editable.h"

#include <memory>
#include <vector>

class EditContext;
class Stave;

// Staves that belong together, from the top: under a bracket, or with barlines that run through all
// of them. The music owns the staves.
class StaveGroup : public Editable {
public:
    using Staves = std::vector<Stave*>;

    const Staves& GetStaves() const { return staves_; }
    int GetNumStaves() const { return static_cast<int>(staves_.size()); }
    bool IsEmpty() const { return staves_.empty(); }
    int IndexOf(const Stave& stave) const; // the number of staves when it is not in the group
    bool Contains(const Stave& stave) const { return IndexOf(stave) < GetNumStaves(); }

    void InsertStaveAtIndex(Stave& stave, int index, const EditContext& edit);
    void InsertFirst(Stave& stave, const EditContext& edit) { InsertStaveAtIndex(stave, 0, edit); }
    // At the top when the other stave is not in the group; InsertBefore: at the bottom.
    void InsertAfter(Stave& stave, const Stave& other, const EditContext& edit);
    void InsertBefore(Stave& stave, const Stave& other, const EditContext& edit);
    void AppendAll(const StaveGroup& other, const EditContext& edit);
    void RemoveStave(Stave& stave, const EditContext& edit);

    // Whether the group means nothing any more and can go.
    virtual bool IsRedundant() const { return IsEmpty(); }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

protected:
    StaveGroup() = default;
    explicit StaveGroup(Stave& first) : staves_{&first} {}

    virtual void WriteSettings(ScoreOutStream&) const {}
    virtual void ReadSettings(ScoreInStream&) {}

private:
    Staves staves_;
};

enum class BracketType : uint8_t { Bracket, Brace, SubBracket };

// A bracket at the left of every system.
class Bracket : public StaveGroup {
public:
    Bracket() = default;
    Bracket(BracketType type, Stave& first) : StaveGroup(first), type_(type) {}
    int TypeId() const override { return TypeCode::Bracket; }

    BracketType GetBracketType() const { return type_; }
    // Takes the stave out, and those below it into a bracket of their own.
    std::unique_ptr<Bracket> SplitAt(Stave& stave, const EditContext& edit);
    bool IsRedundant() const override;

protected:
    void WriteSettings(ScoreOutStream& stream) const override;
    void ReadSettings(ScoreInStream& stream) override;

private:
    BracketType type_ = BracketType::Bracket;
};

// Staves whose barlines are joined.
class Barline : public StaveGroup {
public:
    Barline() = default;
    explicit Barline(Stave& first) : StaveGroup(first) {}
    int TypeId() const override { return TypeCode::Barline; }
};

// The first group of a list that contains the stave; null when there is none.
template <typename Groups>
auto FindContaining(const Groups& groups, const Stave& stave) {
    for (const auto& group : groups)
        if (group->Contains(stave)) return group.get();
    return decltype(groups.begin()->get()){};
}
