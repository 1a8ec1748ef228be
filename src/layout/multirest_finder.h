#pragma once

#include "layout/layout_source.h"
#include "layout/system_step.h"

#include <cstdint>
#include <optional>
#include <vector>

class Stave;

// Finds the empty bars that a part shows as one multirest.
class MultirestFinder {
public:
    explicit MultirestFinder(const LayoutSource& source);

    // The multirest that starts with a bar, if one does.
    std::optional<SystemStep> Find(int bar) const;

private:
    // How far a bar lets itself be joined with its neighbours.
    enum Joining { Alone, EndsMultirest, Joins };
    Joining GetJoining(int bar, int firstBar) const;
    bool EndsLineInside(int bar) const;
    std::vector<int32_t> FindLineEnds() const;
    bool SplitsAt(int bar, int firstBar) const;
    bool IsSilent(int bar) const;
    int CountTacetBars(int bar) const;

    const LayoutSource& source_;
    const std::vector<Stave*>& staves_;
    // Where lines end that run on past their bars, in order; found when first asked for.
    mutable std::optional<std::vector<int32_t>> lineEnds_;
};
