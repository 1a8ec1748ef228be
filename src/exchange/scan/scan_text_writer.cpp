/*
 * Turns the text records of a scan into items of the score. Write looks up the subtype, passes
 * over the bytes that the table names and hands the reader on according to the kind of text; chord
 * symbols have a layout of their own and branch off before. The readers move forward through the
 * record, so offsets have to be read in their order and the words last, as ReadWords takes all
 * that is left. Fingerings go another way: ReadFingering stores them, and PlaceFingerings puts
 * them at a place and empties the store.
 */
#include "exchange/scan/scan_text_writer.h"

#include "document/import/score_texts.h"
#include "exchange/scan/scan_texts.h"
#include "score/bars/bar.h"
#include "score/chords/chord_name.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

#include <algorithm>
#include <array>

namespace {

enum class Kind { OnStave, OnSystem, Lyric, OnPage };

struct TextRecord {
    int subtype;
    // Passed over before the offsets, which would otherwise be read from the wrong bytes.
    size_t skipped; // bytes
    Kind kind;
    const StyleId& style;
};

// Numbers of pages and bars are the score's own.
const TextRecord* FindTextRecord(int subtype) {
    static const TextRecord records[] = {
        {0x00, 0, Kind::OnStave, StyleIds::TextStaffTechnique},
        {0x08, 0, Kind::Lyric, StyleIds::TextStaffSpaceHypenLyricsVerse1},
        {0x10, 0, Kind::OnSystem, StyleIds::TextSystemRehearsalmarks},
        {0x18, 0, Kind::OnSystem, StyleIds::TextSystemRehearsalmarks},
        {0x20, 0, Kind::OnSystem, StyleIds::TextSystemRehearsalmarks},
        {0x28, 0, Kind::OnPage, StyleIds::TextSystemPageAlignedTitle},
        {0x30, 0, Kind::OnPage, StyleIds::TextSystemPageAlignedComposer},
        {0x38, 0, Kind::OnPage, StyleIds::TextSystemPageAlignedLyricist},
        {0x40, 0, Kind::OnPage, StyleIds::TextSystemPageAlignedCopyright},
        {0x48, 1, Kind::OnStave, StyleIds::TextStaffExpression},
        {0x50, 2, Kind::OnSystem, StyleIds::TextSystemMetronome},
        {0x88, 0, Kind::OnPage, StyleIds::TextStaffPlain},
        {0xA8, 0, Kind::OnStave, StyleIds::TextStaffExpression},
        {0xB0, 0, Kind::OnStave, StyleIds::TextStaffTechnique},
        {0xB8, 0, Kind::OnSystem, StyleIds::TextSystemTempo},
        {0xC8, 0, Kind::OnPage, StyleIds::TextSystemPageAlignedSubtitle}};
    const auto found = std::ranges::find(records, subtype, &TextRecord::subtype);
    return found == std::end(records) ? nullptr : found;
}

// The strings of a chord diagram, the lowest first; 7 for one that isn't played.
constexpr int kStrings = 6;
constexpr int kNotPlayed = 7;
std::array<int, kStrings> ReadStrings(const ScanRecord& record) {
    // Eighteen bits, three for each string, begin in the two highest bits of byte 2. The lowest
    // string therefore has its third bit in byte 3: 0xC0 and 0x01 give 3 + 4 = 7, not played.
    const int bits = record.GetByte(2) >> 6 | record.GetByte(3) << 2 | record.GetByte(4) << 10;
    std::array<int, kStrings> frets;
    for (int i = 0; i < kStrings; ++i)
        frets[static_cast<size_t>(i)] = bits >> 3 * i & 7;
    return frets;
}

ChordName ReadChordName(const ScanRecord& record) {
    constexpr int kNotes = 17;
    constexpr int kQualities = 49;
    const int root = record.GetByte(5) & 0x1F;
    // The quality lies across two bytes, its upper three bits in byte 6. Bytes 0x25 and 0x19 give
    // root 5, quality 8 + 1 = 9 and bass 3.
    const int quality = (record.GetByte(6) & 7) << 3 | record.GetByte(5) >> 5;
    const int bass = record.GetByte(6) >> 3;
    // Without a usable root there is no chord. An unknown quality becomes 0 and an unknown bass
    // the root, so that the rest of the name is kept.
    if (root >= kNotes) return {};
    return {root, quality < kQualities ? quality : 0, bass < kNotes ? bass : root};
}

} // namespace

