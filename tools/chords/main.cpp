// Makes the chord diagrams that come with the editor: chords FILE
#include "core/configuration_file.h"
#include "core/res_id.h"
#include "core/text_buffer.h"
#include "core/tree_node.h"
#include "score/chords/chord_diagram_node.h"
#include "score/chords/chord_shape_generator.h"
#include "score/chords/chord_type_table.h"
#include "score/chords/guitar_frame.h"
#include "score/chords/note_spelling.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"

#include <cstdio>
#include <iterator>

namespace {

constexpr int kShapesOfChord = 3;

// Chord types that are often played over another note of theirs, with those notes by the steps and
// the quarter tones above the root.
struct Inversion {
    int type;
    int steps;
    int quarterTones;
};
constexpr Inversion kInversions[] = {
    {0, 2, 8},   {0, 4, 14},  {0, 6, 20}, {1, 2, 6},   {1, 4, 14},  {1, 6, 20}, {12, 2, 8},
    {12, 4, 14}, {12, 6, 20}, {18, 2, 6}, {18, 4, 14}, {18, 6, 20}, {20, 2, 8}, {20, 4, 14},
};

// What every guitarist plays first: frets from the lowest string, -1 for one that is not played.
struct UsualShape {
    int root;
    int type;
    int frets[6];
    int barre; // the fret that the first finger holds down; 0: none
};
constexpr UsualShape kUsualShapes[] = {
    {0, 0, {-1, 3, 2, 0, 1, 0}, 0},  {13, 0, {-1, 0, 2, 2, 2, 0}, 0},
    {10, 0, {3, 2, 0, 0, 0, 3}, 0},  {6, 0, {0, 2, 2, 1, 0, 0}, 0},
    {3, 0, {-1, -1, 0, 2, 3, 2}, 0}, {13, 1, {-1, 0, 2, 2, 1, 0}, 0},
    {6, 1, {0, 2, 2, 0, 0, 0}, 0},   {3, 1, {-1, -1, 0, 2, 3, 1}, 0},
    {7, 0, {1, 3, 3, 2, 1, 1}, 1},
};

// Spellings that the library finds under another name (ChordDiagramLibrary) need no diagrams.
bool IsStoredUnderOtherName(int root, int type) {
    constexpr int roots[] = {1, 4, 9, 11, 14};
    return std::find(std::begin(roots), std::end(roots), root) != std::end(roots) ||
           (type >= 42 && type <= 46);
}

class Library {
public:
    Library() : type_(*GetGuitar()), generator_(music_) {}

    const TreeNode& Make() {
        for (const UsualShape& shape : kUsualShapes)
            AddUsualShape(shape);
        for (int root = 0; root < 17; ++root)
            for (int position = 0; position < ChordTypeTable::GetCount(); ++position)
                AddChord({root, ChordTypeTable::GetAtDisplayPosition(position), root});
        for (int root = 0; root < 17; ++root)
            for (const Inversion& each : kInversions)
                AddChord({root, each.type,
                          NoteSpelling::Transpose(root, each.steps, each.quarterTones)});
        return root_;
    }

private:
    StaveType* GetGuitar() {
        FillDefaultHouseStyle(music_.GetHouseStyle());
        return music_.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    }

    void Add(const GuitarFrame& frame) {
        std::unique_ptr<TreeNode> node = MakeChordDiagramNode(frame);
        for (int i = 0; i < root_.ChildCount() && i < static_cast<int>(std::size(kUsualShapes));
             ++i)
            if (AreSameChordDiagrams(*root_.GetChild(i), *node)) return;
        root_.AddChild(std::move(node));
    }

    void AddUsualShape(const UsualShape& shape) {
        GuitarFrame frame(&type_, {shape.root, shape.type, shape.root}, music_.GetHouseStyle());
        for (int string = 0; string < frame.GetNumStrings(); ++string) {
            const int fret = shape.frets[string];
            if (fret < 0) continue;
            const int pitch = (*type_.GetTuning())[string] + 2 * fret;
            frame.SetString(string, {static_cast<uint8_t>(pitch), shape.barre && fret == shape.barre
                                                                      ? FrameString::UnderBarre
                                                                      : FrameString::Played});
        }
        Add(frame);
    }

    void AddChord(const ChordName& chord) {
        if (IsStoredUnderOtherName(chord.GetRoot(), chord.GetQuality())) return;
        const GuitarFrameList& found = generator_.Generate(chord, type_);
        for (int i = 0; i < std::min(found.Count(), kShapesOfChord); ++i)
            Add(found[i]);
    }

    Music music_;
    StaveType& type_;
    ChordShapeGenerator generator_;
    TreeNode root_;
};

} // namespace

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "chords FILE\n"), 2;
    Library library;
    return WriteConfigurationFile(library.Make(), String::FromUtf8(arguments[1]),
                                  TreeNodeForm::Typed2)
               ? 0
               : 1;
}
