/*
 * Swaps the clipboard back if it still holds the later text, and records the opposite swap in
 * turn.
 */
#include "view/text/clipboard_text_action.h"

#include "gui/clipboard.h"
#include "score/edit_context.h"

#include <memory>

void ClipboardTextAction::Undo(const EditContext& context) {
    if (!Clipboard::HasText() || Clipboard::GetText() != after_) return;
    Clipboard().CopyText(before_);
    context.AddAction(std::make_unique<ClipboardTextAction>(after_, before_));
}
