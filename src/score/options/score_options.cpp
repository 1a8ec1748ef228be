/*
 * Changes, stores and loads the options of a score, many of which can differ from part to part.
 * The list in score_options.inc is included again and again with other macros, which turn it into
 * setters, undo cases, reading and writing. Setters record for undo and tell the score what to do
 * again, while the view state and the helpers for layout and overrides write directly. Reading can
 * also pass values on to another score's options, for an import.
 */
#include "score/options/score_options.h"

#include "score/options/option_streams.h"

#include <cmath>

using namespace OptionNotice;
using enum StoreKind;

float ScoreOptions::defaultZoom_ = 1;

// The store kind from the list decides where the value goes: to the part itself, or to whichever
// value is in force for it. An equal value is ignored unless the edit is forced, and PartOnly
// options refuse the full score.
#define PART_OPTION(key, type, initial, id, notices, store, ...)                                   \
    void ScoreOptions::Set##key(const type& value, const EditContext& edit) {                      \
        SetPartOption(*this, key##_, value, id, notices, store, edit);                             \
    }
#include "score/options/score_options.inc"

// Goes through the setters, so undoing a change gives the same notices, such as a new layout, as
// making it.
void ScoreOptions::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    switch (id) {
#define PART_OPTION(key, type, initial, id, notices, store, ...)                                   \
    case id:                                                                                       \
        return Set##key(FromPropertyValue<type>(value), context);
#include "score/options/score_options.inc"
    default:
        return Editable::ApplyUndoValue(id, value, context);
    }
}

// Writes zoom and page position without an undo step or a notice.
void ScoreOptions::ResetViewState(const PartSelection& part) {
    SetSavedZoom(part, 0, GetDefaultZoom());
    constexpr int32_t x = -256;
    constexpr int32_t y = 96;
    SetSavedPagePosition(part, x, y);
}

void ScoreOptions::SetSavedZoom(const PartSelection& part, int32_t kind, float factor) {
    *PartValueRef<float>(SaveZoomFactor_, part) = factor;
    *PartValueRef<int32_t>(SaveScoreZoomType_, part) = kind;
}

void ScoreOptions::SetSavedPagePosition(const PartSelection& part, int32_t x, int32_t y) {
    *PartValueRef<int32_t>(SaveFirstPageXOffset_, part) = x;
    *PartValueRef<int32_t>(SaveFirstPageYOffset_, part) = y;
}

// The names are copied with the values of all parts. The three switches are turned off for the
// full score alone; a part with its own value keeps it.
void ScoreOptions::SimplifyLayoutOptions() {
    NameAtNewSection_ = NameSubsequently_;
    for (PartMap<bool>* option : {&ShowMultiRests_, &UseAutoPageBreaks_, &PrintBadAutoPageBreaks_})
        option->Override(kFullScore) = false;
}

// Options not stored as Set are changed through EditInForce, which would reach the full score's
// value if the part had none of its own. Calling Override for its effect alone gives the part that
// value. The full score needs none, as its value is the default.
void ScoreOptions::MakeOverridesForPart(int32_t part) {
    if (part == kFullScore) return;
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    if (store != Set) key##_.Override(part);
#include "score/options/score_options.inc"
}

