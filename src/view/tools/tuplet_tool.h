#pragma once

#include "score/signatures/tuplet.h"
#include "view/tools/placing_tool.h"

// Makes a tuplet of the notes from a place on.
class TupletTool : public PlacingTool {
public:
    struct Ratio {
        int notes = 3;
        int inTimeOf = 2;
        Tuplet::NumberFormat format = Tuplet::NumberFormat::Left;
        Tuplet::BracketMode bracket = Tuplet::BracketMode::Automatic;
        bool hasFixedSpan = false;
    };
    TupletTool(const PartSelection& part, ToolOwner& owner, const Ratio& ratio);

    // So many notes usually stand in the time of: 2 for 3, 3 for 2, 4 for 5 to 7 ... 0: none.
    static int GetUsualTime(int notes);
    // What the user chose last; tuplets that are made by a key look the same.
    static Ratio& LastRatio();
    // Null when nothing begins there, or there is no room.
    static Tuplet* MakeTuplet(Bar& bar, int16_t position, uint8_t voice, const Ratio& ratio,
                              const ToolOwner& owner, const EditContext& edit);
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<TupletTool>(*this); }

    void OnScoreClick(const ToolClick& click, ToolResult& result) override;

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    Ratio ratio_;
};
