#pragma once

#include "core/text/utf16_string.h"

// A chord by its root, its type and its bass. Root and bass are numbers of NoteSpelling, the type
// is one of ChordTypeTable; -1 for none.
class ChordName {
public:
    ChordName() = default;
    ChordName(int root, int quality, int bass)
        : quality_(quality), root_(root), bass_(bass), isQualityRecognised_(true),
          isRootRecognised_(true) {}
    explicit ChordName(const String& text) { Parse(text); }

    int GetRoot() const { return root_; }
    int GetQuality() const { return quality_; }
    int GetBass() const { return bass_; } // the root, unless the chord has another one
    // Whether a text said so in words that are known, or others had to be guessed.
    bool IsQualityRecognised() const { return isQualityRecognised_; }
    bool IsRootRecognised() const { return isRootRecognised_; }
    bool IsValid() const { return root_ != -1 && quality_ != -1 && bass_ != -1; }

    int GetRootPitchClass() const; // in quarter tones above C; 0 for none
    int GetBassPitchClass() const;

    String GetText() const;
    String GetTextWithSuffix(const String& suffix) const;
    // Reads a chord symbol as people type it; answers what stands after its root.
    String Parse(const String& text);

    void Transpose(int steps, int quarterTones);
    void MoveWithinKey(int steps, int sharps);

    // The same chord; where it was known from doesn't matter.
    bool operator==(const ChordName& other) const {
        return quality_ == other.quality_ && root_ == other.root_ && bass_ == other.bass_;
    }

private:
    int quality_ = -1;
    int root_ = -1;
    int bass_ = -1;
    bool isQualityRecognised_ = false;
    bool isRootRecognised_ = false;
};
