#pragma once

#include "score/housestyle/style_id.h"
#include "score/playback/keyword.h"

#include <memory>
#include <vector>

// A word or sign of the score and what it does in playback: an entry of the playback dictionary.
// Which of the values mean something depends on the category.
class MusicKeyword : public Keyword {
public:
    enum class Category : int32_t {
        Volume,
        VolumeChange,
        LengthScale,
        Tempo,
        TempoChange,
        Patch,
        Metronome,
        Pressure,
        Rubato,
        Swing,
        Ritard,
        NamedPatch,
        RepeatBehaviour,
        ControlChange,
        None,
        Unknown,
    };

    MusicKeyword() = default;
    MusicKeyword(const String& text, Category category, bool endOfWord = false)
        : Keyword(text, endOfWord, false, true), category(category) {}
    int TypeId() const override { return TypeCode::MusicKeyword; }

    Category category = Category::Volume;
    uint8_t volume = 0;
    int8_t volumeChange = 0;
    bool isInstantaneous = false;
    uint8_t lengthScale = 100; // percent
    float crotchetsPerMinute = 0;
    uint8_t tempoChange = 0;
    int16_t bank = kNoBank;
    uint8_t program = 0;
    int16_t beatLength = 0;
    uint8_t pressure = 0;
    int16_t rubatoLength = 0;
    StyleId swing;
    uint8_t tempoPercent = 100;
    uint8_t duration = 0;
    String instrument;
    uint8_t repeatBehaviour = 0;
    uint8_t controller = 0;
    uint8_t controlValue = 0;

    static constexpr int16_t kNoBank = -1;
    // Changes of tempo that are no percentages.
    static constexpr uint8_t kBackToLastMark = 0;
    static constexpr uint8_t kBackToFirstMark = 255;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename Stream, typename Self>
    static void Values(Stream& stream, Self& self);
    template <typename Stream, typename Self>
    static void LaterValues(Stream& stream, Self& self);
};

// "TempoKeyword" and the like, as files name a category.
String KeywordKindName(MusicKeyword::Category category);
MusicKeyword::Category KeywordKindFromName(const String& name); // Unknown for any other text

// The words of a score that playback knows, in the order in which they are tried.
using KeywordList = std::vector<std::unique_ptr<Keyword>>;
void WriteKeywords(ScoreOutStream& stream, const WChar* key, const KeywordList& keywords);
// Entries of an unknown type are left out.
void ReadKeywords(ScoreInStream& stream, const WChar* key, KeywordList& keywords);
