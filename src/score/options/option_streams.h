#pragma once

#include "score/housestyle/style_id_stream.h"
#include "score/options/option_setters.h"
#include "score/options/part_number.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>

// How engraving rules and score options are stored.

constexpr uint32_t From(uint32_t major, uint32_t minor) {
    return FileVersion(major, minor);
}
constexpr uint32_t Never = 0xFFFFFFFF; // stored in a way of its own

// When an option came into the file, and the value that scores of older versions get.
template <typename T>
struct Later {
    Later() = default;
    template <typename Value>
    Later(uint32_t version, const Value& older) : since(version), olderValue(older) {}

    uint32_t since = 0; // 0: in every file
    T olderValue{};
};

// Stores an imported value for one part. Parts that hold an option for themselves keep the value
// even when it equals the full score's.
template <typename T>
void ImportPartValue(PartMap<T>& option, const T& value, const PartSelection& part,
                     StoreKind store) {
    if (store == StoreKind::Set)
        *PartValueRef<T>(option, part) = value;
    else
        option.Override(part.part) = value;
}

// How a part is laid out, names its player and counts rests: full scores do all that in other ways.
constexpr const WChar* kPartLayoutOptions[] = {
    u"ShowHitPoints",
    u"PartCopies",
    u"NameAtStart",
    u"NameSubsequently",
    u"NameAtNewSection",
    u"FirstPageNumber",
    u"ShowMultiRests",
    u"UseTacetMultiRests",
    u"AutoSplitMultiRests",
    u"UseAutoPageBreaks",
    u"AutoPageBreaksEveryPage",
    u"AutoPageBreaksMinBarRests",
    u"AutoPageBreaksMinPageFull",
    u"AutoPageBreaksAtFinalBarlines",
    u"AutoPageBreaksAtBarRests",
    u"PreferLongerRestBeforeAutoPageBreak",
    u"PrintBadAutoPageBreaks",
    u"BadAutoPageBreaksUseSymbol",
    u"UseAutoSystemBreaks",
    u"AutoSystemBreakRule",
    u"AutoSystemBreaksAtRehearsalMarks",
    u"AutoSystemBreaksAtTempoText",
    u"AutoSystemBreaksAtDoubleBarlines",
    u"AutoSystemBreaksAtKeyChanges",
    u"AutoSystemBreaksAtMultiRests",
    u"MinFullSystemForAutoSystemBreaks",
};

// Reads options one by one, and stores them in the target of an import too.
template <typename Options>
class OptionReader {
public:
    OptionReader(ScoreInStream& stream, Options& options, const ImportTarget<Options>& target)
        : stream_(stream), options_(options), target_(target) {}

    template <typename T>
    void Plain(const WChar* key, T Options::*option, const Later<T>& later) {
        if (later.since == Never) return;
        T& value = options_.*option;
        if (later.since) value = later.olderValue;
        if (stream_.GetFileVersion() < later.since) return;
        stream_.BeginKey(key);
        ReadValue(stream_, value);
        stream_.EndKey();
        if (target_.options) target_.options->*option = value;
    }

    template <typename T>
    void PerPart(const WChar* key, PartMap<T> Options::*option, StoreKind store,
                 const Later<PartMap<T>>& later) {
        if (later.since == Never) return;
        PartMap<T>& values = options_.*option;
        if (later.since) values = later.olderValue;
        if (stream_.GetFileVersion() < later.since) return;
        stream_.PerPart(key, values);
        if (target_.options && IsImported(key, store))
            ImportPartValue(target_.options->*option, values.Default(), target_.part, store);
    }

private:
    // How parts are laid out is taken over from a part, not from a full score.
    bool IsImported(const WChar* key, StoreKind store) const {
        const String name(key);
        const bool isForParts =
            store == StoreKind::PartOnly ||
            std::ranges::any_of(kPartLayoutOptions, [&](auto* own) { return name == own; });
        return !isForParts || stream_.IsFromDynamicPart() || target_.part.part == kFullScore;
    }

    ScoreInStream& stream_;
    Options& options_;
    const ImportTarget<Options>& target_;
};

// Replaces what a file should not hold: the full score's value and those of parts.
template <typename T, typename IsSound>
void MendValues(PartMap<T>& option, IsSound isSound, const T& sound) {
    const auto overrides = option.Overrides();
    for (const auto& entry : overrides)
        if (!isSound(entry.value)) option.Override(entry.part) = sound;
    if (!isSound(option.Default())) option.Override(kFullScore) = sound;
}

template <typename T>
void WriteOption(ScoreOutStream& stream, const WChar* key, const T& option, uint32_t since = 0) {
    if (stream.GetFileVersion() < since) return;
    stream.WriteKeyName(key);
    WriteValue(stream, option);
    stream.EndLine();
}
template <typename T>
void WriteOption(ScoreOutStream& stream, const WChar* key, const PartMap<T>& option,
                 uint32_t since = 0) {
    if (stream.GetFileVersion() >= since) stream.PerPart(key, option);
}
template <typename Option, typename Value>
void WriteOption(ScoreOutStream& stream, const WChar* key, const Option& option, uint32_t since,
                 const Value& /*older*/) {
    WriteOption(stream, key, option, since);
}

// Reads options of another score: their values become those of the part.
template <typename Options>
void ImportOptions(ScoreInStream& stream, const WChar* key, Options& options,
                   const PartSelection& part) {
    Options read;
    stream.BeginKey(key);
    stream.BeginObject(read.TypeId());
    read.Read(stream, {&options, part});
    stream.EndObject();
    stream.EndKey();
}
