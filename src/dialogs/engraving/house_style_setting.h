#pragma once

#include "score/edit_context.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <type_traits>

// A rule or an option of a score as the pages of the engraving rules read and write it, whatever
// its type: a number, or 0 and 1. What the rule cannot hold stops at its limit.
struct HouseStyleSetting {
    std::function<double()> get;
    std::function<void(double)> set;
};

template <typename Options, typename Get, typename Set>
HouseStyleSetting MakeSetting(Options& options, const EditContext& edit, Get get, Set set) {
    using Value = decltype(get(options, PartNumber(edit)));
    return {
        [&options, &edit, get] { return static_cast<double>(get(options, PartNumber(edit))); },
        [&options, &edit, set](double value) {
            if constexpr (std::is_same_v<Value, bool>) {
                set(options, value != 0, edit);
            } else if constexpr (std::is_integral_v<Value>) {
                using Limits = std::numeric_limits<Value>;
                set(options,
                    static_cast<Value>(std::clamp<double>(value, Limits::lowest(), Limits::max())),
                    edit);
            } else {
                set(options, static_cast<Value>(value), edit);
            }
        }};
}

// A setting that is shown in another way than it is stored.
inline HouseStyleSetting Converted(const HouseStyleSetting& setting, double (*show)(double),
                                   double (*store)(double)) {
    return {[=] { return show(setting.get()); }, [=](double value) { setting.set(store(value)); }};
}
// One that ignores what is not above 0.
inline HouseStyleSetting AboveZero(const HouseStyleSetting& setting) {
    return {setting.get, [=](double value) {
                if (value > 0) setting.set(value);
            }};
}
// A factor as a percentage.
inline HouseStyleSetting AsPercentage(const HouseStyleSetting& setting) {
    return Converted(
        setting, [](double factor) { return std::round(factor * 100); },
        [](double percent) { return double{static_cast<float>(percent) * 0.01f}; });
}

// The setting of a key, in a member function of a page. Those that parts can have for themselves
// are the part's that the view shows.
#define SETTING_OF(options, key)                                                                   \
    MakeSetting(                                                                                   \
        options, GetEdit(),                                                                        \
        [](const auto& all, PartNumber part) {                                                     \
            if constexpr (requires { all.Get##key(); })                                            \
                return all.Get##key();                                                             \
            else                                                                                   \
                return all.Get##key(part);                                                         \
        },                                                                                         \
        [](auto& all, const auto& value, const EditContext& edit) { all.Set##key(value, edit); })
#define ENGRAVING_RULE(key) SETTING_OF(GetRules(), key)
#define SCORE_OPTION(key) SETTING_OF(GetOptions(), key)
