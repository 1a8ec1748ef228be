#include "score/engraving/stem_length.h"

#include "score/notes/duration.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawing_context.h"
#include "score/staves/stave_units.h"

#include <algorithm>

namespace {

constexpr int kMarkLength = 24;   // what a flag or a tremolo stroke adds
constexpr int kMarksWithRoom = 2; // so many fit on a stem of ordinary length
constexpr int kFreeStem = 64;     // what shorter stems keep between the head and their marks
constexpr int kShortStem = 88;    // without marks

} // namespace

int CountFlags(const NoteRest& noteRest) {
    return std::max(NoteValue::kQuarter - noteRest.DurationCode(), 0);
}

int CountStemMarks(const NoteRest& noteRest) {
    return noteRest.ZStem() ? 1 : noteRest.SingleTremolos();
}

int ExtraFlagWidth(const MusicOptions& rules) {
    constexpr int ordinary = 40; // in 1/32 spaces: the flag of the music font and some air
    return rules.GetFlagWidth() - ordinary;
}

int NearestToMiddle(int size) {
    if (size & GraceSize) return -2 * kSpace;
    return size & CueSize ? -kSpace : 0;
}

int StemEnd(const NoteRest& noteRest, int position, const EngravingStyles& styles) {
    const MusicOptions& rules = styles.Rules();
    const int marks = CountFlags(noteRest) + CountStemMarks(noteRest);
    const int head = position * kHalfSpace;
    const int size = noteRest.GetSizeFlags(styles.GetPart());
    constexpr int outsideLowest = -7;
    const int least = rules.GetMinStemLength();
    // Notes on ledger lines reach for the middle line.
    if (position <= outsideLowest && size == 0)
        return std::max(0, std::max(kMarkLength * marks + kFreeStem, least) + head);

    int length = 0;
    if (position <= 2) {
        // From 6 half spaces behind the middle line to 2 beyond it.
        constexpr int oldLengths[] = {112, 112, 112, 112, 112, 104, 104, 96, 96};
        constexpr int newLengths[] = {112, 112, 112, 112, 112, 112, 112, 104, 96};
        const int index = std::max(position + 6, 0);
        length = rules.GetNewStemLengths() ? newLengths[index] : oldLengths[index];
        length += kMarkLength * std::max(marks - kMarksWithRoom, 0);
    } else {
        length = marks > 0 ? kMarkLength * marks + kFreeStem : kShortStem;
    }
    const int end = styles.Scale(std::max(length, least), static_cast<uint8_t>(size)) + head;
    return size == 0 ? end : std::max(end, NearestToMiddle(size));
}

int BeamedStemEnd(const NoteRest& noteRest, int position, const EngravingStyles& styles) {
    const MusicOptions& rules = styles.Rules();
    const int marks = CountFlags(noteRest) + CountStemMarks(noteRest);
    int length = marks < kMarksWithRoom ? rules.GetBeamedQuaverStemLength()
                                        : kMarkLength * (marks - kMarksWithRoom) +
                                              rules.GetBeamedSemiquaverStemLength();
    if (position >= 0) {
        constexpr int shorter[] = {0, 8, 8, 8, 16, 16, 16, 16, 16};
        length -= shorter[std::min(position, 8)];
    }
    const int size = noteRest.GetSizeFlags(styles.GetPart());
    return styles.Scale(std::max(length, static_cast<int>(rules.GetMinStemLength())),
                        static_cast<uint8_t>(size)) +
           position * kHalfSpace;
}
