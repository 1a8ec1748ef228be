/*
 * Holds the names that all script objects share and, built on them, those of the items in a bar:
 * offsets, position, voice, colour and visibility. Getters read for the part of the place, and
 * setters write through its bar edit context. Whole colours and their single parts go through one
 * pair of functions, so they share the same mask. Templates turn a colour part, a setter or a
 * visibility into plain functions that fit the table.
 */
#include "interpreter/sk_rvalue_array.h"
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

#include <algorithm>
#include <limits>

namespace {

// Keeps the lowest 24 bits, eight for each colour part.
constexpr int kColourMask = 0xFFFFFF;

// The parts of a colour by the place of their lowest bit.
enum ColourPart : int { Blue = 0, Green = 8, Red = 16 };

int GetColour(const ScriptPlace& place) {
    return static_cast<int>(place.item->GetColour(place.part));
}

void SetColour(const ScriptPlace& place, int colour) {
    // Whatever lies above the three colour parts is dropped, so a script that passes -1 sets
    // 0xFFFFFF.
    place.item->SetColour(static_cast<uint32_t>(colour & kColourMask), place.BarEdit());
}

template <ColourPart Part>
bool GetColourPart(const ScriptPlace& place, skRValue& value) {
    // The shift binds tighter than the mask. For 0x123456 the green part is 0x1234 & 0xFF, which
    // is 0x34.
    value = GetColour(place) >> Part & 0xFF;
    return true;
}

template <ColourPart Part>
bool SetColourPart(const ScriptPlace& place, const skRValue& value) {
    // Values out of range are moved to the nearest limit and not refused: 300 becomes 255 and -5
    // becomes 0.
    const int amount = std::clamp(value.ToInteger(), 0, 255);
    // Clears the eight bits of this part and leaves the other two as they are: green 255 in
    // 0x123456 gives 0x120056 and then 0x12FF56.
    SetColour(place, (GetColour(place) & ~(0xFF << Part)) | amount << Part);
    return true;
}

bool GetPosition(const ScriptPlace& place, skRValue& value) {
    // Scripts see a place from 0 to the bar's length, also for an item whose stored position lies
    // outside that range.
    value = std::clamp<int>(place.item->Position(), 0, place.bar->GetLength());
    return true;
}

// The setter is a template argument, so Dx and Dy share one range check.
template <void (Item::*Set)(int16_t, const BarEditContext&)>
bool SetOffset(const ScriptPlace& place, const skRValue& value) {
    using Limits = std::numeric_limits<int16_t>;
    const int offset = value.ToInteger();
    // Checked before the cast, because a wider number would wrap to some other offset without
    // notice.
    if (offset < Limits::min() || offset > Limits::max())
        return ReportScriptError(u"Item"_s, kOutOfRange);
    (place.item->*Set)(static_cast<int16_t>(offset), place.BarEdit());
    return true;
}

bool IsCount(const skRValueArray& arguments, int count, const String& where) {
    // The error is reported only when the counts differ, as || stops at a match. Callers use the
    // answer to leave before they change anything.
    return arguments.Count() == count || ReportScriptError(where, kWrongCount);
}

template <ItemVisibility Visibility>
bool SetVisibility(const ScriptPlace& place) {
    place.item->SetVisibility(Visibility, place.BarEdit());
    return true;
}

} // namespace

const ScriptNames& EditableNames() {
    static const ScriptNames names = {
        nullptr,
        {{u"Type", MakeGetter([](const ScriptPlace& place) {
              // Asks GetObject and not the item, because bars build on this table too.
              return String(place.GetObject()->TypeName());
          })},
         {u"IsALine",
          MakeGetter([](const ScriptPlace& place) { return place.GetObject()->IsLine(); })}},
        {},
        {},
    };
    return names;
}

const ScriptNames& ItemNames() {
    static const ScriptNames names = {
        &EditableNames(),
        {
            {u"Dx", MakeGetter([](const ScriptPlace& place) {
                 return static_cast<int>(place.item->GetDx(place.part));
             })},
            {u"Dy", MakeGetter([](const ScriptPlace& place) {
                 return static_cast<int>(place.item->GetDy(place.part));
             })},
            {u"Position", GetPosition},
            {u"VoiceNumber", MakeGetter([](const ScriptPlace& place) {
                 // The index counts from 0 and scripts count from 1, so index 0 is shown as voice
                 // 1.
                 return place.item->GetSingleVoiceIndex() + 1;
             })},
            {u"Color", MakeGetter([](const ScriptPlace& place) { return GetColour(place); })},
            {u"ColorRed", GetColourPart<Red>},
            {u"ColorGreen", GetColourPart<Green>},
            {u"ColorBlue", GetColourPart<Blue>},
            {u"ParentBar",
             MakeGetter([](const ScriptPlace& place) { return place.Object(*place.bar); })},
            {u"Hidden", MakeGetter([](const ScriptPlace& place) {
                 return place.item->IsHiddenIn(place.part);
             })},
            {u"XFRepeatable", MakeGetter([](const ScriptPlace& place) {
                 // A script learns only whether there is a marker, not which one.
                 return place.item->GetRepeatMarker() != nullptr;
             })},
        },
        {
            {u"Dx", SetOffset<&Item::SetDx>},
            {u"Dy", SetOffset<&Item::SetDy>},
            {u"Color",
             [](const ScriptPlace& place, const skRValue& value) {
                 SetColour(place, value.ToInteger());
                 return true;
             }},
            {u"ColorRed", SetColourPart<Red>},
            {u"ColorGreen", SetColourPart<Green>},
            {u"ColorBlue", SetColourPart<Blue>},
            {u"Hidden",
             [](const ScriptPlace& place, const skRValue& value) {
                 // The value is known only at run time, so it chooses between two instances of the
                 // template.
                 return value.ToBool() ? SetVisibility<ItemVisibility::Hidden>(place)
                                       : SetVisibility<ItemVisibility::Shown>(place);
             }},
        },
        {
            {u"SetColor",
             [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
                 if (!IsCount(arguments, 1, u"Item.SetColor"_s)) return false;
                 SetColour(place, arguments[0].ToInteger());
                 return true;
             }},
            {u"GetColor",
             [](const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
                 if (!IsCount(arguments, 0, u"Item.GetColor"_s)) return false;
                 result = GetColour(place);
                 return true;
             }},
            {u"ShowInParts",
             [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
                 // The visibility changes only when the count is right, since && stops at the
                 // first false.
                 return IsCount(arguments, 0, u"Item.ShowInParts"_s) &&
                        SetVisibility<ItemVisibility::PartsOnly>(place);
             }},
            {u"ShowInScore",
             [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
                 return IsCount(arguments, 0, u"Item.ShowInScore"_s) &&
                        SetVisibility<ItemVisibility::ScoreOnly>(place);
             }},
            {u"ShowInAll",
             [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
                 if (!IsCount(arguments, 0, u"Item.ShowInAll"_s)) return false;
                 // Takes another path than its two neighbours: it clears the hiding everywhere
                 // instead of setting one of the visibilities.
                 place.item->SetHiddenEverywhere(false, place.BarEdit());
                 return true;
             }},
        },
    };
    return names;
}
