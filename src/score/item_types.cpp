// Makes items by their type code, for readers.
#include "score/bar_rest.h"
#include "score/note_rest.h"

std::shared_ptr<Item> CreateItem(int typeCode) {
    switch (typeCode) {
    case TypeCode::BarRest:
        return std::make_shared<BarRest>();
    case TypeCode::NoteRest:
        return std::make_shared<NoteRest>();
    default:
        return nullptr;
    }
}
