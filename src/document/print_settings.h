#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <vector>

// How a score, or one of its parts, is printed.
class PrintSettings : public Editable {
public:
    enum class Format : int32_t { Single, Spreads, Booklet, TwoUp };
    enum class SubRange : int32_t { All, Odd, Even };

    PrintSettings() { Reset(kA4Code, true); }
    int TypeId() const override { return TypeCode::PrintOptions; }

    void Reset(int32_t paperCode, bool landscape);

    // Paper, by the printer's code. A size of the program's table also sets width and length, in
    // whole millimetres.
    int32_t GetPaperSize() const { return paperSize_; }
    void SetPaperSize(int32_t paperCode);
    bool IsLandscape() const { return orientation_ != 0; }
    void SetLandscape(bool on);
    // Otherwise pages keep their size on any paper.
    bool FitsToPaper() const { return !(flags_ & KeepsSize); }
    void SetFitsToPaper(bool on) { flags_ = on ? flags_ & ~KeepsSize : flags_ | KeepsSize; }

    // Pages. See page_range.h for the range.
    bool IsAllPages() const { return allPages_ || range_.RemoveWhiteSpace().IsEmpty(); }
    void SetAllPages(bool all);
    const String& GetRange() const { return range_; }
    bool SetRange(const String& range); // false, and nothing changes, for one that is not valid

    int16_t copies = 1;
    bool collate = false;
    bool cropMarks = false;
    bool border = false;
    int32_t scale = 100; // percent
    int32_t normalSizeScale = 100;
    int32_t normalSizeOrientation = 1;
    Format format = Format::Single;
    SubRange normalSubRange = SubRange::All;
    SubRange bookletSubRange = SubRange::All;
    int32_t nUpNumber = 0;
    // The printer's own settings, as the platform gives them.
    std::vector<uint8_t> platformData;

    // Of the job at hand; not stored.
    bool isLastPageFirst = false;
    bool isTwoSided = false;      // of the sheets, where the printer can
    bool fileInformation = false; // at the foot of every page: print_footer.h
    bool usesViewOptions = false; // hidden objects and the like, as on the screen
    bool usesColours = false;     // else all is black
    bool programCollates = true;
    int32_t programCopies = 1;

    void Serialize(ScoreOutStream& stream) const override;
    // The choices of the last job are not taken over: a score prints whole, once, at its own size.
    void Read(ScoreInStream& stream);

    bool operator==(const PrintSettings& other) const;

private:
    static constexpr int32_t kA4Code = 9;
    enum Flag : uint32_t {
        HasOrientation = 0x01,
        HasPaperSize = 0x02,
        HasPaperWidth = 0x04,
        HasPaperLength = 0x08,
        IsSetUp = 0x10,
        KeepsSize = 0x20,
    };

    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
    void ReadPlatformData(ScoreInStream& stream);

    uint32_t flags_ = 0;
    int32_t paperSize_ = 0;
    int32_t orientation_ = 0;
    int16_t paperWidth_ = 0;
    int16_t paperLength_ = 0;
    bool allPages_ = true;
    String range_;
};
