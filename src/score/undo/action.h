#pragma once

#include <cstdint>

class EditContext;

// One undo record. Undoing calls the object's ordinary setter or list operation, which records the
// opposite change into the transaction that the undo opened: that transaction is the redo.
class Action {
public:
    enum class Kind : uint8_t {
        Removed = 0,       // undo puts the object back; the record owns it until then
        Added = 1,         // undo removes the object
        RemovedInPart = 2, // the same pair for the per-part form of a list
        AddedInPart = 3,
        Changed = 4, // undo restores the saved state
    };

    explicit Action(Kind kind) : kind_(kind) {}
    virtual ~Action() = default;
    Action(const Action&) = delete;
    Action& operator=(const Action&) = delete;

    virtual void Undo(const EditContext& context) = 0;

    // False for changes of the selection and of tools, which do not make the score unsaved.
    virtual bool ChangesDocument() const { return true; }

    // Keeps an object alive that the edit took out of the score.
    bool OwnsRemovedObject() const {
        return kind_ == Kind::Removed || kind_ == Kind::RemovedInPart;
    }

protected:
    Kind GetKind() const { return kind_; }
    bool IsDone() const { return done_; }
    void SetDone() { done_ = true; }

private:
    bool done_ = false;
    Kind kind_;
};
