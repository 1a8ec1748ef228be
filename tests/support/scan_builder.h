/*
 * Assembles the bytes of a scan file. Stave opens a stave, the calls after it append records to
 * the latest one, and Get puts the header before all staves and returns the file. Nearly all calls
 * return the builder, so they can be chained. The low three bits of a record's first byte tell its
 * kind, and the bits above them hold flags or small values.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Writes files as the scanning program does, in their newest version.
class ScanBuilder {
public:
    // A whole note is 7.
    enum Length { Quarter = 5, Half = 6, Whole = 7 };

    explicit ScanBuilder(int version = 4) : version_(version) {}

    ScanBuilder& Stave(const std::string& name, int flags = 0) {
        staves_.push_back({name, flags, {}});
        return *this;
    }
    ScanBuilder& Clef(int kind) { return Add({kind | 1, 0}); }
    ScanBuilder& Key(int sharps) {
        const int count = sharps < 0 ? -sharps : sharps;
        // Three sharps give 0x3A, three flats 0x32: the count sits above bit 3, which marks
        // sharps.
        return Add({count << 4 | (sharps > 0 ? 8 : 0) | 2});
    }
    // The bottom is given as a power of two: 6/8 is Time(6, 3) and gives the bytes 51 and 4.
    ScanBuilder& Time(int top, int powerOfBottom) { return Add({top << 3 | 3, 7 - powerOfBottom}); }
    // Places count half spaces, 16 is the middle line; accidentals: 2 for a sharp.
    ScanBuilder& Note(int length, int place, int accidental = 0, int voice = 0) {
        // Place has five bits, so it must stay below 32; a sharp on the middle line gives 2 << 5 |
        // 16 = 80.
        return Add({1 << 3 | 4, length << 2, 0, 0, voice << 3, accidental << 5 | place});
    }
    ScanBuilder& BarRests(int bars) { return Add({(bars & 7) << 4 | 8 | 5, bars >> 4}); }
    ScanBuilder& Slur(int length) {
        // Lengths count in eighths of the given units, low byte first: 1024 becomes 128, 0.
        return Add({0x80 | 0x08 | 6, length / 8 & 0xFF, length / 8 >> 8, 0, 0x80});
    }
    ScanBuilder& Tuplet(int number, int space, int unit) {
        // The room of the whole tuplet: 3 in the space of 2 with unit 256 gives 64.
        const int units = space * unit / 8;
        return Add({0x80 | 6, units & 0xFF, units >> 8, number | 0x80, unit / 8 - 1});
    }
    ScanBuilder& Barline(int kind = 0) { return Add({kind}); }
    ScanBuilder& Words(int subtype, const std::string& text) {
        // Counts the two zeros after it and two bytes a letter, so "dolce" has 12.
        const int length = 2 + 2 * static_cast<int>(text.size());
        Add({subtype | 7, length & 0xFF, length >> 8, 0, 0});
        for (const char letter : text)
            Add({letter, 0});
        return *this;
    }
    // Needs a stave, so Stave must have been called before.
    ScanBuilder& Add(const std::vector<int>& bytes) {
        for (const int byte : bytes)
            staves_.back().records.push_back(static_cast<char>(byte));
        return *this;
    }

    std::string Get() const {
        // The explicit length keeps the zero at the end, where a plain literal would stop.
        std::string file("Tessavon \0", 10);
        file.push_back(static_cast<char>(version_));
        constexpr int width = 1050; // A4, in fifths of a millimetre
        constexpr int height = 1485;
        constexpr int staveHeight = 35;
        // Low byte first: 1050 is written as 26, 4.
        for (const int byte : {width & 0xFF, width >> 8, height & 0xFF, height >> 8, staveHeight, 0, 0})
            file.push_back(static_cast<char>(byte));
        file.push_back(static_cast<char>(staves_.size()));
        for (const auto& stave : staves_) {
            file += std::string(2, '\0') + static_cast<char>(stave.flags);
            for (const char letter : stave.name)
                file += std::string{letter, '\0'};
            file += std::string(4, '\0'); // the ends of both names
            const auto length = static_cast<uint32_t>(stave.records.size());
            // The length comes before the records, in four bytes with the lowest first.
            for (int shift = 0; shift < 32; shift += 8)
                file.push_back(static_cast<char>(length >> shift));
            file += stave.records;
        }
        return file;
    }

private:
    struct StaveRecords {
        std::string name;
        int flags;
        std::string records;
    };

    int version_;
    std::vector<StaveRecords> staves_;
};
