/*
 * Turns a guitar frame into a tree node and back, and compares two such nodes.
 * MakeChordDiagramNode writes the chord, the tuning and one pitch and one state for each string;
 * ReadChordDiagram builds a frame from them, but only for a stave type with the same tuning. The
 * byte lists belong together by index: entry i of each is about string i.
 */
#include "score/chords/chord_diagram_node.h"

#include "core/tree/tree_node.h"
#include "score/chords/guitar_frame.h"

#include <algorithm>

namespace {

using Bytes = std::vector<uint8_t>;

// Writing, comparing and reading all find the values by these labels. A node stored under another
// label would read as if the value were missing.
constexpr const WChar* kRoot = u"Root";
constexpr const WChar* kType = u"Type";
constexpr const WChar* kBass = u"Bass";
constexpr const WChar* kTuning = u"Tuning";
constexpr const WChar* kStretch = u"Stretch";
constexpr const WChar* kPitches = u"StringPitches";
constexpr const WChar* kStates = u"StringStates";
constexpr const WChar* kUsesName = u"UseCustomName";
constexpr const WChar* kName = u"CustomName";
constexpr const WChar* kShowsFingerings = u"ShowFingerings";
constexpr const WChar* kFingerings = u"Fingerings";

void AddBytes(TreeNode& node, const WChar* label, const Bytes& bytes) {
    node.AddChild(label)->SetBytes(bytes.data(), bytes.size());
}

Bytes ReadBytes(const TreeNode& node, const WChar* label) {
    const TreeNode* const child = node.FindChild(label);
    // A missing child and one with no bytes look the same to the caller.
    return child ? child->ValueAsBytes() : Bytes();
}

} // namespace

std::unique_ptr<TreeNode> MakeChordDiagramNode(const GuitarFrame& frame) {
    Bytes pitches;
    Bytes states;
    for (const FrameString& string : frame.GetStrings()) {
        // A string that isn't played still gets an entry, so that the later ones keep their index.
        pitches.push_back(string.IsPlayed() ? string.chrom2 : 0);
        states.push_back(string.fretState);
    }
    const StaveType* const type = frame.GetStaveType();
    // A frame without a stave type, or with a type that has no tuning, is written with an empty
    // tuning.
    const StaveType::Tuning* const tuning = type ? type->GetTuning() : nullptr;

    auto node = std::make_unique<TreeNode>(u"Diagram"_s);
    node->AddChild(kRoot, int32_t{frame.GetChord().GetRoot()});
    node->AddChild(kType, int32_t{frame.GetChord().GetQuality()});
    node->AddChild(kBass, int32_t{frame.GetChord().GetBass()});
    AddBytes(*node, kTuning, tuning ? *tuning : Bytes());
    // Always 0 here, and ReadChordDiagram doesn't ask for it, but the comparison does.
    node->AddChild(kStretch, int32_t{0});
    AddBytes(*node, kPitches, pitches);
    AddBytes(*node, kStates, states);
    const bool hasName = frame.HasCustomChordName();
    node->AddChild(kUsesName, hasName);
    node->AddChild(kName, hasName ? frame.GetChordName().GetText() : String());
    node->AddChild(kShowsFingerings, frame.ShowsFingerings());
    node->AddChild(kFingerings, frame.GetFingerings());
    return node;
}

bool AreSameChordDiagrams(const TreeNode& a, const TreeNode& b) {
    // The two switches, for the custom name and for showing fingerings, are left out: diagrams
    // that differ only in whether fingerings are shown count as the same.
    constexpr const WChar* compared[] = {kRoot,    kType,   kBass, kTuning,    kStretch,
                                         kPitches, kStates, kName, kFingerings};
    return std::all_of(std::begin(compared), std::end(compared), [&](const WChar* label) {
        return a.GetString(label) == b.GetString(label);
    });
}

ChordName ReadChordOfDiagram(const TreeNode& diagram) {
    // Passed as the fallback for each number the node doesn't have.
    constexpr int none = -1;
    return ChordName(diagram.GetInt(kRoot, none), diagram.GetInt(kType, none),
                     diagram.GetInt(kBass, none));
}

std::shared_ptr<GuitarFrame> ReadChordDiagram(const TreeNode& diagram, StaveType& type,
                                              const HouseStyle& house) {
    const StaveType::Tuning* const tuning = type.GetTuning();
    // The pitches belong to the open strings they were written for, so the tuning has to match
    // byte for byte. Otherwise, or when the type has none, the caller gets null.
    if (!tuning || ReadBytes(diagram, kTuning) != *tuning) return nullptr;
    auto frame = std::make_shared<GuitarFrame>(&type, ReadChordOfDiagram(diagram), house);
    const Bytes pitches = ReadBytes(diagram, kPitches);
    const Bytes states = ReadBytes(diagram, kStates);
    // The shortest list sets the limit, so lists of 6, 6 and 4 entries set at most four strings
    // and nothing is read past an end.
    const size_t strings = std::min({tuning->size(), pitches.size(), states.size()});
    // With an open string of 40, a pitch of 43 is set, while the 0 of an unplayed string is passed
    // over and leaves that string as the new frame had it. States beyond UnderBarre are passed
    // over too.
    for (size_t i = 0; i < strings; ++i)
        // Nothing below the open string can be played on it.
        if (states[i] <= FrameString::UnderBarre && pitches[i] >= (*tuning)[i])
            frame->SetString(static_cast<int>(i), {pitches[i], states[i]});
    // Without the switch no custom name is set, even if the node holds a text for it.
    if (diagram.GetBool(kUsesName)) frame->SetCustomChordName(diagram.GetString(kName));
    frame->SetFingerings(diagram.GetString(kFingerings));
    frame->SetShowsFingerings(diagram.GetBool(kShowsFingerings));
    return frame;
}
