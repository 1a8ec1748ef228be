#pragma once

#include "exchange/scan/scan_voices.h"
#include "score/housestyle/style_id.h"
#include "score/music.h"

#include <optional>
#include <vector>

class NoteRest;
class ScanStructure;
class Slur;
struct ScanChord;
struct ScanRecord;

// Lines and tuplets of a stave. They come before the chord that they begin with, and wait for it;
// slurs then wait for the chord that they end with.
class ScanLines {
public:
    ScanLines(Music& music, int stave, const ScanVoices& voices);

    struct WaitingTuplet {
        uint8_t voices;
        int number;
        int space;
        int unit;
        bool hasBracket;
    };
    // Nothing for other records.
    std::optional<WaitingTuplet> ReadTuplet(const ScanRecord& record) const;
    void Read(const ScanRecord& record);
    // The width of its system stands for that much time.
    void ReadHairpin(const ScanRecord& record, int systemLength);

    // Before a chord or rest takes its place, and when it has it.
    void PlaceTuplets(int bar, const ScanVoices::Place& place);
    void PlaceLines(int bar, const ScanVoices::Place& place, const ScanChord& chord, NoteRest& item,
                    int length);
    void EndSlurs(int bar, const ScanVoices::Place& place);
    void PlaceArpeggio(const NoteRest& chord, int direction);

private:
    static constexpr uint8_t kAnyVoice = 15;

    struct WaitingLine {
        uint8_t voices;
        int length;
        const StyleId* style;
        int16_t startDx = 0;
        int16_t endDx = 0;
    };
    struct OpenSlur {
        Slur* slur;
        int voice;
        int32_t start;
        int endTime; // when so much of its voice has passed
    };

    uint8_t ReadVoice(int code) const;
    void PlaceLine(int bar, const ScanVoices::Place& place, const WaitingLine& waiting);
    void PlaceSlur(int bar, const ScanVoices::Place& place, const WaitingLine& waiting, int length);
    int LimitLength(int bar, int position, int length) const;

    Music& music_;
    int stave_;
    const ScanVoices& voices_;
    std::vector<WaitingTuplet> tuplets_;
    std::vector<WaitingLine> lines_;
    std::vector<OpenSlur> slurs_;
};
