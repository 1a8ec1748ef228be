#pragma once

#include <array>
#include <cstdint>

class TreeNode;

// How freely notes that were played may be read as tuplets: the higher, the more of their notes may
// be missing (Moderate), or stand beside their places (Complex).
enum class TupletComplexity : int32_t { None, Simple, Moderate, Complex };

// How music that was played on a keyboard, or comes from a MIDI file, is written down. Durations
// are positions, 256 to a crotchet.
struct RenotationOptions {
    static constexpr int kMostTupletNotes = 10;
    static constexpr int kMostBars = 9999; // that a recording adds

    void Load(const TreeNode& section); // without stored options they stay
    void Store(TreeNode& section) const;

    bool adjustRhythms = true;
    int32_t minNoteValue = 64;
    std::array<TupletComplexity, kMostTupletNotes + 1> tuplets = MakeTuplets(); // by their notes
    int32_t flexibility = 1;
    int32_t tempoScale = 100;   // per cent
    int32_t minimumBars = 100;  // from where a recording starts
    bool autoSplitPoint = true; // else music for two staves is divided at splitPitch
    int32_t barsIntro = 1;
    bool staccato = true;
    bool tenuto = false;
    uint8_t splitPitch = 120; // quarter tones
    uint8_t voice = 0;        // where only one is used
    bool useMultipleVoices = true;
    bool replace = true;             // what the score holds already
    float staccatoThreshold = 0.35F; // of the written length
    float tenutoThreshold = 1.2F;
    bool joinNotesOnDrumStaves = true;

    // The finest grid that notes are moved to.
    int GetGrid() const;

    bool operator==(const RenotationOptions&) const = default;

private:
    static constexpr std::array<TupletComplexity, kMostTupletNotes + 1> MakeTuplets() {
        std::array<TupletComplexity, kMostTupletNotes + 1> settings = {};
        settings[3] = settings[6] = TupletComplexity::Simple;
        return settings;
    }
};
