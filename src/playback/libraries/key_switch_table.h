#pragma once

#include <cstdint>
#include <map>
#include <vector>

enum class KeySwitchType : int32_t;

// Ways to play a note that a sample library may have a sound for.
enum class Technique : uint8_t {
    Ordinary,
    Mute, // the lute stop of a harpsichord
    Pizzicato,
    Harmonics,
    Solo, // the soft register of a harpsichord
    Roll, // a tremolo without measure
    Vibrato,
    Fluttertongue,
    NonLegato,
    HalfStepTrill,
    WholeStepTrill,
    UpBow,
    DownBow,
    LeftHand,
    RightHand,
    SnaresOn,
    Spiccato,
    Slap,
    UpPick,
    Fall,
    Cross, // a crossed notehead
    Distortion,
    Overdrive,
    Chorus,
    Phaser,
    Flanger,
    Wah,
};
// Those in force, the latest last.
using Techniques = std::vector<Technique>;

// What makes an instrument of a library change its sound.
struct KeySwitchAction {
    enum class Kind : uint8_t { Key, Program };

    Kind kind;
    uint8_t value;

    bool operator==(const KeySwitchAction&) const = default;
};

// The actions of one type of key switches, each for the techniques that it stands for.
class KeySwitchTable {
public:
    struct Row {
        Techniques techniques;
        KeySwitchAction action;
    };

    KeySwitchTable() = default;
    explicit KeySwitchTable(std::vector<Row> rows) : rows_(std::move(rows)) {}

    bool Lists(Technique technique) const;
    // For all techniques of those that the table lists. Null when there is none.
    const KeySwitchAction* Find(const Techniques& techniques, KeySwitchAction::Kind kind) const;
    // The oldest techniques give way until there is one, at last that of ordinary playing.
    const KeySwitchAction* Choose(const Techniques& techniques, KeySwitchAction::Kind kind) const;

private:
    Techniques Select(const Techniques& techniques, KeySwitchAction::Kind kind) const;
    const KeySwitchAction* FindExactly(const Techniques& techniques,
                                       KeySwitchAction::Kind kind) const;

    std::vector<Row> rows_;
};
using KeySwitchTables = std::map<KeySwitchType, KeySwitchTable>;
