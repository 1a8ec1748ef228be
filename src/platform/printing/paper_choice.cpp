/*
 * Looks for paper of the same size first, then compares papers by how much the page must shrink to
 * fit.
 */
#include "platform/printing/paper_choice.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace platform {

const SystemPaper& ChoosePaper(const std::vector<SystemPaper>& papers, int width, int length) {
    constexpr int kSame = 20; // 0.1 mm
    const auto isSame = [&](const SystemPaper& paper) {
        return std::abs(paper.width - width) <= kSame && std::abs(paper.length - length) <= kSame;
    };
    const auto same = std::ranges::find_if(papers, isSame);
    if (same != papers.end()) return *same;

    // At most as large as they are.
    const auto scaleOn = [&](const SystemPaper& paper) {
        // A page of 2970 by 4200 on paper of 2100 by 2970 gives 2120/2970 and 2990/4200, so about
        // 0.712.
        return std::min({1.0, static_cast<double>(paper.width + kSame) / width,
                         static_cast<double>(paper.length + kSame) / length});
    };
    const SystemPaper* best = &papers.front();
    if (scaleOn(*best) >= 1) return *best;
    const auto rankOf = [&](const SystemPaper& paper) {
        // The scale is negated so that the largest ranks first; equal scales go to the smaller
        // area.
        return std::pair(-scaleOn(paper), paper.width * paper.length);
    };
    for (const SystemPaper& paper : papers)
        if (!paper.isEnvelope && rankOf(paper) < rankOf(*best)) best = &paper;
    return *best;
}

} // namespace platform
