#pragma once

#include <memory>

class EditContext;
class HouseStyle;

// Edits that can be undone of the entries that scores know by their position: `Entry` is Symbol or
// NoteStyle. New ones go to the end, so that the others keep their numbers.
template <typename Entry>
Entry& AddNumberedStyle(HouseStyle& house, std::unique_ptr<Entry> entry, const EditContext& edit);
template <typename Entry>
void ChangeNumberedStyle(HouseStyle& house, int position, const Entry& values,
                         const EditContext& edit);
