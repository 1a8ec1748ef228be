/*
 * Turns the line and tuplet records of one stave into score items. A record is decoded at once but
 * waits in a list, since its chord comes later in the stream. PlaceTuplets has to run before that
 * chord or rest goes into its bar, PlaceLines once it is there and its voice has advanced. Slurs
 * go in with a provisional length and stay open until EndSlurs finds that enough time of their
 * voice has passed.
 */
#include "exchange/scan/scan_lines.h"

#include "exchange/scan/scan_chord.h"
#include "score/bars/bar.h"
#include "score/bit_mask192.h"
#include "score/edits/item_state.h"
#include "score/edits/line_span.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

constexpr int kTimeUnit = 8; // of the lengths of lines and tuplets
constexpr int kKind = 0x78;  // the bits of a record's code that tell it
constexpr int kTuplet = 0;
constexpr int kTie = 0x10;

// The result points into StyleIds and not into the local table, which holds only references. Kinds
// that are not listed, tuplets among them, give null, so Read has to try ReadTuplet first.
const StyleId* FindStyle(int kind, bool isUp) {
    const struct {
        int kind;
        const StyleId& style;
    } kinds[] = {{0x08, isUp ? StyleIds::LineStaffSlurUp : StyleIds::LineStaffSlurDown},
                 {kTie, StyleIds::LineStaffTie},
                 {0x18, StyleIds::LineStaffOctavaPlus8},
                 {0x20, StyleIds::LineStaffOctavaMinus8},
                 {0x48, StyleIds::LineSystemRepeat1st},
                 {0x60, StyleIds::LineStaffPedal}};
    for (const auto& each : kinds)
        if (each.kind == kind) return &each.style;
    return nullptr;
}

bool IsSlur(const StyleId& style) {
    return style == StyleIds::LineStaffSlurUp || style == StyleIds::LineStaffSlurDown;
}

} // namespace

ScanLines::ScanLines(Music& music, int stave, const ScanVoices& voices)
    : music_(music), stave_(stave), voices_(voices) {}

// Turns a code from 0 to 3 into a mask of voices: 1 gives 2, while 2 gives 4 with four voices and
// otherwise 15, which fits whatever voice comes next.
uint8_t ScanLines::ReadVoice(int code) const {
    constexpr int kBothVoices = 2;
    const bool isForAll = code == kBothVoices && !voices_.HasFourVoices();
    return isForAll ? kAnyVoice : static_cast<uint8_t>(1 << code);
}

// The top two bits of byte 1 are the voice code and are masked off: bytes 0x20 and 0x41 give
// 0x120, or 288 units.
static int ReadUnits(const ScanRecord& record) {
    return (record.GetByte(1) & 0x3F) << 8 | record.GetByte(0);
}

std::optional<ScanLines::WaitingTuplet> ScanLines::ReadTuplet(const ScanRecord& record) const {
    if (record.GetType() != ScanRecord::Line || (record.code & kKind) != kTuplet) return {};
    // Adding one keeps the divisor below from being zero. With 31 in byte 3, 64 units give a space
    // of 2 and a unit of 32 * 8 = 256.
    const int perNote = record.GetByte(3) + 1;
    return WaitingTuplet{ReadVoice(record.GetByte(1) >> 6), record.GetByte(2) & 0x7F,
                         ReadUnits(record) / perNote & 0xFF, perNote * kTimeUnit,
                         (record.GetByte(2) & 0x80) != 0};
}

void ScanLines::Read(const ScanRecord& record) {
    if (const auto tuplet = ReadTuplet(record))
        tuplets_.push_back(*tuplet);
    else if (const StyleId* const style = FindStyle(record.code & kKind, record.GetByte(3) & 0x80))
        lines_.push_back({ReadVoice(record.GetByte(1) >> 6), ReadUnits(record) * kTimeUnit, style});
}

