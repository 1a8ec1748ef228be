#include "exchange/musicxml/score_layout.h"

#include "document/score.h"
#include "exchange/musicxml/nodes/print_node.h"
#include "exchange/musicxml/nodes/score_partwise_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

int GetHeight(const Music& music, int stave, int bar) {
    const StaveType* const type =
        music.GetStaveAt(stave).GetStaveTypeAt(bar, kBarStart, PartSelection());
    return type ? type->Height() : 0;
}

// Goes through the measures with what holds from one to the next.
class LayoutWriter {
public:
    LayoutWriter(Score& score, ScorePartwiseNode& partwise)
        : music_(score.GetMusic()), options_(score.GetScoreOptions()), partwise_(partwise) {
        const XMLNode* const defaults = partwise.GetHeader().Find(u"defaults");
        const XMLNode* const layout = defaults ? defaults->Find(u"system-layout") : nullptr;
        if (layout) defaultLayout_ = SystemLayout(*layout);
        FindUsualDistance();
        namesAllBreaks_ = SaysThatItNamesBreaks(partwise.GetHeader());
        if (!defaults) return;
        const StaffDistances distances = ReadStaffDistances(*defaults);
        if (!distances.empty()) defaultDistance_ = distances.begin()->second;
    }

    // False when the file says nothing of it.
    bool Write() {
        // Systems can begin where the file has none.
        if (defaultLayout_ && defaultLayout_->distance)
            options_.SetDefaultSystemGap(ToGap(*defaultLayout_->distance, 1), building_);
        for (int i = 0; i < partwise_.GetTimeline().GetCount(); ++i)
            WriteMeasure(i);
        return isApplied_;
    }
    bool NamesAllBreaks() const { return namesAllBreaks_; }
    // From the top margin to the first stave, where the file doesn't choose a distance.
    int GetUsualTop() const {
        const int middle = GetHeight(music_, 0, 1) / 2;
        const auto top = defaultLayout_ ? defaultLayout_->topDistance : std::nullopt;
        return std::max(middle, top ? TenthsToUnits(*top) : 0);
    }

private:
    // That of most systems, where the defaults of the file have none.
    void FindUsualDistance() {
        if (defaultLayout_ && defaultLayout_->distance) return;
        std::map<float, int> counts;
        for (const ScorePart& part : partwise_.GetParts())
            for (const MeasureNode& measure : part.measures) {
                const auto layout = measure.print ? measure.print->GetSystemLayout() : std::nullopt;
                if (layout && layout->distance) ++counts[*layout->distance];
            }
        if (counts.empty()) return;
        if (!defaultLayout_) defaultLayout_.emplace();
        const auto isRarer = [](const auto& a, const auto& b) { return a.second < b.second; };
        defaultLayout_->distance = std::ranges::max_element(counts, isRarer)->first;
    }

    // Where no system begins, such a file has none.
    static bool SaysThatItNamesBreaks(const XMLNode& header) {
        const XMLNode* const source = header.Find(u"identification");
        const XMLNode* const encoding = source ? source->Find(u"encoding") : nullptr;
        return encoding && std::ranges::any_of(encoding->GetChildren(), [](const auto& child) {
                   return child->Is(u"supports") &&
                          child->GetAttribute(u"attribute") == u"new-system" &&
                          child->GetAttribute(u"type") == u"yes";
               });
    }

    void WriteMeasure(int measure) {
        const int bar = measure + 1;
        std::vector<int> gaps(static_cast<size_t>(std::max(music_.GetNumStaves(), 1)));
        std::optional<SystemLayout> layout;
        bool startsSystem = measure == 0;
        for (const ScorePart& part : partwise_.GetParts()) {
            if (measure >= static_cast<int>(part.measures.size())) continue;
            const PrintNode* const print = part.measures[measure].print.get();
            if (print) {
                if (!layout) layout = print->GetSystemLayout();
                startsSystem = ApplyBreak(print->GetBreak(), measure) || startsSystem;
            }
            CollectGaps(part, print ? print->GetStaffDistances() : StaffDistances(), bar, gaps);
        }
        if (startsSystem) gaps_ = std::move(gaps);
        ApplyGaps(bar);
        if (!startsSystem) return;
        if (layout || defaultLayout_)
            ApplySystemLayout(layout.value_or(SystemLayout())
                                  .WithDefaults(defaultLayout_.value_or(SystemLayout())),
                              bar);
    }

    // Breaks belong to the bar before. Answers whether a system begins.
    bool ApplyBreak(PrintNode::Break type, int measure) {
        if (type == PrintNode::Break::NotGiven) return false;
        constexpr BarBreak breaks[] = {BarBreak::None, BarBreak::MiddleOfSystem,
                                       BarBreak::EndOfSystemOrPage, BarBreak::EndOfPage};
        if (measure > 0)
            music_.GetScoreBar(measure).SetBreakType(breaks[static_cast<int>(type)], building_);
        if (type == PrintNode::Break::None) return false;
        isFirstOnPage_ = type == PrintNode::Break::Page;
        return true;
    }

