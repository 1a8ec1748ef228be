#pragma once

class EditContext;
class Music;

enum class StylesToTransfer {
    All,
    Used // what objects of the other score refer to
};

// Gives a score the definitions of another one that it has nothing like: a StyleMapper between the
// two finds them all afterwards. What the score has stays as it is. All of it can be undone.
//
// The other score is only good for its music afterwards: definitions that nobody uses are gone.
void TransferStyles(Music& from, Music& to, StylesToTransfer which, const EditContext& edit);
