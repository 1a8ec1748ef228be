/*
 * Holds the choices of a print job and moves them to and from the score's stream. Setting a paper
 * by its code also looks up its measures for the current orientation, so the orientation has to be
 * set before the paper. Writing and reading share one list of fields, followed by the printer's
 * own bytes and a sized section with the n-up number. Reading goes through all that is stored,
 * then puts pages, copies, scale and format back to their defaults.
 */
#include "document/print_settings.h"

#include "document/page_range.h"
#include "document/paper_sizes.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <tuple>

void PrintSettings::Reset(int32_t paperCode, bool landscape) {
    // Starts the flags afresh; SetPaperSize below adds HasPaperSize when the code isn't 0. The
    // orientation is set before that call because the table gives width and height as turned.
    flags_ = HasOrientation | KeepsSize | IsSetUp;
    orientation_ = normalSizeOrientation = landscape;
    SetPaperSize(paperCode);
    SetAllPages(true);
    copies = 1;
    collate = cropMarks = border = false;
    scale = normalSizeScale = 100;
    format = Format::Single;
    normalSubRange = bookletSubRange = SubRange::All;
    nUpNumber = 0;
    platformData.clear();
    usesColours = true; // who colours notes wants them so on paper
    programCollates = true;
    programCopies = 1;
}

void PrintSettings::SetPaperSize(int32_t paperCode) {
    paperSize_ = paperCode;
    flags_ = paperCode != 0 ? flags_ | HasPaperSize : flags_ & ~HasPaperSize;
    const int row = PaperSizeTable::FindCode(paperCode);
    // A code that the table lacks is kept all the same, while width and length stay as they were.
    if (row < 0) return;
    const PaperSizeTable::Page page = PaperSizeTable::Get(row, IsLandscape());
    paperWidth_ = static_cast<int16_t>(page.width);
    paperLength_ = static_cast<int16_t>(page.height);
}

// Leaves width and length alone: to have them turned too, call SetPaperSize again afterwards.
void PrintSettings::SetLandscape(bool on) {
    orientation_ = on;
    flags_ |= HasOrientation;
}

void PrintSettings::SetAllPages(bool all) {
    allPages_ = all;
    if (all) range_ = String();
}

bool PrintSettings::SetRange(const String& range) {
    if (!IsValidPageRange(range)) return false;
    range_ = range;
    // Blanks alone count as all pages, so the flag follows the text.
    allPages_ = range.RemoveWhiteSpace().IsEmpty();
    return true;
}

bool PrintSettings::operator==(const PrintSettings& other) const {
    const auto values = [](const PrintSettings& s) {
        // Score::SetPrintSettings drops settings that compare equal to the present ones, so a
        // change to a field missing from this list would be lost there.
        return std::tie(s.flags_, s.paperSize_, s.orientation_, s.paperWidth_, s.paperLength_,
                        s.allPages_, s.range_, s.copies, s.collate, s.cropMarks, s.border, s.scale,
                        s.normalSizeScale, s.normalSizeOrientation, s.format, s.normalSubRange,
                        s.bookletSubRange, s.nUpNumber, s.platformData, s.isLastPageFirst,
                        s.isTwoSided, s.fileInformation, s.usesViewOptions, s.usesColours,
                        s.programCollates, s.programCopies);
    };
    return values(*this) == values(other);
}

// Self is const when writing and not when reading, so one list serves both directions. The order
// is that of the stored data: a line moved or put in between breaks the reading of existing files.
template <typename Stream, typename Self>
void PrintSettings::Fields(Stream& stream, Self& self) {
    stream.UInt32(u"Flags", self.flags_);
    stream.Int32(u"PaperSize", self.paperSize_);
    stream.Int32(u"Orientation", self.orientation_);
    stream.Int32(u"NormalSizeOrientation", self.normalSizeOrientation);
    stream.Int16(u"PaperWidth", self.paperWidth_);
    stream.Int16(u"PaperLength", self.paperLength_);
    stream.Int16(u"Copies", self.copies);
    stream.Bool(u"Collate", self.collate);
    stream.Bool(u"AllPages", self.allPages_);
    stream.Bool(u"CropMarks", self.cropMarks);
    stream.Bool(u"Border", self.border);
    stream.Int32(u"Scale", self.scale);
    stream.Int32(u"NormalSizeScale", self.normalSizeScale);
    stream.Text(u"Range", self.range_);
    stream.Int32(u"Format", self.format);
    stream.Int32(u"NormalSubRange", self.normalSubRange);
    stream.Int32(u"BookletSubRange", self.bookletSubRange);
}

void PrintSettings::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
    stream.UInt32(u"PlatformDataSize", platformData.size());
    // The text form carries the size without the bytes; ReadPlatformData likewise stops after the
    // size in tree node mode.
    if (!stream.IsTextForm())
        for (uint8_t byte : platformData)
            stream.WriteUInt8(byte);
    stream.SizedSection([&] {
        if (stream.IsFrom(27, 7)) stream.Int32(u"NUpNumber", nUpNumber);
    });
}

void PrintSettings::ReadPlatformData(ScoreInStream& stream) {
    platformData.clear();
    uint32_t size = 0;
    stream.UInt32(u"PlatformDataSize", size);
    if (stream.IsTreeNodeMode()) return;
    for (; size > 0; --size)
        platformData.push_back(stream.ReadUInt8());
}

void PrintSettings::Read(ScoreInStream& stream) {
    constexpr int32_t mostNUp = 2;
    Fields(stream, *this);
    ReadPlatformData(stream);
    // Set beforehand, since the section brings no number when the stream is from before 27.7.
    nUpNumber = 0;
    stream.SizedSection([&] {
        if (stream.IsFrom(27, 7)) stream.Int32(u"NUpNumber", nUpNumber);
    });
    // A stored -1 or 3 becomes 0; 0, 1 and 2 stay.
    if (nUpNumber < 0 || nUpNumber > mostNUp) nUpNumber = 0;
    // Before 8.6 the flag is set whatever was stored, so FitsToPaper is false for such a score.
    if (!stream.IsFrom(8, 6)) flags_ |= KeepsSize;
    flags_ |= IsSetUp;
    // Comes after all fields have been read, as it also empties the range that the stream has just
    // filled in.
    SetAllPages(true);
    copies = 1;
    format = Format::Single;
    scale = normalSizeScale = 100;
    normalSubRange = bookletSubRange = SubRange::All;
}
