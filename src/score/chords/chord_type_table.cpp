/*
 * Holds the chord types with their intervals and texts, and finds them by suffix, name or set of
 * notes. A type has two numbers: its id, which callers keep, and its place in kTypes, which gives
 * the order of display and the index into names_ and suffixes_. What concerns intervals is static
 * and reads kTypes directly. The texts come from resources and a file, loaded once when Get is
 * first called.
 */
#include "score/chords/chord_type_table.h"

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/text_functions.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>

namespace {

constexpr int kNoteNames = 2150;
constexpr int kFirstSuffix = 3500; // texts by display position; the major chord has no suffix
constexpr int kFirstName = 3600;
constexpr int kLongestLine = 4096; // of the file with further suffixes

// Sets of intervals are bit masks: bit n stands for n quarter tones above the root.
struct ChordType {
    // Independent of the place in the list: id 52 stands at position 5, right after id 4.
    int id;
    uint32_t intervals;
    // A subset of the intervals; the shape search refuses a shape while one of these is silent.
    // Type 8 has 0, 4, 8, 14 and 18 but needs just 4, 8 and 18, so its root and fifth may be left
    // out.
    uint32_t required;
    // Those that a shape may sound just once, such as 4 in type 5.
    uint32_t notDoubled = 0;
};

// Bits({0, 8, 14}) is 1 + 256 + 16384 = 16641. Intervals have to lie between 0 and 31.
constexpr uint32_t Bits(std::initializer_list<int> intervals) {
    uint32_t bits = 0;
    for (const int interval : intervals)
        bits |= 1U << interval;
    return bits;
}

// In the order in which they are listed.
// clang-format off
constexpr ChordType kTypes[] = {
    {0, Bits({0, 8, 14}), Bits({0, 8, 14})},
    {1, Bits({0, 6, 14}), Bits({0, 6, 14})},
    {2, Bits({0, 6, 14, 22}), Bits({6, 14, 22})},
    {3, Bits({0, 4, 6, 14}), Bits({4, 6, 14})},
    {4, Bits({0, 14}), Bits({0, 14})},
    {52, Bits({0, 14}), Bits({0, 14})},
    {5, Bits({0, 4, 14}), Bits({0, 4, 14}), Bits({4})},
    {6, Bits({0, 10, 14}), Bits({0, 10, 14}), Bits({10})},
    {7, Bits({0, 8, 14, 18}), Bits({8, 14, 18})},
    {8, Bits({0, 4, 8, 14, 18}), Bits({4, 8, 18})},
    {9, Bits({0, 6, 14, 16}), Bits({6, 14, 16})},
    {10, Bits({0, 6, 14, 18}), Bits({6, 14, 18})},
    {11, Bits({0, 4, 6, 14, 18}), Bits({4, 6, 18})},
    {12, Bits({0, 8, 14, 20}), Bits({8, 14, 20})},
    {13, Bits({0, 8, 12, 20}), Bits({8, 12, 20})},
    {14, Bits({0, 2, 8, 14, 20}), Bits({2, 8, 20})},
    {15, Bits({0, 6, 8, 14, 20}), Bits({6, 8, 20})},
    {16, Bits({0, 6, 8, 12, 20}), Bits({8, 12, 20})},
    {17, Bits({0, 8, 12, 14, 20}), Bits({8, 12, 20})},
    {50, Bits({0, 2, 8, 12, 14, 20}), Bits({2, 12, 20})},
    {51, Bits({0, 6, 8, 12, 14, 20}), Bits({6, 12, 20})},
    {18, Bits({0, 6, 14, 20}), Bits({6, 14, 20})},
    {19, Bits({0, 6, 12, 20}), Bits({6, 12, 20})},
    {20, Bits({0, 8, 14, 22}), Bits({8, 14, 22})},
    {49, Bits({0, 8, 16, 22}), Bits({8, 16, 22})},
    {21, Bits({0, 8, 12, 14, 22}), Bits({8, 12, 22})},
    {22, Bits({0, 10, 14, 20}), Bits({10, 14, 20}), Bits({10})},
    {23, Bits({0, 4, 8, 14, 20}), Bits({4, 8, 20})},
    {24, Bits({0, 4, 8, 12, 20}), Bits({4, 8, 12})},
    {25, Bits({0, 4, 8, 14, 22}), Bits({4, 8, 22})},
    {26, Bits({0, 4, 6, 14, 20}), Bits({4, 6, 20})},
    {27, Bits({0, 4, 6, 12, 20}), Bits({4, 6, 12})},
    {28, Bits({0, 4, 6, 14, 22}), Bits({4, 6, 22})},
    {29, Bits({0, 4, 10, 14, 20}), Bits({4, 10, 14}), Bits({10})},
    {30, Bits({0, 4, 8, 14}), Bits({4, 8, 14})},
    {31, Bits({0, 4, 8, 10, 14, 20}), Bits({8, 10, 20})},
    {32, Bits({0, 4, 6, 10, 14, 20}), Bits({6, 10, 20})},
    {33, Bits({0, 4, 8, 14, 18, 20}), Bits({8, 18, 20})},
    {34, Bits({0, 4, 6, 14, 18, 20}), Bits({6, 18, 20})},
    {35, Bits({0, 4, 8, 14, 18, 22}), Bits({8, 18, 22})},
    {36, Bits({0, 4, 10, 14, 18, 20}), Bits({10, 14, 18}), Bits({10})},
    {37, Bits({0, 8, 16}), Bits({0, 8, 16})},
    {38, Bits({0, 8, 16, 20}), Bits({8, 16, 20})},
    {39, Bits({0, 2, 8, 16, 20}), Bits({8, 16, 20})},
    {40, Bits({0, 6, 8, 16, 20}), Bits({8, 16, 20})},
    {41, Bits({0, 4, 8, 16, 20}), Bits({4, 16, 20})},
    {42, Bits({0, 8, 16}), Bits({0, 8, 16})},
    {43, Bits({0, 8, 16, 20}), Bits({8, 16, 20})},
    {44, Bits({0, 2, 8, 16, 20}), Bits({8, 16, 20})},
    {45, Bits({0, 6, 8, 16, 20}), Bits({8, 16, 20})},
    {46, Bits({0, 4, 8, 16, 20}), Bits({4, 16, 20})},
    {47, Bits({0, 6, 12}), Bits({0, 6, 12})},
    {48, Bits({0, 6, 12, 18}), Bits({6, 12, 18})},
    {53, Bits({0, 8, 12}), Bits({0, 8, 12})},
    {54, Bits({0, 4, 8, 12, 14, 20}), Bits({0, 8, 12, 14})},
    {55, Bits({0, 2, 8, 14, 18, 20}), Bits({0, 2, 18, 20})},
    {56, Bits({0, 4, 8, 12, 14, 18, 20}), Bits({0, 12, 18, 20})},
    {57, Bits({0, 4, 14, 18, 20}), Bits({0, 4, 18, 20}), Bits({4})},
    {58, Bits({0, 4, 14, 18}), Bits({0, 4, 14, 18})},
    {59, Bits({0, 12, 14}), Bits({0, 12, 14})},
    {60, Bits({0, 8, 14, 18, 20}), Bits({0, 8, 18, 20})},
    {61, Bits({0, 8, 10, 14, 20}), Bits({0, 8, 10, 20})},
    {62, Bits({0, 8, 14, 16, 20}), Bits({0, 8, 16, 20})},
    {63, Bits({0, 2, 12, 20}), Bits({0, 2, 12, 20})},
    {64, Bits({0, 8, 14, 16, 20}), Bits({0, 8, 16, 20})},
    {65, Bits({0, 14, 20}), Bits({0, 14, 20})},
    {66, Bits({0, 6, 8, 14, 16, 20}), Bits({0, 6, 8, 16})},
    {67, Bits({0, 4, 8, 14, 16, 20}), Bits({0, 4, 8, 16})},
    {68, Bits({0, 4, 8, 12, 14, 20}), Bits({0, 4, 8, 12})},
    {69, Bits({0, 4, 8, 16, 20}), Bits({0, 4, 8, 16})},
    {70, Bits({0, 8, 10, 14}), Bits({0, 8, 10, 14})},
    {71, Bits({0, 8, 12, 14}), Bits({0, 8, 12, 14})},
    {72, Bits({0, 4, 8, 14}), Bits({0, 4, 8, 14})},
    {73, Bits({0, 8, 12, 22}), Bits({0, 8, 12, 22})},
    {74, Bits({0, 4, 8, 12, 14, 22}), Bits({0, 4, 8, 12, 14, 22})},
    {75, Bits({0, 4, 8, 16, 18, 20}), Bits({0, 4, 8, 16, 18, 20})},
    {76, Bits({0, 4, 8, 12, 18, 20}), Bits({0, 4, 8, 12, 18, 20})},
    {77, Bits({0, 4, 6, 14}), Bits({0, 4, 6, 14})},
    {78, Bits({0, 6, 10, 14}), Bits({0, 6, 10, 14})},
    {79, Bits({0, 6, 10, 14, 20}), Bits({0, 6, 10, 14, 20})},
    {80, Bits({0, 4, 6, 10, 14, 20}), Bits({0, 4, 6, 10, 14, 20})},
    {81, Bits({0, 6, 16, 20}), Bits({0, 6, 16, 20})},
};
// clang-format on
constexpr int kTypeCount = std::size(kTypes);

// Points into kTypes, so that the distance from its start gives the display position; null for an
// unknown id.
const ChordType* FindType(int id) {
    const auto found = std::find_if(std::begin(kTypes), std::end(kTypes),
                                    [&](const ChordType& type) { return type.id == id; });
    return found == std::end(kTypes) ? nullptr : found;
}

// Passes on the -1 of PositionOf. Other positions have to be inside kTypes, as they are for lists
// with one text per type.
int IdAt(int position) {
    return position < 0 ? -1 : kTypes[position].id;
}

int PositionOf(const StringList& texts, const String& text) {
    const auto found = std::find(texts.begin(), texts.end(), text);
    return found == texts.end() ? -1 : static_cast<int>(found - texts.begin());
}

String ReadExtraMappings() {
    return ReadTextFileToString(
        DiskFile(DiskFolder::GetProgramFolder(), u"Extra chord mappings.txt"));
}

} // namespace

