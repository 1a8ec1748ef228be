/*
 * Unpacks the bits of a chord's or rest's record, and makes an item from them that has no notes
 * and is in no bar yet. Position, voices and length are given by the caller, as the record only
 * has codes for them.
 */
#include "exchange/scan/scan_chord.h"

#include "score/notes/chord_mark.h"

namespace {

// The marks that a chord has: one of the first, and any of the others.
constexpr uint16_t kMainMarks[] = {0,
                                   ChordMark::Fermata,
                                   0,
                                   ChordMark::SquareFermata,
                                   ChordMark::TriangularFermata,
                                   ChordMark::Staccato,
                                   ChordMark::Staccatissimo,
                                   0};
// In the order of the bits, from the lowest. The eighth bit of that byte is no mark but tells a
// small chord.
constexpr uint16_t kMarks[] = {ChordMark::Accent, ChordMark::Marcato, ChordMark::Tenuto,
                               ChordMark::UpBow,  ChordMark::DownBow, ChordMark::Harmonic,
                               ChordMark::Plus};

uint16_t ReadArticulations(int main, int others) {
    // The index is the top three bits of a byte, 0 to 7, so the table needs all eight entries.
    uint16_t marks = kMainMarks[main];
    for (int i = 0; i < static_cast<int>(std::size(kMarks)); ++i)
        if (others >> i & 1) marks |= kMarks[i];
    return marks;
}

} // namespace

ScanChord::ScanChord(const ScanRecord& record) : isRest(record.GetType() == ScanRecord::Rest) {
    const int first = record.GetByte(0);
    if (isRest) {
        // A rest has most of its facts in the code itself, above the three bits of the type. With
        // three bits its length is at most 7, so it never is kTwinLength.
        lengthCode = record.code >> 4 & 7;
        dots = first & 3;
        voiceCode = first >> 6;
        startsWithLast = record.code & 0x80;
        return;
    }
    const int second = record.GetByte(1);
    const int third = record.GetByte(2);
    const int fourth = record.GetByte(3);
    startsWithLast = first & 1;
    // A first byte of 0x4D gives length code 3, one dot, and a start with the chord before.
    lengthCode = first >> 2 & 15;
    dots = first >> 6;
    arpeggio = second & 3;
    articulations = ReadArticulations(second >> 5, third);
    isSmall = third & 0x80;
    // Style 3 is treated as the ordinary 0.
    headStyle = (fourth & 3) == 3 ? 0 : fourth & 3;
    isGrace = fourth & 4;
    voiceCode = fourth >> 3 & 3;
    isStemUp = !(fourth & 0x20);
    isBeamed = fourth & 0x40;
    // The bit for a start counts only in a chord that is beamed.
    startsBeam = isBeamed && fourth & 0x80;
}

std::shared_ptr<NoteRest> ScanChord::MakeItem(int16_t position, uint8_t voices, int length) const {
    // The item is in no bar yet, so its changes are made with bar 0.
    const BarEditContext unrecorded(EditContext(), 0);
    auto item = std::make_shared<NoteRest>(position, voices, length);
    if (isGrace) {
        item->StoreGraceNote(true);
        item->SetForcedStem(true, unrecorded);
    }
    // Grace notes get the small size even if the record does not call them small.
    item->SetGraceNoteSize(isSmall || isGrace, unrecorded);
    item->SetArtic(articulations, unrecorded);
    if (isBeamed)
        item->SetBeam(startsBeam ? BeamSetting::Start : BeamSetting::Continue, unrecorded);
    return item;
}
