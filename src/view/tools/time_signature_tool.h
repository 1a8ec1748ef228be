#pragma once

#include "score/notes/beam_groups.h"
#include "score/signatures/time_signature.h"
#include "view/tools/placing_tool.h"

// Changes the time from a bar on. Music that is there can be written anew in the new bars.
class TimeSignatureTool : public PlacingTool {
public:
    struct Time {
        BeamGroups groups;
        String text; // with the codes of styled text
        TimeSignature::Symbol symbol = TimeSignature::Numbers;
        int pickUpLength = 0;    // of a bar before the first whole one; 0: none
        bool isAnnounced = true; // at the end of the system before it
    };
    TimeSignatureTool(const PartSelection& part, ToolOwner& owner, const Time& time);
    std::unique_ptr<Tool> Clone() const override {
        return std::make_unique<TimeSignatureTool>(*this);
    }

    void Place(const ToolTarget& target, ToolResult& result) override;

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    Time time_;
    enum class Answer { NotAsked, Rewrite, Keep };
    Answer answer_ = Answer::NotAsked; // about notes that are there
};