const ChordTypeTable& ChordTypeTable::Get() {
    // The file is read when the first caller gets here; later changes to it show when the program
    // starts again.
    static const ChordTypeTable table(ReadExtraMappings());
    return table;
}

ChordTypeTable::ChordTypeTable(const String& extraSuffixes) {
    SplitText(ResId(kNoteNames).GetString(), u",", noteNames_);
    // One text per type in the order of kTypes, so that an index into either list is a display
    // position.
    for (int position = 0; position < kTypeCount; ++position) {
        // The empty suffix at position 0 lets a bare root such as "C" be found as type 0.
        suffixes_.Append(position ? ResId(kFirstSuffix + position).GetString() : String());
        names_.Append(ResId(kFirstName + position).GetString());
    }
    // Comes last, because it looks types up in names_.
    ReadExtraSuffixes(extraSuffixes);
}

// A line gives a type's name and then, after commas, further suffixes for it. Carriage returns go
// first, so that they don't stick to the last suffix of a line. A name that no type has adds
// nothing.
void ChordTypeTable::ReadExtraSuffixes(const String& text) {
    StringList lines;
    SplitText(text.RemoveChar(u'\r'), u"\n", lines, true);
    for (const String& line : lines) {
        if (line.StartsWith(u"#") || line.Length() > kLongestLine) continue;
        StringList fields;
        SplitText(line, u",", fields);
        const int id = FindByName(fields[0]);
        for (int i = 1; id >= 0 && i < fields.Count(); ++i)
            if (fields[i].IsNotEmpty()) extraSuffixes_.push_back({id, fields[i]});
    }
}

