/*
 * Keeps one library of chord diagrams in memory as a tree with a child for each diagram. Load
 * fills the tree, Add and Remove change it there, and nothing reaches the disk before Save.
 * FindDiagrams compares chord names in the tree and makes frames of those that match. The default
 * library is recognised by its name, which is what protects it from changes.
 */
#include "components/chord_diagram_library.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/text/text_functions.h"
#include "core/tree/tree_node.h"
#include "score/chords/chord_diagram_node.h"
#include "score/chords/guitar_frame.h"
#include "score/chords/guitar_frame_list.h"
#include "texts/chord_diagrams.h"
#include "texts/files.h"

namespace {

// Shared by all libraries, so an object that keeps one loaded also notices what another object
// saves or deletes.
uint32_t changeCount = 0;

String WithoutMark(const String& name) {
    String plain = name;
    StripAfterMarker(plain);
    return plain;
}

// What a chord is stored as in the default library.
ChordName RespellChord(const ChordName& chord) {
    constexpr int changes[][2] = {
        {1, 2}, {4, 5}, {9, 8}, {11, 12}, {14, 15}}; // C sharp: D flat ...
    constexpr int firstTwin = 42; // these write the types 37 to 41 in another way
    constexpr int lastTwin = 46;
    constexpr int distance = 5;

    int root = chord.GetRoot();
    // D sharp, 4, becomes 5. The pair 9 and 8 goes down where the others go up.
    for (const auto& [from, to] : changes)
        if (chord.GetRoot() == from) root = to;
    const int type = chord.GetQuality();
    // Type 44, for instance, is looked up as 39.
    const bool isTwin = type >= firstTwin && type <= lastTwin;
    // A chord without a bass of its own has its root there, which must change along: 4 over 4
    // becomes 5 over 5. A real bass keeps its spelling: 4 over 11 becomes 5 over 11.
    const bool hasOwnBass = chord.GetBass() != chord.GetRoot();
    return ChordName(root, isTwin ? type - distance : type, hasOwnBass ? chord.GetBass() : root);
}

} // namespace

uint32_t ChordDiagramLibrary::GetChangeCount() {
    return changeCount;
}

ChordDiagramLibrary::ChordDiagramLibrary() : components_(ComponentKind::ChordShapes) {
    components_.Rescan();
}

ChordDiagramLibrary::~ChordDiagramLibrary() = default;

String ChordDiagramLibrary::GetDefaultName() {
    return ResId(Texts::DefaultChordLibrary).GetString();
}

void ChordDiagramLibrary::SetName(const String& name) {
    name_ = WithoutMark(name);
}

std::vector<String> ChordDiagramLibrary::ListLibraries() const {
    std::vector<String> names;
    for (const ComponentName& library : components_.ListComponents())
        if (!library.name.EqualsNoCase(GetDefaultName()))
            names.push_back(components_.IsUserComponent(library) ? library.name + LoadResString()
                                                                 : library.name);
    return names;
}

bool ChordDiagramLibrary::Exists(const String& name) const {
    return components_.Exists(WithoutMark(name));
}

// The name is taken over even when loading fails, and the diagrams from before are gone then.
bool ChordDiagramLibrary::Load(const String& name) {
    SetName(name);
    root_ = components_.LoadComponentTree(name_);
    return root_ != nullptr;
}

bool ChordDiagramLibrary::Save() {
    if (IsDefault() || name_.IsEmpty()) return false;
    const TreeNode empty;
    const TreeNode& tree = root_ ? *root_ : empty;
    // Counted before writing, so a failed attempt changes the number too; at worst others load
    // again without need.
    ++changeCount;
    ComponentName name(name_);
    const bool isSaved =
        components_.IsUserComponent(name)
            ? components_.SaveComponentTree(name, tree)
            : components_.CreateComponent(name, tree, VellomarComponentManager::IfExists::Replace);
    if (!isSaved) ShowMessage(String(ResId(Texts::CannotChangeOnDisk), name_));
    return isSaved;
}

// The number is added to the first name, so Jazz becomes Jazz (2) and then Jazz (3), not Jazz (2)
// (3). A name that is free stays, and the default one counts as taken.
void ChordDiagramLibrary::MakeNameUnique() {
    const String name = name_;
    for (int number = 2; components_.Exists(name_) || IsDefault(); ++number)
        name_ = name + u" (" + String(number) + u")";
}

bool ChordDiagramLibrary::Delete(const String& name) {
    const String plain = WithoutMark(name);
    if (plain.EqualsNoCase(GetDefaultName())) return false;
    // The object must not go on with a library that is about to vanish. The default one stays
    // loaded even if deleting fails.
    if (plain.EqualsNoCase(name_)) LoadDefault();
    ++changeCount;
    return components_.DeleteComponent(plain, true);
}

void ChordDiagramLibrary::Add(const GuitarFrame& diagram) {
    if (IsDefault()) return;
    if (!root_) root_ = std::make_unique<TreeNode>();
    std::unique_ptr<TreeNode> added = MakeChordDiagramNode(diagram);
    for (int i = 0; i < root_->ChildCount(); ++i)
        if (AreSameChordDiagrams(*root_->GetChild(i), *added)) return;
    root_->AddChild(std::move(added));
}

void ChordDiagramLibrary::Remove(const GuitarFrame& diagram) {
    if (IsDefault() || !root_) return;
    const std::unique_ptr<TreeNode> removed = MakeChordDiagramNode(diagram);
    // Stops at the first match, since deleting shifts the children and Add lets no second one in.
    for (int i = 0; i < root_->ChildCount(); ++i)
        if (AreSameChordDiagrams(*root_->GetChild(i), *removed))
            return root_->DeleteChild(root_->GetChild(i));
}

void ChordDiagramLibrary::FindDiagrams(const ChordName& chord, StaveType& type,
                                       const HouseStyle& house, Respell respell,
                                       GuitarFrameList& found) const {
    const ChordName stored = respell == Respell::Yes ? RespellChord(chord) : chord;
    for (int i = 0; root_ && i < root_->ChildCount(); ++i) {
        const TreeNode& diagram = *root_->GetChild(i);
        if (!(ReadChordOfDiagram(diagram) == stored)) continue;
        const std::shared_ptr<GuitarFrame> frame = ReadChordDiagram(diagram, type, house);
        if (!frame) continue;
        // The frame carries the stored spelling; whoever asked for D sharp should not get E flat
        // back.
        if (!(stored == chord)) frame->SetDescription(chord);
        found.Add(frame);
    }
}
