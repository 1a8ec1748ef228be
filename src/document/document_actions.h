#pragma once

#include "score/edit_context.h"
#include "score/undo/action.h"

#include <memory>
#include <utility>

// Records how to bring back a setting of the document: restore(old, context) is its setter.
template <typename Value, typename Restore>
void RecordDocumentValue(const EditContext& edit, const Value& old, Restore restore) {
    class DocumentAction : public Action {
    public:
        DocumentAction(const Value& value, Restore setter)
            : Action(Kind::Changed), old_(value), restore_(std::move(setter)) {}
        void Undo(const EditContext& context) override { restore_(old_, context); }

    private:
        Value old_;
        Restore restore_;
    };
    if (edit.IsRecording()) edit.AddAction(std::make_unique<DocumentAction>(old, restore));
}
