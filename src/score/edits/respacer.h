#pragma once

#include "score/bars/spacing.h"
#include "score/edit_context.h"
#include "score/edits/sign_columns.h"
#include "score/parts/part_id_set.h"

#include <cstdint>
#include <vector>

class Bar;
class Item;
class Music;
struct BarPlace;

// Keeps the horizontal spacing of bars in step with the music in them, in the full score and in
// every part: a column for every position where a note starts or ends, wide enough for the notes'
// lengths and for what stands there. Widths that the user gave stay, as long as nothing collides.
class Respacer {
public:
    Respacer(Music& music, const EditContext& edit) : music_(music), edit_(edit) {}

    // After notes came into a bar or left it.
    void UpdateBar(int barIndex);
    // Back to the widths that the music asks for: for the edit's part.
    void ResetRange(const BarPlace& from, const BarPlace& to);
    // A sign came into its bar: it goes left of what follows it at its position, and what stands
    // before it makes room, in every part that shows its stave.
    void PlaceItem(Item& item);
    // It is about to go.
    void ReleaseItem(Item& item);
    // The edit's part is about to leave it out.
    void ReleaseItemInPart(Item& item);

private:
    struct Span {
        int from;
        int to;
        int conflict; // room for two voices beside each other
    };
    struct Column {
        int position;
        int notes; // that start or end here
    };
    // What a part shows of a bar.
    struct Rhythm {
        std::vector<Column> columns; // by position
        std::vector<Span> spans;
    };

    std::vector<const Bar*> GetBars(int32_t part, int barIndex) const;
    // The widths that the music asks for.
    SpacingList SpaceBar(int barIndex, int32_t part) const;
    Rhythm CollectRhythm(const std::vector<const Bar*>& bars, int32_t part) const;
    void AddColumns(SpacingList& list, const Rhythm& rhythm, int32_t part) const;
    void MakeRoom(SpacingList& list, const std::vector<const Bar*>& bars, int barIndex,
                  int32_t part) const;
    std::vector<int16_t> GetSignPositions(std::vector<const Bar*> bars, int barIndex) const;
    void ShiftNeighbours(Item& item, bool comes, const PartIdSet& parts);
    void MoveTo(const std::vector<SignColumns::Place>& places, int32_t part);

    Music& music_;
    EditContext edit_;
};
