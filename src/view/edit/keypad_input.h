#pragma once

class ItemCreateSpec;
class ScoreView;

// A value that the user chose on the keypad changes what is selected, or what the current tool
// enters next; when neither takes it, note input begins. Choosing what is there already takes it
// back.
void ApplyItemCreateSpec(ScoreView& view, const ItemCreateSpec& value);
