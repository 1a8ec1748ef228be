#pragma once

#include "score/parts/part_id_set.h"
#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

// A property that may differ between the full score and its dynamic parts: one default, which the
// score and every part without a value of its own use, and the values of the parts that differ.
// Scores hold millions of these, most of them without any override, so the overrides are one
// pointer to a sorted array.
template <typename T>
class PartMap {
public:
    struct Entry {
        int32_t part;
        T value;

        bool operator==(const Entry&) const = default;
    };

    explicit PartMap(T value = T()) : default_(std::move(value)) {}
    PartMap(const PartMap& other) : default_(other.default_), overrides_(Copy(other)) {}
    PartMap(PartMap&&) noexcept = default;
    PartMap& operator=(const PartMap& other) {
        if (this == &other) return *this;
        default_ = other.default_;
        overrides_ = Copy(other);
        return *this;
    }
    PartMap& operator=(PartMap&&) noexcept = default;

    const T& Default() const { return default_; }

    // The value in force for a part.
    const T& Get(int32_t part) const {
        const Entry* entry = Find(part);
        return entry ? entry->value : default_;
    }
    const T& Get(const PartSelection& selection) const { return Get(selection.part); }

    bool HasOverride(int32_t part) const { return part == kFullScore || Find(part); }

    void Set(const PartSelection& selection, T value) {
        if (selection.clear) return RemoveOverride(selection.part);
        if (selection.part == kFullScore) {
            default_ = std::move(value);
            return;
        }
        Override(selection.part) = std::move(value);
    }

    void RemoveOverride(int32_t part) {
        if (!Find(part)) return;
        overrides_->erase(overrides_->begin() + (Find(part) - overrides_->data()));
        if (overrides_->empty()) overrides_.reset();
    }
    void RemoveOverrides() { overrides_.reset(); }

    // Whether a part that is not in the set has a value of its own.
    bool HasOverrideOutside(const PartIdSet& parts) const {
        for (const Entry& entry : Overrides())
            if (!parts.Contains(entry.part)) return true;
        return false;
    }

    // The parts with values of their own, in ascending order.
    const std::vector<Entry>& Overrides() const {
        static const std::vector<Entry> none;
        return overrides_ ? *overrides_ : none;
    }

    bool operator==(const PartMap& other) const {
        return default_ == other.default_ && Overrides() == other.Overrides();
    }

    // The part's own value, made equal to the default when it had none yet; edit through
    // PartValueRef.
    T& Override(int32_t part) {
        if (part == kFullScore) return default_;
        if (!overrides_) overrides_ = std::make_unique<std::vector<Entry>>();
        auto place = Place(*overrides_, part);
        if (place == overrides_->end() || place->part != part)
            place = overrides_->insert(place, Entry{part, default_});
        return place->value;
    }
    // The value in force for a part, to be changed where it stands: the part may have none.
    T& EditInForce(int32_t part) { return HasOverride(part) ? Override(part) : default_; }

private:
    static auto Place(std::vector<Entry>& entries, int32_t part) {
        return std::lower_bound(entries.begin(), entries.end(), part,
                                [](const Entry& entry, int32_t id) { return entry.part < id; });
    }
    static std::unique_ptr<std::vector<Entry>> Copy(const PartMap& other) {
        if (!other.overrides_) return nullptr;
        return std::make_unique<std::vector<Entry>>(*other.overrides_);
    }
    const Entry* Find(int32_t part) const {
        if (!overrides_ || part == kFullScore) return nullptr;
        auto place = Place(*overrides_, part);
        return place != overrides_->end() && place->part == part ? &*place : nullptr;
    }

    T default_;
    std::unique_ptr<std::vector<Entry>> overrides_;
};

// One part's value for editing in place. When it goes, an override that came to equal the default
// is dropped again, unless the edit forces it.
template <typename T>
class PartValueRef {
public:
    PartValueRef(PartMap<T>& map, const PartSelection& selection)
        : map_(map), selection_(selection), created_(!map.HasOverride(selection.part)),
          value_(map.Override(selection.part)) {}
    ~PartValueRef() {
        const bool needless = created_ && !selection_.force && value_ == map_.Default();
        if (selection_.clear || needless) map_.RemoveOverride(selection_.part);
    }
    PartValueRef(const PartValueRef&) = delete;
    PartValueRef& operator=(const PartValueRef&) = delete;

    T& operator*() { return value_; }
    T* operator->() { return &value_; }

private:
    PartMap<T>& map_;
    PartSelection selection_;
    bool created_;
    T& value_;
};