int ChordTypeTable::GetCount() {
    return kTypeCount;
}

// 0 for an unknown id too, which is also the place of type 0; whoever must tell them apart asks
// FindType first.
int ChordTypeTable::GetDisplayPosition(int id) {
    const ChordType* const type = FindType(id);
    return type ? static_cast<int>(type - kTypes) : 0;
}

int ChordTypeTable::GetAtDisplayPosition(int position) {
    return position >= 0 && position < kTypeCount ? kTypes[position].id : 0;
}

// The built-in suffixes win over those of the file, and within the file the earlier entry wins.
int ChordTypeTable::FindBySuffix(const String& suffix) const {
    const int position = PositionOf(suffixes_, suffix);
    if (position >= 0) return IdAt(position);
    for (const ExtraSuffix& extra : extraSuffixes_)
        if (extra.text == suffix) return extra.id;
    return -1;
}

int ChordTypeTable::FindByName(const String& name) const {
    return IdAt(PositionOf(names_, name));
}

int ChordTypeTable::FindByIntervals(std::span<const int> intervals) {
    uint32_t bits = 0;
    // The order of the notes and repeats don't matter. The unsigned remainder keeps the shift
    // within 0 to 31, where it is defined, even for a negative interval.
    for (const int interval : intervals)
        bits |= 1U << (static_cast<unsigned>(interval) % 32);
    // Some types share a set, and the first in the list wins: 0 and 14 give type 4, not 52. No
    // match gives 0, the same answer as for the major chord.
    const auto found = std::find_if(std::begin(kTypes), std::end(kTypes),
                                    [&](const ChordType& type) { return type.intervals == bits; });
    return found == std::end(kTypes) ? 0 : found->id;
}

String ChordTypeTable::GetSuffix(int id) const {
    return FindType(id) ? suffixes_[GetDisplayPosition(id)] : String();
}

String ChordTypeTable::GetName(int id) const {
    // Without the check an unknown id would get the name of the type at position 0.
    return FindType(id) ? names_[GetDisplayPosition(id)] : String();
}

uint32_t ChordTypeTable::GetIntervals(int id) {
    const ChordType* const type = FindType(id);
    return type ? type->intervals : 0;
}

uint32_t ChordTypeTable::GetRequired(int id) {
    const ChordType* const type = FindType(id);
    // 0 makes the shape search give up at once; every listed type requires two notes or more.
    return type ? type->required : 0;
}

uint32_t ChordTypeTable::GetNotDoubled(int id) {
    const ChordType* const type = FindType(id);
    return type ? type->notDoubled : 0;
}
