// Makes the chord diagrams that come with the editor: chords FILE
#include "core/resources/res_id.h"
#include "core/settings/configuration_file.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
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
#include <string_view>

namespace {

// Limits the generated shapes only; the usual ones from the tables come on top of these.
constexpr int kShapesOfChord = 3;

// Chord types that are often played over another note of theirs, with those notes by the steps and
// the quarter tones above the root.
struct Inversion {
    // For example, {0, 2, 8} is a major chord over its third: two letters and eight quarter tones,
    // that is four semitones, above the root, as in C over E. The steps settle how the bass note
    // is spelled, the quarter tones how high it is.
    int type;
    int steps;
    int quarterTones;
};
constexpr Inversion kInversions[] = {
    {0, 2, 8},   {0, 4, 14},  {0, 6, 20}, {1, 2, 6},   {1, 4, 14},  {1, 6, 20}, {12, 2, 8},
    {12, 4, 14}, {12, 6, 20}, {18, 2, 6}, {18, 4, 14}, {18, 6, 20}, {20, 2, 8}, {20, 4, 14},
};

// Shapes as players write them: the frets from the first string on, x for one that is not played.
struct OpenShape {
    int root;
    int type;
    const char* frets;
};

// Numbers of spellings, not semitones: C to D is 3, E to F is 1, and there are 17 in all.
// Distances between roots therefore have to be taken from pitch classes.
enum Root { C = 0, D = 3, E = 6, F = 7, G = 10, A = 13, Bb = 15, B = 16 };
// These are compared with the types that ChordTypeTable returns, so they have to keep to its
// numbering.
enum Type {
    Major = 0,
    Minor = 1,
    Fifth = 4,
    Sus2 = 5,
    Sus4 = 6,
    Sixth = 7,
    Minor6 = 10,
    Seventh = 12,
    Minor7 = 18,
    HalfDiminished = 19,
    Major7 = 20,
    Seventh4 = 22,
    Ninth = 23,
    Add9 = 30,
    Augmented = 37,
    Diminished = 47,
    Diminished7 = 48,
};

// What songbooks have, where it is none of the shapes that can be moved.
constexpr OpenShape kOpenShapes[] = {
    {C, Major, "x32010"},     {G, Major, "320003"},     {D, Major, "xx0232"},
    {D, Minor, "xx0231"},     {C, Seventh, "x32310"},   {D, Seventh, "xx0212"},
    {G, Seventh, "320001"},   {B, Seventh, "x21202"},   {D, Minor7, "xx0211"},
    {C, Major7, "x32000"},    {D, Major7, "xx0222"},    {F, Major7, "xx3210"},
    {G, Major7, "320002"},    {C, Sus4, "x33011"},      {D, Sus4, "xx0233"},
    {G, Sus4, "330013"},      {C, Sus2, "x30033"},      {D, Sus2, "xx0230"},
    {G, Sus2, "300033"},      {C, Add9, "x32030"},      {C, Sixth, "x32210"},
    {D, Sixth, "xx0202"},     {E, Sixth, "022120"},     {G, Sixth, "320000"},
    {D, Minor6, "xx0201"},    {A, Minor6, "x02212"},    {D, Seventh4, "xx0213"},
    {G, Seventh4, "330011"},  {C, Augmented, "x32110"}, {E, Augmented, "032110"},
    {G, Augmented, "321003"}, {A, Augmented, "x03221"}, {B, Diminished7, "x20101"},
};

// Open shapes that are moved up the neck, with a finger across the strings that were open.
constexpr OpenShape kMovedShapes[] = {
    {E, Major, "022100"},          {A, Major, "x02220"},      {C, Major, "x32010"},
    {D, Major, "xx0232"},          {E, Minor, "022000"},      {A, Minor, "x02210"},
    {D, Minor, "xx0231"},          {E, Seventh, "020100"},    {A, Seventh, "x02020"},
    {D, Seventh, "xx0212"},        {E, Minor7, "020000"},     {A, Minor7, "x02010"},
    {D, Minor7, "xx0211"},         {E, Major7, "021100"},     {A, Major7, "x02120"},
    {D, Major7, "xx0222"},         {E, Sus4, "022200"},       {A, Sus4, "x02230"},
    {A, Sus2, "x02200"},           {E, Seventh4, "020200"},   {A, Seventh4, "x02030"},
    {E, Minor6, "022020"},         {A, Sixth, "x02222"},      {E, Fifth, "022xxx"},
    {A, Fifth, "x022xx"},          {C, Ninth, "x32333"},      {F, Augmented, "xx3221"},
    {A, HalfDiminished, "x0101x"}, {A, Diminished, "x0121x"}, {D, Diminished7, "xx0101"},
};
// In frets. The E shape would have to move by 10 to give a D chord, so D gets no diagram of that
// shape.
constexpr int kHighestMove = 9;

constexpr OpenShape kUkuleleShapes[] = {
    {C, Major, "0003"},   {D, Major, "2220"},   {E, Major, "4442"},    {F, Major, "2010"},
    {G, Major, "0232"},   {A, Major, "2100"},   {Bb, Major, "3211"},   {B, Major, "4322"},
    {C, Minor, "0333"},   {D, Minor, "2210"},   {E, Minor, "0432"},    {F, Minor, "1013"},
    {G, Minor, "0231"},   {A, Minor, "2000"},   {Bb, Minor, "3111"},   {B, Minor, "4222"},
    {C, Seventh, "0001"}, {D, Seventh, "2223"}, {E, Seventh, "1202"},  {F, Seventh, "2313"},
    {G, Seventh, "0212"}, {A, Seventh, "0100"}, {Bb, Seventh, "1211"}, {B, Seventh, "2322"},
    {A, Minor7, "0000"},  {D, Minor7, "2213"},  {E, Minor7, "0202"},   {C, Major7, "0002"},
};

// Spellings that the library finds under another name (ChordDiagramLibrary) need no diagrams.
bool IsStoredUnderOtherName(int root, int type) {
    // Leaving out these five of the 17 roots keeps 12, one for each semitone. A root or a type
    // from these lists is enough to skip a chord, whatever its bass.
    constexpr int roots[] = {1, 4, 9, 11, 14};
    return std::find(std::begin(roots), std::end(roots), root) != std::end(roots) ||
           (type >= 42 && type <= 46);
}

// Gathers all diagrams as children of one tree. For each guitar chord, AddChord marks where its
// diagrams begin, adds the usual shapes and then the generated ones, and Add drops those that the
// chord already has.
class Library {
public:
    Library()
        : type_(*GetType(u"stafftype.tab.6.guitar")),
          ukulele_(*GetType(u"stafftype.tab.4.ukulele")), generator_(music_) {}

