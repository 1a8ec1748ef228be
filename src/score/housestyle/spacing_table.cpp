/*
 * Turns a few widths of note values into a table of 256 widths per part, and edits, stores and
 * undoes the rule behind it. Each value has its own map of parts, and widths_ is derived from
 * seven of them, so SetValues and Read end by rebuilding it. An edit is recorded as a copy of the
 * whole table, which brings its widths along when ApplyUndoValue puts it back.
 */
#include "score/housestyle/spacing_table.h"

#include "core/maths.h"
#include "score/options/option_streams.h"

#include <set>

namespace {

constexpr int32_t kWholeRule = 88000; // undo number

// The values in force wouldn't tell which of them the part has of its own.
void RecordWhole(SpacingTable& table, const EditContext& edit) {
    // Has to run before a value changes, as the record is a copy of the table as it stands.
    if (!edit.IsRecording()) return;
    constexpr bool hadOwnValue = true;
    edit.AddAction(std::make_unique<PartPropertyChangeAction>(
        table, kWholeRule, PropertyValue::Record(table), 0, edit.part, hadOwnValue));
}

} // namespace

SpacingTable::SpacingTable() {
    // GetWidth reads widths_ as it is, so a new table needs the widths of the initial values at
    // once.
    RebuildWidths(PartSelection());
}

SpacingRuleValues SpacingTable::GetValues(PartNumber part) const {
    SpacingRuleValues values;
// Expands for each rule of the list, so a rule added there reaches GetValues and SetValues by
// itself. The stored lists further down have to be extended by hand.
#define SPACING(key, type, initial) values.key = Get##key(part);
#include "score/housestyle/spacing_rules.inc"
    return values;
}

void SpacingTable::SetValues(const SpacingRuleValues& values, const EditContext& edit) {
    RecordWhole(*this, edit);
// A value that the part already has, be it shared with the full score, isn't set again. Otherwise
// each edit would give the part values of its own for the whole rule.
#define SPACING(key, type, initial)                                                                \
    if (key##_.Get(edit.part) != values.key) key##_.Set(edit, values.key);
#include "score/housestyle/spacing_rules.inc"
    if (edit.part == kFullScore)
        RebuildAllWidths(); // parts have some widths of their own and share the others
    else
        RebuildWidths(edit);
}

void SpacingTable::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    if (id != kWholeRule) return Editable::ApplyUndoValue(id, value, context);
    // Recording the present state before it is replaced gives the opposite step, so that an undo
    // can be redone.
    RecordWhole(*this, context);
    *this = value.AsRecord<SpacingTable>();
}

void SpacingTable::RebuildWidths(const PartSelection& part) {
    const SpacingRuleValues values = GetValues(part);
    // Index i stands for 8 * i positions, so 8 is a sixteenth, 32 a quarter and 128 a whole note.
    // A segment starts at the exact width of its note value and leaves its end to the next one.
    const struct {
        int first;
        int last; // not included
        int from;
        int to;
    } segments[] = {
        {0, 8, values.Minimum, values.Sixteenth}, {8, 16, values.Sixteenth, values.Eighth},
        {16, 32, values.Eighth, values.Quarter},  {32, 64, values.Quarter, values.Half},
        {64, 128, values.Half, values.Whole},     {128, kCount, values.Whole, values.DoubleWhole},
    };
    Widths widths;
    // With Eighth 50 and Quarter 82, index 20 gives 50 + 32 * 4 / 16 = 58. The last segment stops
    // at index 255, one step before DoubleWhole, and GetWidth uses that entry for longer times
    // too.
    for (const auto& [first, last, from, to] : segments)
        for (int i = first; i < last; ++i)
            widths[i] =
                static_cast<int16_t>(from + FloorDivide((to - from) * (i - first), last - first));
    *PartValueRef<Widths>(widths_, part) = widths;
}