// Ends are given in millimetres, the start with a sign of its own for crescendi.
void ScanLines::ReadHairpin(const ScanRecord& record, int systemLength) {
    constexpr int kCrescendo = 0x90;
    constexpr int kSign = 0x80;
    const MusicOptions& rules = music_.GetEngravingRules();
    const auto toUnits = [&](int mm) {
        return rules.MmToUnitsForPart(kFullScore, static_cast<float>(mm));
    };
    const int width = static_cast<int16_t>(record.GetByte(3) | record.GetByte(4) << 8) / 2;
    if (width <= 0) return;
    const PageGeometry page = rules.GetPageGeometry(PartSelection());
    const float systemWidth = page.width - page.left - page.right;
    // The hairpin gets the same share of the system's time as of its width: 50 in a system 200
    // wide that lasts 4096 gives 2 * 50 * 4096 / 200 = 2048. The factor 2 makes up for the halving
    // above, and the test for 1 keeps the divisor from being zero or negative.
    const int length = systemLength > 0 && systemWidth >= 1
                           ? static_cast<int>(2.0F * static_cast<float>(width) *
                                              static_cast<float>(systemLength) / systemWidth)
                           : toUnits(width);
    const bool isCrescendo = record.GetSubtype() == kCrescendo;
    const int first = record.GetByte(2);
    const int last = record.GetByte(5);
    int start = -first;
    int end = -last;
    if (isCrescendo) {
        // A set top bit makes the offset positive: 0x85 gives 5, and 0x05 gives -5.
        start = first & kSign ? first & ~kSign : -first;
        end = last & kSign ? last & ~kSign : -start;
    }
    lines_.push_back(
        {kAnyVoice, length,
         isCrescendo ? &StyleIds::LineStaffHairpinCrescendo : &StyleIds::LineStaffHairpinDiminuendo,
         static_cast<int16_t>(toUnits(start)), static_cast<int16_t>(toUnits(end))});
}

void ScanLines::PlaceTuplets(int bar, const ScanVoices::Place& place) {
    const HouseStyle& styles = music_.GetHouseStyle();
    Bar& itsBar = *music_.GetStaveAt(stave_).GetBarAt(bar);
    const auto start = static_cast<int16_t>(place.start);
    const auto takes = [&](const WaitingTuplet& waiting) {
        if (!(waiting.voices & place.GetVoices())) return false;
        // The time that the tuplet fills: a space of 2 and a unit of 256 make 512. From 768 in a
        // bar of 1024 it would reach 1280, so it is dropped: returning true takes it off the list
        // unplaced.
        const int length = waiting.space * waiting.unit;
        const bool fits = start + length <= itsBar.GetLength();
        if (waiting.number == 0 || length == 0 || !fits) return true; // damaged
        auto tuplet = std::make_shared<Tuplet>(
            start, place.GetVoices(), waiting.number, waiting.space, waiting.unit,
            styles.LineStyles().Find(StyleIds::LineStaffTuplet),
            styles.TextStyles().Find(StyleIds::TextStaffTuplets));
        // Tuplets that begin together nest. Each is added before the next is looked at, so the
        // earlier one is found here as the outer one, and the inner one stores the time that it
        // really takes inside it.
        const TupletList outer = itsBar.BuildTupletList(start, place.GetVoices());
        if (!outer.IsEmpty())
            tuplet->StoreLength(outer.PositionPlusDuration(start, length) - start);
        using Mode = Tuplet::BracketMode;
        tuplet->SetBracketMode(waiting.hasBracket ? Mode::Always : Mode::None,
                               itsBar.Context(EditContext()));
        itsBar.AddItem(std::move(tuplet));
        return true;
    };
    std::erase_if(tuplets_, takes);
}

// Up to the end of the score.
int ScanLines::LimitLength(int bar, int position, int length) const {
    // Counted across bars, as lines can leave theirs. In four bars of 1024, a line from 512 in the
    // last one gets at most 512.
    const int32_t start = music_.GetBarStartPosition(bar) + position;
    const int last = music_.GetNumBars();
    return std::clamp(length, 0,
                      music_.GetBarStartPosition(last) + music_.GetBarLength(last) - start);
}

