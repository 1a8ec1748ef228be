#pragma once

#include "score/housestyle/stave_type.h"
#include "score/item.h"
#include "score/text/styled_string.h"

#include <vector>

// How one string is played.
struct FrameString {
    enum State : uint8_t { NotPlayed, Played, UnderBarre };

    uint8_t chrom2 = 0; // the sounding pitch, in quarter tones
    uint8_t fretState = NotPlayed;

    // The pitch of a string that is not played means nothing.
    bool operator==(const FrameString& other) const {
        return fretState == other.fretState && (fretState == NotPlayed || chrom2 == other.chrom2);
    }
};

// A chord diagram: how a chord is fingered on a fretted instrument, with the name of the chord
// above it. The tuning of a stave type gives the strings.
class GuitarFrame : public Item {
public:
    // Root, kind and bass of the chord, by their numbers.
    struct Description {
        uint32_t root = 0;
        uint32_t type = 0;
        uint32_t bass = 0;

        bool operator==(const Description&) const = default;
    };

    explicit GuitarFrame(StaveType* type = nullptr, int16_t position = 0);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<GuitarFrame>(*this); }
    int TypeId() const override { return TypeCode::GuitarFrame; }

    StaveType* GetStaveType() const { return type_; }
    const std::vector<FrameString>& GetStrings() const { return strings_; }
    int GetNumStrings() const { return static_cast<int>(strings_.size()); }
    bool SetString(int index, const FrameString& string); // whether it was so before
    int GetStringFret(int index) const;                   // -1 for a string that is not played

    const StyledString& GetChordName() const { return chordName_; }
    void SetChordName(const StyledString& name, bool custom);
    bool HasCustomChordName() const { return customChordName_; }
    const Description& GetDescription() const { return description_; }
    void SetDescription(const Description& description) { description_ = description; }

    bool ShowsName() const { return showName_; }
    bool ShowsFrame() const { return showFrame_; }
    void SetShown(bool name, bool frame) {
        showName_ = name;
        showFrame_ = frame;
    }
    int GetLowestFret() const { return lowestFret_; }

    // One character for every string, "-" for none.
    const String& GetFingerings() const { return fingerings_; }
    void SetFingerings(const String& fingerings);
    bool ShowsFingerings() const { return showFingerings_; }
    void SetShowsFingerings(bool on) { showFingerings_ = on; }

    void RemapStyles(const StyleMapper& mapper) override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

protected:
    void CountStyleUses(int delta) override;

private:
    void MakeStrings();
    void ReadStrings(ScoreInStream& stream);

    StyleRef<StaveType> type_;
    std::vector<FrameString> strings_;
    StyledString chordName_;
    StyledString fretNumber_;
    bool customChordName_ = false;
    bool showName_ = true;
    bool showFrame_ = true;
    bool lowestFretResetOnDraw_ = true;
    uint32_t lowestFret_ = 1;
    String fingerings_;
    bool showFingerings_ = false;
    StyleRef<TextStyle> fingeringStyle_;
    Description description_;
};
