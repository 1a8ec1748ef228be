#include "platform/printing/paper_choice.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

const SystemPaper& ChoosePaper(const std::vector<SystemPaper>& papers, int width, int length) {
    constexpr int kSame = 20; // 0.1 mm
    const auto isSame = [&](const SystemPaper& paper) {
        return std::abs(paper.width - width) <= kSame && std::abs(paper.length - length) <= kSame;
    };
    const auto same = std::ranges::find_if(papers, isSame);
    if (same != papers.end()) return *same;

    const auto hasRoom = [&](const SystemPaper& paper) {
        return paper.width + kSame >= width && paper.length + kSame >= length;
    };
    const SystemPaper* best = &papers.front();
    if (hasRoom(*best)) return *best;
    const auto areaOf = [](const SystemPaper& paper) { return paper.width * paper.length; };
    for (const SystemPaper& paper : papers)
        if (!paper.isEnvelope && hasRoom(paper) &&
            (!hasRoom(*best) || areaOf(paper) < areaOf(*best)))
            best = &paper;
    return *best;
}

} // namespace platform