    // Entry i is the gap below stave i.
    void CollectGaps(const ScorePart& part, const StaffDistances& distances, int bar,
                     std::vector<int>& gaps) const {
        for (int staff = 1; staff <= part.staveCount; ++staff) {
            const int stave = part.firstStave + staff - 1;
            const auto own = distances.find(staff);
            if (stave == 0 || (own == distances.end() && !defaultDistance_)) continue;
            const float distance = own == distances.end() ? *defaultDistance_ : own->second;
            gaps[stave - 1] =
                TenthsToUnits(distance) +
                (GetHeight(music_, stave - 1, bar) + GetHeight(music_, stave, bar)) / 2;
        }
    }

    // Systems take the widest gap of their bars: all have it.
    void ApplyGaps(int bar) {
        const int last = music_.GetNumStaves() - 1;
        for (int stave = 0; stave < last; ++stave)
            if (gaps_[stave] > 0) SetGapBelow(music_.GetStaveAt(stave), bar, gaps_[stave]);
        if (isApplied_ || defaultLayout_)
            SetGapBelow(music_.GetStaveAt(last), bar, GetHeight(music_, last, bar) / 2);
    }

    void ApplySystemLayout(const SystemLayout& layout, int bar) {
        BarSpacing& spacing = music_.GetScoreBar(bar);
        spacing.SetLhsIndent(TenthsToUnits(layout.leftMargin.value_or(0)), building_);
        spacing.SetRhsIndent(TenthsToUnits(layout.rightMargin.value_or(0)), building_);
        if (!isFirstOnPage_ && !layout.distance) return; // the score's own
        // Pages take the usual gap off their first one.
        const int gap = isFirstOnPage_
                            ? TenthsToUnits(layout.topDistance.value_or(0)) +
                                  options_.GetDefaultSystemGap(kFullScore) - GetUsualTop()
                            : ToGap(layout.distance.value_or(0), bar);
        // Pages below the first one keep none that is there for signs.
        SetGapBelow(music_.GetSystemStave(), bar, gap, !isFirstOnPage_ || bar == 1);
        // Systems of parts are others.
        for (const int32_t part : music_.GetParts().GetPartIds()) {
            PartSelection own(part);
            own.force = part != kFullScore;
            if (own.force && bar > 1)
                music_.GetSystemStave().GetBarAt(bar)->SetGapBelowStave(0,
                                                                        EditContext(own, nullptr));
        }
    }

    // Files measure from the lines of staves, gaps from their middles.
    int16_t ToGap(float tenths, int bar) const {
        return static_cast<int16_t>(TenthsToUnits(tenths) + GetHeight(music_, 0, bar) / 2);
    }

    // It grows for signs that the other program had elsewhere.
    void SetGapBelow(const StaveBase& stave, int bar, int gap, bool isUsual = true) {
        stave.GetBarAt(bar)->SetGapBelowStave(StaveGap(std::clamp(gap, 1, INT16_MAX), isUsual),
                                              building_);
        isApplied_ = true;
    }

    const EditContext building_;
    Music& music_;
    ScoreOptions& options_;
    ScorePartwiseNode& partwise_;
    std::optional<SystemLayout> defaultLayout_;
    std::optional<float> defaultDistance_;
    std::vector<int> gaps_; // of the system
    bool namesAllBreaks_ = false;
    bool isFirstOnPage_ = true;
    bool isApplied_ = false;
};

} // namespace

LinesOfFile ApplyLayout(Score& score, ScorePartwiseNode& partwise) {
    const EditContext building;
    Music& music = score.GetMusic();
    const XMLNode* const defaults = partwise.GetHeader().Find(u"defaults");
    const auto height = defaults ? ReadStaveHeight(*defaults) : std::nullopt;
    if (height) music.GetEngravingRules().SetStaveHeightmm(*height, building);
    if (music.GetNumStaves() == 0) return LinesOfFile::Unknown;
    LayoutWriter writer(score, partwise);
    const LinesOfFile lines = writer.NamesAllBreaks() ? LinesOfFile::Ended : LinesOfFile::Unknown;
    if (!writer.Write()) return lines;
    ScoreOptions& options = score.GetScoreOptions();
    options.SetMinHeightToJustify(1, building);
    // Signs that take a little more room don't drive a system off its page: all are pulled
    // together, to this part of their height.
    constexpr float fullestPage = 0.9F;
    if (writer.NamesAllBreaks()) options.SetContractSystemSpacingsFactor(fullestPage, building);
    // Parts have systems of their own, of which the file says nothing.
    for (const int32_t part : music.GetParts().GetPartIds()) {
        PartSelection own(part);
        own.force = part != kFullScore;
        options.SetAboveTopStaveGap(options.GetAboveTopStaveGap(own), EditContext(own, nullptr));
    }
    options.SetAboveTopStaveGap(static_cast<int16_t>(writer.GetUsualTop()), building);
    return lines;
}