void ScanLines::PlaceLine(int bar, const ScanVoices::Place& place, const WaitingLine& waiting) {
    LineStyle* const style = music_.GetHouseStyle().LineStyles().Find(*waiting.style);
    const int length = LimitLength(bar, place.start, waiting.length);
    if (!style || length == 0) return;
    const bool isForSystem = *waiting.style == StyleIds::LineSystemRepeat1st;
    const StaveBase& stave = music_.GetStave(isForSystem ? Music::kSystemStaveNumber : stave_);
    Bar& itsBar = *stave.GetBarAt(bar);
    const auto start = static_cast<int16_t>(place.start);
    if (isForSystem && itsBar.FindItem(TypeCode::RepeatTimeLine, kBarStart, kBarEnd))
        return; // every stave has it
    const std::shared_ptr<Line> line = MakeLine(*style, {start, kAllVoices, length, {}, {}});
    itsBar.AddItem(line);
    const BarEditContext unrecorded = itsBar.Context(EditContext());
    line->ResetPosition(BitMask192::All(), GetStateAt(*line, PartSelection()), unrecorded, true,
                        true);
    // The offsets follow ResetPosition, so that they move the line from its default place and are
    // not lost to the reset.
    if (waiting.startDx != 0) line->SetDx(waiting.startDx, unrecorded);
    if (waiting.endDx != 0) line->SetRhDx(waiting.endDx, unrecorded);
}

// It lasts to the end of its last chord, until that one is known.
void ScanLines::PlaceSlur(int bar, const ScanVoices::Place& place, const WaitingLine& waiting,
                          int length) {
    LineStyle* const style = music_.GetHouseStyle().LineStyles().Find(*waiting.style);
    // The first chord's length stands in for that of the last: four chords of 256 with 768 in the
    // record give 1024.
    const int duration = waiting.length + length;
    const auto slur =
        std::make_shared<Slur>(static_cast<int16_t>(place.start), place.GetVoices(),
                               LimitLength(bar, place.start, duration), style, int16_t{0},
                               int16_t{0}, int16_t{0}, int16_t{0}, Slur::Magnetic::Yes);
    slur->AppendMidPoint({SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight});
    music_.GetStaveAt(stave_).GetBarAt(bar)->AddItem(slur);
    // The voice has already advanced past this chord, so its length is taken off to get back to
    // the start: 256 - 256 + 1024 = 1024. The bar owns the slur, and the pointer is good only
    // while it stays there.
    slurs_.push_back({slur.get(), place.voice, music_.GetBarStartPosition(bar) + place.start,
                      voices_.GetPassedTime(place.voice) - length + duration});
}

void ScanLines::PlaceLines(int bar, const ScanVoices::Place& place, const ScanChord& chord,
                           NoteRest& item, int length) {
    const auto takes = [&](const WaitingLine& waiting) {
        const bool isSlur = IsSlur(*waiting.style);
        const bool isOfVoice = waiting.voices & place.GetVoices();
        // A slur also goes to a chord of another voice, unless that chord starts with the one
        // before it. Other lines wait for one of their own voices.
        if (!isOfVoice && (!isSlur || chord.startsWithLast)) return false;
        if (isSlur) {
            PlaceSlur(bar, place, waiting, length);
        } else if (*waiting.style == StyleIds::LineStaffTie) {
            for (Note& note : item.BuildNotes())
                note.SetTied(true);
        } else {
            PlaceLine(bar, place, waiting);
        }
        return true;
    };
    std::erase_if(lines_, takes);
}

// Needs the voice advanced past the chord, and runs before PlaceLines so that a chord does not end
// the slurs that it begins. With four chords of 256, the time reaches 1024 at the fourth, and the
// slur is cut back to that chord's start at 768.
void ScanLines::EndSlurs(int bar, const ScanVoices::Place& place) {
    const int32_t here = music_.GetBarStartPosition(bar) + place.start;
    std::erase_if(slurs_, [&](const OpenSlur& open) {
        const bool isOver =
            open.voice == place.voice && voices_.GetPassedTime(place.voice) >= open.endTime;
        if (isOver && here > open.start) open.slur->SetDurationRaw(here - open.start);
        return isOver;
    });
}

// The chord must already be in its bar, because the line is added through it. Directions other
// than 1 and 2 add nothing.
void ScanLines::PlaceArpeggio(const NoteRest& chord, int direction) {
    constexpr int kUp = 1;
    constexpr int kDown = 2;
    if (direction != kUp && direction != kDown) return;
    const StyleId& id =
        direction == kUp ? StyleIds::LineStaffArpeggioUp : StyleIds::LineStaffArpeggioDown;
    LineStyle* const style = music_.GetHouseStyle().LineStyles().Find(id);
    if (!style) return;
    AimAtItsNotes(*chord.GetBar()->AddItem(
                      std::make_shared<ArpeggioLine>(chord.Position(), chord.Voices(), style)),
                  EditContext());
}
