#pragma once

#include "score/parts/part_map.h"
#include "score/undo/shared_list.h"

#include <memory>

// Groups of staves: those of the full score, and of the parts that have some of their own.
template <typename Group>
class PartGroups {
public:
    using List = SharedList<Group>;

    PartGroups() : lists_(std::make_shared<List>()) {}

    List& Get(int32_t part) const { return *lists_.Get(part); }
    // For an edit: a part gets copies of the score's by it, as its own.
    List& Edit(const EditContext& edit) {
        if (!lists_.HasOverride(edit.part)) SetOwn(edit.part, CopyOfScore(), edit);
        return Get(edit.part);
    }
    // The group that an edit changes where this one is shown.
    Group& Edit(Group& shown, const EditContext& edit) {
        const int place = Get(edit.part).IndexOf(shown);
        return place < 0 ? shown : Edit(edit)[place];
    }

    template <typename Call>
    void ForEachList(Call call) const {
        call(*lists_.Default());
        for (const auto& own : lists_.Overrides())
            call(*own.value);
    }
    const PartMap<std::shared_ptr<List>>& GetLists() const { return lists_; }
    // Null: the part has the score's.
    void SetOwn(int32_t part, std::shared_ptr<List> list, const EditContext& edit) {
        edit.Changes().RedrawAllStaves();
        if (edit.IsRecording())
            edit.AddAction(std::make_unique<OwnListAction>(
                *this, part, lists_.HasOverride(part) ? lists_.Get(part) : nullptr));
        if (list)
            lists_.Override(part) = std::move(list);
        else
            lists_.RemoveOverride(part);
    }

private:
    class OwnListAction : public Action {
    public:
        OwnListAction(PartGroups& groups, int32_t part, std::shared_ptr<List> old)
            : Action(Kind::Changed), groups_(groups), part_(part), old_(std::move(old)) {}
        void Undo(const EditContext& context) override { groups_.SetOwn(part_, old_, context); }

    private:
        PartGroups& groups_;
        int32_t part_;
        std::shared_ptr<List> old_;
    };

    std::shared_ptr<List> CopyOfScore() const {
        auto copy = std::make_shared<List>();
        for (const auto& group : *lists_.Default())
            copy->Append(std::make_shared<Group>(*group), EditContext());
        return copy;
    }

    PartMap<std::shared_ptr<List>> lists_;
};
