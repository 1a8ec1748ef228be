/*
 * Changes a keyword list so that each step can be undone. Inserting, removing and replacing all
 * change the list, note the change for playback and then add an action that holds what is needed
 * to go back. Undo calls the opposite function, which adds an action in its turn, so an undo can
 * itself be reversed. The actions refer to the list, which has to outlive them.
 */
#include "score/playback/keyword_edits.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/undo/action.h"

#include <algorithm>

namespace {

// Playback has to read the whole score anew: what it has interpreted points to the old words.
void NoteOtherWords(const EditContext& edit) {
    edit.Changes().SetOptionsChanged(true);
    edit.Changes().SetPlaybackChanged();
}

class KeywordAddedAction : public Action {
public:
    KeywordAddedAction(KeywordList& list, int position)
        : Action(Kind::Added), list_(list), position_(position) {}
    void Undo(const EditContext& edit) override { RemoveKeyword(list_, position_, edit); }

private:
    KeywordList& list_;
    int position_;
};

class KeywordRemovedAction : public Action {
public:
    KeywordRemovedAction(KeywordList& list, int position, std::unique_ptr<Keyword> keyword)
        : Action(Kind::Removed), list_(list), position_(position), keyword_(std::move(keyword)) {}
    // Hands the keyword back to the list, so one action can be undone only once.
    void Undo(const EditContext& edit) override {
        InsertKeyword(list_, position_, std::move(keyword_), edit);
    }

private:
    KeywordList& list_;
    int position_;
    std::unique_ptr<Keyword> keyword_;
};

class KeywordsReplacedAction : public Action {
public:
    KeywordsReplacedAction(KeywordList& list, KeywordList old)
        : Action(Kind::Changed), list_(list), old_(std::move(old)) {}
    void Undo(const EditContext& edit) override { ReplaceKeywords(list_, std::move(old_), edit); }

private:
    KeywordList& list_;
    KeywordList old_;
};

} // namespace

void ReplaceKeywords(KeywordList& list, KeywordList words, const EditContext& edit) {
    // After the swap, words holds the old list, which moves into the action without copying a
    // keyword.
    list.swap(words);
    NoteOtherWords(edit);
    edit.AddAction(std::make_unique<KeywordsReplacedAction>(list, std::move(words)));
}

// The position may equal the size of the list, which appends.
void InsertKeyword(KeywordList& list, int position, std::unique_ptr<Keyword> keyword,
                   const EditContext& edit) {
    list.insert(list.begin() + position, std::move(keyword));
    NoteOtherWords(edit);
    edit.AddAction(std::make_unique<KeywordAddedAction>(list, position));
}

void RemoveKeyword(KeywordList& list, int position, const EditContext& edit) {
    const auto place = list.begin() + position;
    // Taken out before erase, which would destroy it. The action then owns this same object, and
    // undo puts it back rather than a copy.
    std::unique_ptr<Keyword> removed = std::move(*place);
    list.erase(place);
    NoteOtherWords(edit);
    edit.AddAction(std::make_unique<KeywordRemovedAction>(list, position, std::move(removed)));
}

// Passes over entries that are not a MusicKeyword and inserts copies, leaving the source as it is.
// Merging B, C into A, B puts C at the end; B stays, or with replace is exchanged at position 1,
// recorded as a removal and an insertion.
void MergeKeywords(KeywordList& list, const KeywordList& source, bool replace,
                   const EditContext& edit) {
    for (const auto& keyword : source) {
        const auto* const word = As<MusicKeyword>(keyword);
        if (!word) continue;
        const auto existing = std::find_if(list.begin(), list.end(), [&](const auto& entry) {
            return entry->TypeId() == TypeCode::MusicKeyword && entry->GetText() == word->GetText();
        });
        // Worked out before RemoveKeyword invalidates the iterator. For a word that was not found
        // it is the size of the list.
        int position = static_cast<int>(existing - list.begin());
        if (existing != list.end()) {
            if (!replace) continue;
            RemoveKeyword(list, position, edit);
        }
        InsertKeyword(list, position, std::make_unique<MusicKeyword>(*word), edit);
    }
}
