#pragma once

#include "core/logging/exceptions.h"
#include "core/text/text.h"

#include <cstdint>
#include <span>
#include <vector>

class DiskFile;

class OPTImporterException : public Exception {
public:
    using Exception::Exception;
};

// One fact about a stave, as the scanning program writes it.
struct ScanRecord {
    enum Type { Barline, Clef, Key, Time, Chord, Rest, Line, Extended };

    uint8_t code;
    std::span<const uint8_t> data;

    Type GetType() const { return static_cast<Type>(code & 7); }
    int GetSubtype() const { return code & 0xF8; }
    int GetByte(size_t index) const { return index < data.size() ? data[index] : 0; }
};

// A stave of the scanned pages.
struct ScanStave {
    String name;
    String shortName;
    int lines; // of percussion, or strings of tablature; 0 for others
    bool showsRhythms;
    bool isSmall;
    bool isTablature;
    bool startsInstrument;
    std::vector<ScanRecord> records;
};

// What a file of the scanning program says, in memory. Lengths are in millimetres.
class ScanFile {
public:
    enum class Kind { Other, Score, Backup };
    static Kind Identify(const DiskFile& file);

    // Throws an OPTImporterException for a file that cannot be read, is damaged, or newer.
    explicit ScanFile(const DiskFile& file);

    int GetVersion() const { return version_; }
    float GetPageWidth() const { return pageWidth_; }
    float GetPageHeight() const { return pageHeight_; }
    float GetStaveHeight() const { return staveHeight_; }
    const std::vector<ScanStave>& GetStaves() const { return staves_; }

private:
    void ReadRecords(std::span<const uint8_t> bytes, ScanStave& stave) const;

    std::vector<uint8_t> bytes_;
    std::vector<ScanStave> staves_;
    int version_ = 0;
    float pageWidth_ = 0;
    float pageHeight_ = 0;
    float staveHeight_ = 0;
};
