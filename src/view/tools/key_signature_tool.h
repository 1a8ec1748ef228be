#pragma once

#include "score/signatures/keys.h"
#include "view/tools/placing_tool.h"

// Changes the key: of all staves, or of one.
class KeySignatureTool : public PlacingTool {
public:
    struct Key {
        int sharps = 0; // negative for flats; kOpenKey for none at all
        bool isMajor = true;
        bool hasDoubleBarline = true; // before it
        bool isForOneStave = false;
    };
    KeySignatureTool(const PartSelection& part, ToolOwner& owner, const Key& key);
    std::unique_ptr<Tool> Clone() const override {
        return std::make_unique<KeySignatureTool>(*this);
    }

protected:
    Placed PlaceItem(const ToolTarget& target, const EditContext& edit) override;

private:
    Key key_;
};
