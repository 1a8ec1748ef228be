// Chord diagrams as trees: files that tell importers what the characters of a chord font stand for
// hold them so.
#include "core/tree/tree_node.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_lookup.h"

#include <algorithm>

namespace {

constexpr const WChar* kStandardGuitar = u"Standard guitar";

// FromTreeNode finds the style again by this id, through FindTextStyle, so the labels here and
// there have to agree.
void AddText(TreeNode& node, const WChar* label, const StyledString& text) {
    TreeNode& child = *node.AddChild(label);
    const TextStyle* const style = text.GetTextStyle();
    child.AddChild(u"TextStyle", style ? style->GetId().Text() : String());
    child.AddChild(u"Text", text.GetText());
}

// Falls back on the usual style's id where the node names none. The result can be null, which
// FromTreeNode checks.
TextStyle* FindTextStyle(const TreeNode& node, const WChar* label, const StyleId& usual,
                         const HouseStyle& house) {
    const TreeNode* const text = node.FindChild(label);
    return house.TextStyles().Find(StyleId(TreeNode::GetString(text, u"TextStyle", usual.Text())));
}

} // namespace

// The labels are the format that FromTreeNode reads, odd ones such as temp included. The strings
// go in without numbers: their order alone tells which is which.
std::unique_ptr<TreeNode> GuitarFrame::ToTreeNode() const {
    auto node = std::make_unique<TreeNode>();
    node->AddChild(u"StaveTypeIndex", type_ ? type_->GetName() : String());
    TreeNode& strings = *node->AddChild(u"temp");
    for (const FrameString& string : strings_) {
        TreeNode& child = *strings.AddChild(String());
        child.AddChild(u"Type", u"FrameString");
        child.AddChild(u"Chrom2", int32_t{string.chrom2});
        child.AddChild(u"FretState", int32_t{string.fretState});
    }
    AddText(*node, u"ChordName", chordName_);
    AddText(*node, u"FretNumber", fretNumber_);
    node->AddChild(u"ShowName", showName_);
    node->AddChild(u"LowestFret", static_cast<int32_t>(lowestFret_));
    node->AddChild(u"ShowFrame", showFrame_);
    return node;
}

// Gives null if the stave type or a text style is not found in this house style, or if the root of
// the chord's name is not recognised. The chord itself comes from the text of ChordName.
std::shared_ptr<GuitarFrame> GuitarFrame::FromTreeNode(const TreeNode& node,
                                                       const HouseStyle& house) {
    const String typeName = node.GetString(u"StaveTypeIndex", kStandardGuitar);
    // The standard guitar is also what a node without a type gets, and it has a lookup of its own
    // instead of one by name.
    StaveType* const type = typeName.Equals(kStandardGuitar)
                                ? FindStandardGuitarTab(house.StaveTypes())
                                : house.StaveTypes().FindByName(typeName);
    TextStyle* const nameStyle =
        FindTextStyle(node, u"ChordName", StyleIds::TextStaffSpaceChordsymbol, house);
    TextStyle* const numberStyle =
        FindTextStyle(node, u"FretNumber", StyleIds::TextStaffSpaceFretnumbers, house);
    const ChordName chord(TreeNode::GetString(node.FindChild(u"ChordName"), u"Text", String()));
    if (!type || !nameStyle || !numberStyle || !chord.IsRootRecognised()) return nullptr;

    auto frame = std::make_shared<GuitarFrame>(type, chord, house);
    frame->chordName_.SetTextStyle(nameStyle);
    frame->fretNumber_.SetTextStyle(numberStyle);
    frame->showName_ = node.GetBool(u"ShowName");
    frame->showFrame_ = node.GetBool(u"ShowFrame", true);
    // Raised to 1 before the cast, as a negative number would become a huge unsigned one.
    frame->lowestFret_ = static_cast<uint32_t>(std::max(node.GetInt(u"LowestFret", 1), 1));
    const TreeNode* const strings = node.FindChild(u"temp");
    // The smaller of the two counts, so strings that the stave type lacks are ignored, and strings
    // that the tree lacks stay as the constructor left them.
    const int count = strings ? std::min(strings->ChildCount(), frame->GetNumStrings()) : 0;
    for (int i = 0; i < count; ++i) {
        const int state = strings->GetChild(i)->GetInt(u"FretState");
        // Other states are not passed on: such a string keeps what the constructor gave it.
        if (state != FrameString::Played && state != FrameString::UnderBarre) continue;
        frame->SetString(i, {static_cast<uint8_t>(strings->GetChild(i)->GetInt(u"Chrom2")),
                             static_cast<uint8_t>(state)});
    }
    return frame;
}
