#pragma once

#include <cstdint>

class EditContext;

// The place in the score where typed notes go.
struct Caret {
    enum Mode : int32_t { None, NoteInput, Repitch };

    Mode mode = None;
    int32_t stave = 0;
    int16_t bar = 1;
    int16_t position = 0;
    int32_t string = 0;   // of a tablature stave, from 0 at the bottom
    bool isOnTab = false; // its stave is a tablature stave
    // Repitch: the selected note has its new pitch, the next one comes.
    bool isPastSelection = false;
};

// Keeps the caret, which all views share.
class CaretOwner {
public:
    virtual Caret::Mode GetInputMode() const = 0;
    // The caret stays where it is.
    virtual void SetInputMode(Caret::Mode mode, const EditContext& edit) = 0;
    virtual const Caret& GetCaret() const = 0;
    virtual void SetCaret(const Caret& caret, const EditContext& edit) = 0;

protected:
    ~CaretOwner() = default;
};