    // The tree stays in the library, so the returned reference is good only as long as the library
    // lives.
    const TreeNode& Make() {
        // firstOfChord_ is still 0 here, so each ukulele shape is compared with all those before
        // it.
        for (const OpenShape& shape : kUkuleleShapes)
            Add(MakeFrame(ukulele_, shape, shape.root, 0));
        // Chords over their own root come first, with the types in display order; the same root is
        // passed as the bass.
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
    StaveType* GetType(const WChar* id) {
        return music_.GetHouseStyle().StaveTypes().Find(StyleId(id));
    }

    // Each shape of a chord once.
    void Add(const GuitarFrame& frame) {
        // Only the diagrams from firstOfChord_ on are compared. The first of two equal shapes
        // stays, so the order of the calls decides where a shape stands.
        std::unique_ptr<TreeNode> node = MakeChordDiagramNode(frame);
        for (int i = firstOfChord_; i < root_.ChildCount(); ++i)
            if (AreSameChordDiagrams(*root_.GetChild(i), *node)) return;
        root_.AddChild(std::move(node));
    }

    GuitarFrame MakeFrame(StaveType& type, const OpenShape& shape, int root, int frets) const {
        GuitarFrame frame(&type, {root, shape.type, root}, music_.GetHouseStyle());
        // A finger lies across the strings only if the shape is moved and has at least two open
        // ones: find and rfind then give different places. "x02220" moved up gets a barre,
        // "xx0232" with its one open string does not, and without any 0 both searches give npos.
        const bool hasBarre = frets > 0 && std::string_view(shape.frets).find('0') !=
                                               std::string_view(shape.frets).rfind('0');
        for (int string = 0; string < frame.GetNumStrings(); ++string) {
            // The text needs a character for each string of the stave type: six for the guitar,
            // four for the ukulele.
            if (shape.frets[string] == 'x') continue;
            const int fret = shape.frets[string] - '0';
            // Pitches are in quarter tones, so a fret counts two. A 2 in a shape moved up by 3 is
            // fret 5, ten above the open string.
            const int pitch = (*type.GetTuning())[string] + 2 * (fret + frets);
            frame.SetString(string, {static_cast<uint8_t>(pitch), hasBarre && fret == 0
                                                                      ? FrameString::UnderBarre
                                                                      : FrameString::Played});
        }
        return frame;
    }

    // Near the nut first; among the moved shapes those of E and A, which are played most.
    void AddUsualShapes(int root, int type) {
        // Some open shapes, such as C and D major, are also in the table of moved ones, where they
        // turn up again at 0 frets. Add then drops the second.
        for (const OpenShape& shape : kOpenShapes)
            if (shape.root == root && shape.type == type) Add(MakeFrame(type_, shape, root, 0));
        // Two full passes over the neck, so that even the highest shape of E or A comes before the
        // lowest of the others.
        for (const bool isOfEOrA : {true, false}) {
            for (int frets = 0; frets <= kHighestMove; ++frets) {
                for (const OpenShape& shape : kMovedShapes) {
                    constexpr int octave = 24;
                    // For G from the E shape the distance is 14 - 8 = 6, so it belongs at fret 3.
                    // For C it is 0 - 8 = -8; adding the octave makes it 16, fret 8, where the
                    // remainder alone would stay negative and match no fret.
                    const int distance = ChordName(root, type, root).GetRootPitchClass() -
                                         ChordName(shape.root, type, root).GetRootPitchClass();
                    const bool isHere = (distance + octave) % octave == 2 * frets;
                    if (shape.type == type && isHere &&
                        (shape.root == E || shape.root == A) == isOfEOrA)
                        Add(MakeFrame(type_, shape, root, frets));
                }
            }
        }
    }

    void AddChord(const ChordName& chord) {
        if (IsStoredUnderOtherName(chord.GetRoot(), chord.GetQuality())) return;
        // Has to be set before anything is added, or the shapes would be compared with those of
        // the chord before.
        firstOfChord_ = root_.ChildCount();
        // The tables name the root as the bass, so chords over another note get generated shapes
        // only.
        if (chord.GetBass() == chord.GetRoot()) AddUsualShapes(chord.GetRoot(), chord.GetQuality());
        const GuitarFrameList& found = generator_.Generate(chord, type_);
        // There may be fewer than three. One that equals a usual shape still uses up its turn, so
        // fewer can be added than are tried.
        for (int i = 0; i < std::min(found.Count(), kShapesOfChord); ++i)
            Add(found[i]);
    }

    // Has to stay the first member: the stave types are looked up in its house style, and the
    // generator is built on it. The constructor fills that style before the lookups run.
    struct StyledMusic : Music {
        StyledMusic() { FillDefaultHouseStyle(GetHouseStyle()); }
    } music_;
    StaveType& type_;
    StaveType& ukulele_;
    ChordShapeGenerator generator_;
    TreeNode root_;
    // Index in root_ of the first diagram of the chord being added.
    int firstOfChord_ = 0;
};

} // namespace

int main(int count, char** arguments) {
    // The comma prints the usage and then returns 2 for a wrong call. A file that can't be written
    // gives 1, success 0.
    if (count != 2) return std::fprintf(stderr, "chords FILE\n"), 2;
    Library library;
    return WriteConfigurationFile(library.Make(), String::FromUtf8(arguments[1]),
                                  TreeNodeForm::Typed2)
               ? 0
               : 1;
}
