#pragma once

#include "score/bit_mask192.h"
#include "view/tools/tool.h"

class StaveBase;

// What differs between the tools that place an object: texts of the resources by their numbers, and
// how a click finds its place.
struct PlacingToolTraits {
    int command;
    int name;
    int prompt;
    int edit; // the name of the step that can be undone
    Snap snap;
    bool needsStaves = true; // says so in a score without any
};

// The base of the tools that place one object: a click finds its place, and one edit puts it there.
class PlacingTool : public Tool {
public:
    String GetPrompt(const Score* score) const override;
    std::optional<FoundPlace> FindPlace(const ToolClick& click) const override;
    void OnScoreClick(const ToolClick& click, ToolResult& result) override;
    void Place(const ToolTarget& target, ToolResult& result) override;

    // The bar for objects that stand at its start: that of a click, else the one after what is
    // selected. A passage that begins with a bar, a selected barline or time mean that very bar.
    static int GetBarAtStart(const ToolTarget& target);

protected:
    // Without a score the tool serves any.
    PlacingTool(const PartSelection& part, ToolOwner& owner, const Score* score,
                const PlacingToolTraits& traits);

    struct Placed {
        Item* item = nullptr; // a drag that follows moves it
        int message = 0;      // for the user: why there is none
    };
    virtual Placed PlaceItem(const ToolTarget& target, const EditContext& edit) = 0;
    virtual Snap GetSnap() const { return traits_.snap; }

    static StaveBase& GetStave(const ToolTarget& target);
    // The place of a click; at the selection, the place after the selected note.
    static BarPlace GetPlaceAfterNote(const ToolTarget& target, const EditContext& edit);
    // A click leaves the object where it is, unless its type always has its own offsets.
    static Item* Add(const ToolTarget& target, StaveBase& stave, int bar,
                     std::shared_ptr<Item> item, const EditContext& edit,
                     const BitMask192& selected = BitMask192(0));

private:
    bool HasStaves(const Score& score) const; // tells the user if not

    const PlacingToolTraits& traits_;
};