// Parts that differ in any width need a table of their own.
void SpacingTable::RebuildAllWidths() {
    // A set, since a part that differs in several widths needs one rebuild. Parts that differ only
    // in other values are left out and share the full score's table.
    std::set<int32_t> parts;
    for (const auto* width :
         {&Minimum_, &Sixteenth_, &Eighth_, &Quarter_, &Half_, &Whole_, &DoubleWhole_})
        for (const auto& entry : width->Overrides())
            parts.insert(entry.part);
    // Without this, a part that no longer differs would keep its old table.
    widths_.RemoveOverrides();
    RebuildWidths(PartSelection());
    for (int32_t part : parts)
        RebuildWidths(PartSelection(part));
}

// The order in the file, and the versions that values came with.
#define STORED_SPACING(FIELD)                                                                      \
    FIELD(DefaultBarRestWidth, 0)                                                                  \
    FIELD(DefaultStartOfBarGap, 0)                                                                 \
    FIELD(Minimum, 0)                                                                              \
    FIELD(Sixteenth, 0)                                                                            \
    FIELD(Eighth, 0)                                                                               \
    FIELD(Quarter, 0)                                                                              \
    FIELD(Half, 0)                                                                                 \
    FIELD(Whole, 0)                                                                                \
    FIELD(DoubleWhole, 0)
// These lie inside the sized section. Read skips the entries that a file is too old for, so a
// wrong version here makes it look for a value that isn't there.
#define LATER_STORED_SPACING(FIELD)                                                                \
    FIELD(IncludeLyrics, From(3, 7))                                                               \
    FIELD(HookWidth, From(10, 5))                                                                  \
    FIELD(MinSpaceAroundNote, From(10, 9))                                                         \
    FIELD(MinSpaceBeforeAccidental, From(10, 9))                                                   \
    FIELD(MinSpaceAroundLegerLine, From(10, 9))                                                    \
    FIELD(MinSpaceAtStartOfBar, From(10, 9))                                                       \
    FIELD(MinSpaceAtEndOfBar, From(10, 9))                                                         \
    FIELD(SpaceAroundGraceNote, From(10, 9))                                                       \
    FIELD(ExtraSpaceAfterLastGraceNote, From(10, 9))                                               \
    FIELD(AllowFirstLyricOverhang, From(10, 11))                                                   \
    FIELD(AllowSpaceForHyphen, From(10, 12))                                                       \
    FIELD(AllowSpaceForVoiceConflicts, From(10, 17))

void SpacingTable::Serialize(ScoreOutStream& stream) const {
#define FIELD(key, since) WriteOption(stream, u"" #key, key##_, since);
    STORED_SPACING(FIELD)
    stream.SizedSection([&] { LATER_STORED_SPACING(FIELD) });
#undef FIELD
}

void SpacingTable::Read(ScoreInStream& stream, const ImportTarget<SpacingTable>& target) {
    const SpacingRuleValues initial;
    const auto read = [&](const WChar* key, auto& value, auto older, auto* targetValue,
                          uint32_t since) {
        // Resetting first gives files that are too old the initial value, not what the table held
        // before. A file of 10.9, for instance, gets the initial AllowFirstLyricOverhang, which
        // came with 10.11.
        if (since) value = std::remove_reference_t<decltype(value)>(older);
        // Leaving here also skips the import, so the target keeps its own value where the file has
        // none.
        if (stream.GetFileVersion() < since) return;
        stream.PerPart(key, value);
        if (targetValue)
            ImportPartValue(*targetValue, value.Default(), target.part, StoreKind::Set);
    };
#define FIELD(key, since)                                                                          \
    read(u"" #key, key##_, initial.key, target.options ? &target.options->key##_ : nullptr, since);
    STORED_SPACING(FIELD)
    stream.SizedSection([&] { LATER_STORED_SPACING(FIELD) });
#undef FIELD
    // The widths between note values aren't stored, so they are worked out from what was just
    // read.
    RebuildAllWidths();
}
