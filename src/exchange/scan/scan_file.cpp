/*
 * Loads a whole scan into memory and splits it into staves, each with a list of records. The
 * header has to be read first, because its version decides how texts and some lengths are stored.
 * Records are not copied but point into the loaded bytes; what they mean is left to others. Data
 * that ends too early throws, so a finished object has only complete records.
 */
#include "exchange/scan/scan_file.h"

#include "core/files/disk_file.h"
#include "core/files/stream.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/text_buffer.h"
#include "exchange/scan/scan_bytes.h"
#include "exchange/scan/scan_texts.h"
#include "texts/document.h"
#include "texts/scans.h"

#include <string_view>

namespace {

constexpr std::string_view kScore = "Tessavon";
constexpr std::string_view kBackup = "Backup";
constexpr int kNewestVersion = 4;
constexpr float kUnitMm = 0.2F;

} // namespace

ScanFile::Kind ScanFile::Identify(const DiskFile& file) {
    // A file that is shorter leaves zeros at the end, which match neither name.
    std::string start(kScore.size(), '\0');
    Stream(file.GetPathString(), kOpenBinary).Read(start.data(), start.size());
    if (start == kScore) return Kind::Score;
    return start.starts_with(kBackup) ? Kind::Backup : Kind::Other;
}

ScanFile::ScanFile(const DiskFile& file) {
    TextBuffer text;
    if (!ReadFileBytes(file.GetPathString(), text))
        throw OPTImporterException(String(ResId(Texts::CannotOpenScan), file.GetPathString()));
    // The records keep spans of this vector, so it must not change as long as they are used.
    bytes_.assign(text.begin(), text.end());

    // The version is not known yet. It does not matter here, as only numbers and a text that is
    // always 8-bit are read.
    ScanBytes start(bytes_, 0);
    start.ReadBytes(kScore.size() + 1);
    start.ReadCString(); // who made it
    version_ = start.ReadUInt8();
    if (version_ > kNewestVersion) throw OPTImporterException(ResId(Texts::ScanTooNew));
    // A width of 1050 units is 210 mm.
    pageWidth_ = static_cast<float>(start.ReadInt16()) * kUnitMm;
    pageHeight_ = static_cast<float>(start.ReadInt16()) * kUnitMm;
    staveHeight_ = static_cast<float>(start.ReadUInt8()) * kUnitMm;
    start.ReadUInt16();
    const int staves = start.ReadUInt8();
    // One check is enough for the header, since missing numbers were read as zeros and remembered.
    if (start.WasTooShort()) throw OPTImporterException(ResId(Texts::FileIsDamaged));
    ScanBytes bytes(start.ReadBytes(bytes_.size()), version_);
    for (int i = 0; i < staves; ++i) {
        bytes.ReadUInt16();
        const int flags = bytes.ReadUInt8();
        ScanStave stave;
        // Flags of 0x98 tell a tablature stave with 6 lines that shows its rhythms.
        stave.lines = flags >> 2 & 7;
        stave.showsRhythms = !(flags & 2);
        stave.isSmall = flags & 0x20;
        stave.isTablature = flags & 0x80;
        // A stave joins the one before it only if it has no lines and its flag is set; the first
        // has none to join.
        stave.startsInstrument = stave.lines != 0 || !(flags & 0x40) || i == 0;
        stave.name = ConvertScanText(bytes.ReadText(), version_);
        stave.shortName = ConvertScanText(bytes.ReadText(), version_);
        const uint32_t length = bytes.ReadUInt32();
        const std::span<const uint8_t> records = bytes.ReadBytes(length);
        // Both checks are needed: a missing number sets the flag, but a block that is cut off is
        // only shorter.
        if (bytes.WasTooShort() || records.size() < length)
            throw OPTImporterException(ResId(Texts::FileIsDamaged));
        ReadRecords(records, stave);
        staves_.push_back(std::move(stave));
    }
}

void ScanFile::ReadRecords(std::span<const uint8_t> bytes, ScanStave& stave) const {
    constexpr int kLengthOnly = 0xD0; // these extended ones have nothing else
    constexpr int kLastLengthOnly = 0xE8;
    ScanBytes reader(bytes, version_);
    while (!reader.IsAtEnd()) {
        ScanRecord record{static_cast<uint8_t>(reader.ReadUInt8()), {}};
        size_t length = 0;
        switch (record.GetType()) {
        case ScanRecord::Barline:
        case ScanRecord::Key:
            // Their code says everything, and no bytes follow it.
            break;
        case ScanRecord::Clef:
        case ScanRecord::Time:
        case ScanRecord::Rest:
            length = 1;
            break;
        case ScanRecord::Chord:
            // The upper five bits count bytes after the four fixed ones: code 0x14 is a chord with
            // 4 + 2 bytes.
            length = 4 + static_cast<size_t>(record.code >> 3);
            break;
        case ScanRecord::Line:
            length = record.code & 0x80 ? 4 : 2;
            break;
        case ScanRecord::Extended:
            length = static_cast<size_t>(
                version_ < ScanBytes::kWideTextVersion ? reader.ReadUInt8() : reader.ReadUInt16());
            // The number was read above, but no data follows it. Skipping that many bytes would
            // lose the records after it.
            if (record.GetSubtype() >= kLengthOnly && record.GetSubtype() <= kLastLengthOnly)
                length = 0;
            break;
        }
        record.data = reader.ReadBytes(length);
        if (record.data.size() < length) throw OPTImporterException(ResId(Texts::FileIsDamaged));
        stave.records.push_back(record);
    }
}
