/*
 * Keeps the default drum sounds in one static list and searches such lists from front to back, by
 * name or by key. The list is empty until LoadDefaultDrumNotes fills it; loading again replaces
 * the content, so pointers to its notes do not outlast that.
 */
#include "sounds/drum_notes.h"

#include "core/tree/tree_node.h"

#include <algorithm>

namespace {

std::vector<DrumNote>& EditDefaultDrumNotes() {
    static std::vector<DrumNote> notes;
    return notes;
}

} // namespace

const std::vector<DrumNote>& GetDefaultDrumNotes() {
    return EditDefaultDrumNotes();
}

void LoadDefaultDrumNotes(const TreeNode* root) {
    std::vector<DrumNote>& notes = EditDefaultDrumNotes();
    notes.clear();
    TreeNodeIterator children(root);
    // The mask keeps keys from 0 to 127: a label of 130 gives 2.
    while (const TreeNode* const child = children.Next())
        notes.push_back({child->Value(), static_cast<uint8_t>(child->Label().ToInt() & 127)});
}

// When a name occurs twice, the first note in the list wins.
std::optional<uint8_t> FindDrumKey(const std::vector<DrumNote>& notes, const String& name) {
    const auto found = std::find_if(notes.begin(), notes.end(),
                                    [&](const DrumNote& note) { return note.name == name; });
    return found == notes.end() ? std::nullopt : std::optional(found->key);
}

String FindDrumName(const std::vector<DrumNote>& notes, int key) {
    const auto found = std::find_if(notes.begin(), notes.end(),
                                    [&](const DrumNote& note) { return note.key == key; });
    return found == notes.end() ? String() : found->name;
}