int16_t ScanTextWriter::ToUnits(int mm) const {
    constexpr int kFarthest = 1000;
    const int near = std::clamp(mm, -kFarthest, kFarthest);
    const int units =
        music_.GetEngravingRules().MmToUnitsForPart(kFullScore, static_cast<float>(near));
    // Half the range is kept free because callers double the result or change its sign: twice
    // INT16_MIN / 2 is just INT16_MIN.
    return static_cast<int16_t>(std::clamp<int>(units, INT16_MIN / 2, INT16_MAX / 2));
}

// The highest bit is the sign.
int16_t ScanTextWriter::ReadHalfMillimetres(ScanBytes& bytes) const {
    const int value = bytes.ReadUInt8();
    // Halves are cut off: 0x87 is 7 with the sign set, which gives -3 mm.
    const int mm = (value & 0x7F) / 2;
    return ToUnits(value & 0x80 ? -mm : mm);
}

String ScanTextWriter::ReadWords(ScanBytes& bytes) const {
    return ConvertScanText(MakeReadable(bytes.ReadRestAsText()), version_);
}

// The stave is an argument because words of the page go to stave 0, not to that of the writer.
void ScanTextWriter::AddText(int stave, const StyleId& style, const String& words,
                             const BarPlace& place, int dx, int dy) const {
    const StyledString text(words, music_.GetHouseStyle().TextStyles().Find(style),
                            &music_.GetTextSource());
    music_.GetStaveAt(stave).GetBarAt(place.bar)->AddItem(std::make_shared<Text>(
        place.position, text, kAllVoices, static_cast<int16_t>(dx), static_cast<int16_t>(dy)));
}

void ScanTextWriter::Write(const ScanRecord& record, const BarPlace& place) {
    constexpr int kChordSymbol = 0x70;
    // This subtype is not in the table and would be dropped below.
    if (record.GetSubtype() == kChordSymbol) return WriteChordSymbol(record, place);
    const TextRecord* const text = FindTextRecord(record.GetSubtype());
    if (!text) return;
    ScanBytes bytes(record.data, version_);
    bytes.ReadBytes(text->skipped);
    if (text->kind == Kind::OnPage) return WritePageText(text->style, bytes, place);
    if (text->kind == Kind::Lyric) return WriteLyric(text->style, bytes, place);
    if (text->kind == Kind::OnStave) return WriteWords(text->style, bytes, place);
    bytes.ReadUInt16(); // the system's texts have places of their own
    const String words = ReadWords(bytes);
    if (words.IsNotEmpty()) AddSystemText(music_, place, text->style, words);
}

void ScanTextWriter::WriteWords(const StyleId& style, ScanBytes bytes, const BarPlace& place) {
    // Two statements, since the order in which arguments are evaluated is not fixed and the
    // horizontal byte comes first.
    const int dx = ReadHalfMillimetres(bytes);
    // Vertical offsets count twice as much as horizontal ones: the byte 6 is 3 mm across, but 6 mm
    // here.
    const int dy = 2 * ReadHalfMillimetres(bytes);
    const String words = ReadWords(bytes);
    if (words.IsEmpty()) return;
    const bool canBeDynamic = style == StyleIds::TextStaffExpression;
    AddText(stave_, style, canBeDynamic ? WithDynamicSigns(words) : words, place, dx, dy);
}

void ScanTextWriter::WriteLyric(const StyleId& style, ScanBytes bytes, const BarPlace& place) {
    const HouseStyle& styles = music_.GetHouseStyle();
    // The horizontal offset is not used, but has to be read to reach the vertical one.
    ReadHalfMillimetres(bytes);
    const auto dy = static_cast<int16_t>(2 * ReadHalfMillimetres(bytes));
    const String words = ReadWords(bytes);
    if (words.IsEmpty()) return;
    auto lyric = std::make_shared<LyricItem>(
        place.position,
        StyledString(words, styles.TextStyles().Find(style), &music_.GetTextSource()), 0,
        styles.LineStyles().Find(StyleIds::LineStaffLyric), dy);
    // A mask of voices, not a number: 1 is the first voice.
    lyric->StoreVoices(1);
    music_.GetStaveAt(stave_).GetBarAt(place.bar)->AddItem(std::move(lyric));
}

