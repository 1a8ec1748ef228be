/*
 * Collects the strings of a staff, from a file's element or from a usual guitar or bass tuning,
 * and turns them into a change of stave type. With two strings or more, CreateItem takes a
 * tablature type of that tuning from the house style, or adds one to it. With fewer, only a node
 * from OfPitches makes a change, back to the pitched stave of five lines.
 */
#include "exchange/musicxml/nodes/staff_details_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/pitch_reading.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/signatures/stave_type_change.h"

#include <algorithm>
#include <map>

StaffDetailsNode::StaffDetailsNode(const XMLNode& element)
    : lines_(element.GetIntOf(u"staff-lines", 5)),
      showsLetters_(element.GetAttribute(u"show-frets") == u"letters") {
    staff = std::max(element.GetAttribute(u"number").ToInt(), 1);
    // The map sorts the tunings by line, so the strings are added in that order however the file
    // has them. Of two tunings for one line the later stays.
    std::map<int, const XMLNode*> strings;
    for (const auto& child : element.GetChildren())
        if (child->Is(u"staff-tuning")) strings[child->GetAttribute(u"line").ToInt()] = child.get();
    for (const auto& [line, tuning] : strings)
        AddString(ReadStep(tuning->GetTextOf(u"tuning-step"), tuning->GetIntOf(u"tuning-octave")),
                  ReadAlteration(tuning->GetFloatOf(u"tuning-alter")));
}

StaffDetailsNode::StaffDetailsNode(const MeasureItemNode& clef, int lines) : lines_(lines) {
    staff = clef.staff;
}

std::unique_ptr<StaffDetailsNode> StaffDetailsNode::OfGuitar(const MeasureItemNode& clef,
                                                             int lines) {
    // Any count but 4 becomes 6, so the loop below stays within the six rows of the table.
    std::unique_ptr<StaffDetailsNode> node(new StaffDetailsNode(clef, lines == 4 ? 4 : 6));
    const struct {
        const WChar* letter;
        int octave;
    } guitar[] = {{u"E", 2}, {u"A", 2}, {u"D", 3}, {u"G", 3}, {u"B", 3}, {u"E", 4}};
    // Four lines take the first four rows an octave lower: E2, A2, D3, G3 become E1, A1, D2, G2.
    for (int i = 0; i < node->lines_; ++i)
        node->AddString(ReadStep(guitar[i].letter, guitar[i].octave - (node->lines_ == 4)), 0);
    return node;
}

std::unique_ptr<StaffDetailsNode> StaffDetailsNode::OfPitches(const MeasureItemNode& clef) {
    // Without strings the node is not tuned, which lets CreateItem come to endsTablature_.
    std::unique_ptr<StaffDetailsNode> node(new StaffDetailsNode(clef, 0));
    node->endsTablature_ = true;
    return node;
}

void StaffDetailsNode::AddString(int step, int alteration) {
    // Both lists grow together: one index means the same string in each.
    steps_.push_back(static_cast<uint8_t>(step));
    pitches_.push_back(static_cast<uint8_t>(NaturalPitch(step) + alteration));
}

StaveType* StaffDetailsNode::ChooseStaveType(HouseStyle& styles) const {
    constexpr bool kShowsRhythms = false;
    StyleTable<StaveType>& types = styles.StaveTypes();
    // Looks before it adds, so that staves of one tuning can share a type.
    if (StaveType* const known = FindTab(types, pitches_, kShowsRhythms, !showsLetters_))
        return known;
    const StaveType* const model = FindStandardGuitarTab(types);
    if (!model) return nullptr;
    auto type = std::make_unique<StaveType>(*model);
    type->SetName(u"MusicXML 1");
    type->MakeDerivedUserId(types.GetNextUserNumber());
    type->SetCompulsory(false);
    types.MakeNameUnique(*type);
    // Counted from the strings, not from lines_, which the file gives separately and may not
    // agree.
    type->SetStaveLines(static_cast<int>(pitches_.size()));
    type->SetTuning(pitches_, steps_);
    type->ShowRhythms = kShowsRhythms;
    type->AsNumbers = !showsLetters_;
    type->Default = false;
    return types.Add(std::move(type));
}

std::shared_ptr<Item> StaffDetailsNode::CreateItem(ItemTarget& target) const {
    HouseStyle& styles = target.music.GetHouseStyle();
    StaveType* const type = IsTuned()        ? ChooseStaveType(styles)
                            : endsTablature_ ? styles.StaveTypes().Find(StyleIds::StafftypePitched5)
                                             : nullptr;
    if (!type) return nullptr;
    return std::make_shared<StaveTypeChange>(type, target.MoveToBarEdge(position));
}