// Reads from the source part and writes to the part of the edit. Each option that differs is a
// recorded change of its own; PartOnly options are left out when the edit is for the full score.
void ScoreOptions::CopyBreakSettingsFromPart(int32_t source, const EditContext& edit) {
#define COPY(key) Set##key(Get##key(source), edit)
    COPY(UseAutoPageBreaks);
    COPY(AutoPageBreaksAtBarRests);
    COPY(AutoPageBreaksAtFinalBarlines);
    COPY(AutoPageBreaksEveryPage);
    COPY(AutoPageBreaksMinBarRests);
    COPY(AutoPageBreaksMinPageFull);
    COPY(PreferLongerRestBeforeAutoPageBreak);
    COPY(BadAutoPageBreaksUseSymbol);
    COPY(BadAutoPageBreaksSymbol);
    COPY(BadAutoPageBreaksText);
    COPY(PrintBadAutoPageBreaks);
    COPY(ShowMultiRests);
    COPY(AutoSplitMultiRests);
    COPY(MultiRestSplittingRule);
    COPY(MultiRestSplittingGroupSize);
    COPY(MultiRestSplittingMultiple);
    COPY(UseTacetMultiRests);
    COPY(UseAutoSystemBreaks);
    COPY(AutoSystemBreakRule);
    COPY(RegularAutoSystemBreakGroupSize);
    COPY(AutoSystemBreaksAtRehearsalMarks);
    COPY(AutoSystemBreaksAtTempoText);
    COPY(AutoSystemBreaksAtDoubleBarlines);
    COPY(AutoSystemBreaksAtKeyChanges);
    COPY(AutoSystemBreaksAtMultiRests);
    COPY(MinAutoSystemBreakMultiRestSize);
    COPY(MinFullSystemForAutoSystemBreaks);
#undef COPY
}

// The key in the file is the name in the list, so renaming an option there changes the format. The
// remaining arguments become Later: none means the option is in every file, while From(5, 6) and a
// value give that value, not the initial one, to scores before 5.6.
#define FIELD(key, type, initial, ...)                                                             \
    read.Plain(u"" #key, &ScoreOptions::key##_, Later<type>(__VA_ARGS__));
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    read.PerPart(u"" #key, &ScoreOptions::key##_, store, Later<PartMap<type>>(__VA_ARGS__));
void ScoreOptions::Read(ScoreInStream& stream, const ImportTarget<ScoreOptions>& target) {
    OptionReader<ScoreOptions> read(stream, *this, target);
#define FIRST_OPTIONS
#include "score/options/score_options.inc"

    // The macros are defined again because the list undefines them at its end. This second group
    // has to match the one in Serialize.
    stream.SizedSection([&] {
#define FIELD(key, type, initial, ...)                                                             \
    read.Plain(u"" #key, &ScoreOptions::key##_, Later<type>(__VA_ARGS__));
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    read.PerPart(u"" #key, &ScoreOptions::key##_, store, Later<PartMap<type>>(__VA_ARGS__));
#define LATER_OPTIONS
#include "score/options/score_options.inc"
    });

    JustifyTracking_ = 0; // no longer in use
    // Applies to the full score and to parts. Infinity would pass the test for more than 0, so it
    // is ruled out separately; NaN, 0 and negative zooms become 1 as well.
    MendValues(
        SaveZoomFactor_, [](float zoom) { return std::isfinite(zoom) && zoom > 0; }, 1.0f);
    constexpr int32_t mostPages = 1'000'000;
    // Zero and negative page numbers are allowed. 999,999 stays, but 1,000,000 becomes 1.
    MendValues(
        FirstPageNumber_, [](int32_t number) { return number > -mostPages && number < mostPages; },
        1);
}

void ScoreOptions::Serialize(ScoreOutStream& stream) const {
    // The file of a part is a score of its own, which is printed once.
    const int32_t part = stream.GetCurrentPartId();
    // Works on a copy because this object is const and keeps its number of copies. The second call
    // finds 1 there and goes on to write, so it calls itself just once.
    if (part != kFullScore && GetPartCopies(part) != 1) {
        ScoreOptions ofPart(*this);
        ofPart.PartCopies_.Override(part) = 1;
        return ofPart.Serialize(stream);
    }

// The comma appears only when the list gives a version, which picks the matching WriteOption. An
// option marked Never is left out, as its version is above that of any file, and the value for
// older scores is ignored in writing.
#define FIELD(key, type, initial, ...)                                                             \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define FIRST_OPTIONS
#include "score/options/score_options.inc"

    stream.SizedSection([&] {
#define FIELD(key, type, initial, ...)                                                             \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define LATER_OPTIONS
#include "score/options/score_options.inc"
    });
}