// Plain words stand where they do on paper, titles where the score has them.
void ScanTextWriter::WritePageText(const StyleId& style, ScanBytes bytes, const BarPlace& place) {
    constexpr int kUnitsPerMm = 5;
    // Two bytes for each offset here, in fifths of a millimetre: 127 becomes 25 mm. The vertical
    // one changes its sign below.
    const int dx = bytes.ReadInt16() / kUnitsPerMm;
    const int dy = bytes.ReadInt16() / kUnitsPerMm;
    const String words = ReadWords(bytes);
    if (words.IsEmpty()) return;
    if (style == StyleIds::TextStaffPlain)
        AddText(0, style, words, place, ToUnits(dx), -ToUnits(dy));
    else
        AddSystemText(music_, {1, 0}, style, words);
}

void ScanTextWriter::WriteChordSymbol(const ScanRecord& record, const BarPlace& place) {
    constexpr int kHasFrame = 1;
    constexpr int kHasName = 2;
    ScanBytes bytes(record.data, version_);
    const int16_t dx = ReadHalfMillimetres(bytes);
    const auto dy = static_cast<int16_t>(2 * ReadHalfMillimetres(bytes));
    // Bit 0 tells of a frame and bit 1 of a name; bits 2 to 5 are the first fret. The two bits
    // above belong to the strings and are taken by ReadStrings.
    const int flags = record.GetByte(2);
    const ChordName chord = flags & kHasName ? ReadChordName(record) : ChordName();
    const HouseStyle& styles = music_.GetHouseStyle();
    StaveType* const guitar = FindStandardGuitarTab(styles.StaveTypes());
    // Where no diagram can be made, the name alone is written as text, and with no valid name
    // nothing is.
    if (!(flags & kHasFrame) || !guitar) {
        if (chord.IsValid())
            AddText(stave_, StyleIds::TextStaffSpaceChordsymbol, chord.GetText(), place, dx, dy);
        return;
    }
    const int firstFret = flags >> 2 & 15;
    const std::array<int, kStrings> frets = ReadStrings(record);
    auto frame = std::make_shared<GuitarFrame>(guitar, chord, styles);
    // The frame may have fewer strings than the record, and the record has no more than six.
    for (int i = 0; i < std::min(kStrings, frame->GetNumStrings()); ++i) {
        const int fret = frets[static_cast<size_t>(i)];
        if (fret == kNotPlayed) continue;
        // Pitches are in quarter tones, two to a fret, and the frets count from the first one:
        // first fret 4 and fret 1 lie 10 above the open string.
        const int pitch = (*guitar->GetTuning())[static_cast<size_t>(i)] + 2 * (firstFret + fret);
        frame->SetString(i, {static_cast<uint8_t>(pitch), FrameString::Played});
    }
    frame->SetShown(chord.IsValid(), true);
    frame->FixLowestFret(firstFret + 1);
    frame->StorePosition(place.position);
    frame->StoreVoices(kAllVoices);
    const BarEditContext unrecorded(EditContext(), place.bar);
    frame->SetDx(dx, unrecorded);
    frame->SetDy(dy, unrecorded);
    // The frame is moved away here, so all its settings come before.
    music_.GetStaveAt(stave_).GetBarAt(place.bar)->AddItem(std::move(frame));
}

// Ten fingers of four bits, the lowest first.
void ScanTextWriter::ReadFingering(const ScanRecord& record) {
    constexpr int kFingers = 10;
    String text;
    for (int i = kFingers - 1; i >= 0; --i) {
        // Two fingers share a byte, the lower one in the low half: finger 3 is in the high half of
        // byte 1. A 0 stands for no finger, and a record with nothing else stores no text.
        const int finger = record.GetByte(static_cast<size_t>(i / 2)) >> (i % 2 * 4) & 15;
        if (finger == 0) continue;
        if (i < kFingers - 1) text += NewLineChange().GetCode();
        text += String(finger);
    }
    if (text.IsNotEmpty()) fingerings_.push_back(text);
}

void ScanTextWriter::PlaceFingerings(const BarPlace& place) {
    for (const String& text : fingerings_)
        AddStaveText(music_.GetStaveAt(stave_), place, StyleIds::TextStaffSpaceFingering, text);
    // Without this the next chord would get the same fingerings again.
    fingerings_.clear();
}
