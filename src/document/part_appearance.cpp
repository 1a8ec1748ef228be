/*
 * Carries the look of a part between the score, a stream and a PartAppearance. ReadFromScore
 * collects the values and ApplyToScore puts them back; both convert the page, which is held in
 * portrait, and the gap above the first system. While a score has no bars, indent and gap live in
 * the start among the music's extras, and StartChangeAction makes changes to it undoable. Macro
 * lists name the fields, so that reading, applying and merging share the plain rules and options.
 */
#include "document/part_appearance.h"

#include "document/layout_editor.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/style_id_stream.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_out_memory.h"
#include "score/text/system_text_item.h"
#include "score/undo/action.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace {

// Values that are called like the rule or option that they stand for.
#define LOOK_RULES(VALUE)                                                                          \
    VALUE(MultiRestStyle)                                                                          \
    VALUE(OneBarMultirests)                                                                        \
    VALUE(BarNumberFreq)                                                                           \
    VALUE(CentreBarNumbers)                                                                        \
    VALUE(UseScorePageBreaksInPart)                                                                \
    VALUE(PageBreaksBecomeSystemBreaksInPart)                                                      \
    VALUE(UseScoreSystemBreaksInPart)                                                              \
    VALUE(UseOtherScoreBreaksInPart)                                                               \
    VALUE(KeepGapsBeforeCodasInPart)                                                               \
    VALUE(OmitNoLinesStaveTypeChangesInPart)                                                       \
    VALUE(OmitClefsInPart)                                                                         \
    VALUE(PartClefOmitRule)                                                                        \
    VALUE(ShowHitPoints)                                                                           \
    VALUE(BarNumberTextStyleId)
// Like the rules above, these are read and set through Get and Set functions of the same name,
// here those of ScoreOptions. A value added to either list is read, applied and merged without
// further code, but it still needs its place in Fields to be stored.
#define LOOK_OPTIONS(VALUE)                                                                        \
    VALUE(MinHeightToJustify)                                                                      \
    VALUE(DefaultSystemGap)                                                                        \
    VALUE(DefaultStaveGap)
// These need their own code in ReadFromScore and ApplyToScore, because the score keeps them in
// another form or place. The list itself serves MergeCommon: a field that is in none of the three
// lists would not be merged.
#define OTHER_LOOKS(VALUE)                                                                         \
    VALUE(Landscape)                                                                               \
    VALUE(PageHmm)                                                                                 \
    VALUE(PageWmm)                                                                                 \
    VALUE(StaveHeightmm)                                                                           \
    VALUE(LhsIndentOfFirstBar)                                                                     \
    VALUE(GapAboveFirstSystem)                                                                     \
    VALUE(ShowPartNameOnFirstPage)                                                                 \
    VALUE(ShowPartNameOnSubsequentPages)                                                           \
    VALUE(TimeCodeDisplay)                                                                         \
    VALUE(TimeSignatureStyle)

// By TimeSignatureStyle.
const StyleId* const kTimeSignatureStyles[] = {&StyleIds::TextSystemTimesigNormal,
                                               &StyleIds::TextSystemTimesigLarge,
                                               &StyleIds::TextSystemTimesigHuge};

// The room above the first system counts with systems at this distance: it is seen alike, whatever
// they have.
constexpr int kUsualSystemGap = 144;

// The reverse of the sum in ReadFromScore: a shown gap of 512 with a system gap of 200 is stored
// as 512 + 200 - 144 = 568. The least result is 1, since ReadFromScore takes a stored 0 to mean
// the default system gap. The system gap is read from the options, so a new one must be set there
// before this is called.
int16_t GetGapAbove(int shownGap, const ScoreOptions& options, const PartSelection& part) {
    const int gap = shownGap + options.GetDefaultSystemGap(part) - kUsualSystemGap;
    return static_cast<int16_t>(std::clamp(gap, 1, INT16_MAX));
}

// The texts are looked for in bar 1 of the system stave alone. A score without bars has none, and
// then nothing is visited.
template <typename Visit>
void VisitNameTexts(const Music& music, const StyleId& style, Visit visit) {
    Bar* const bar = music.GetSystemStave().GetBarAt(1);
    if (!bar) return;
    for (Item* const item : bar->Items()) {
        auto* const text = As<SystemTextItem>(item);
        if (text && text->GetTextStyle() && text->GetTextStyle()->GetId() == style) visit(*text);
    }
}

// One hidden text is enough for false. Where there is no text of the style, the answer is true,
// which is also the default of a new look.
bool ShowsNames(const Music& music, const StyleId& style, const PartSelection& part) {
    bool areShown = true;
    VisitNameTexts(music, style, [&](const SystemTextItem& text) {
        areShown = areShown && !text.IsHiddenIn(part);
    });
    return areShown;
}

void ShowNames(const Music& music, const StyleId& style, bool areShown, const EditContext& edit) {
    VisitNameTexts(music, style, [&](SystemTextItem& text) {
        // The edit is narrowed to bar 1, where VisitNameTexts found the text.
        text.SetVisibility(areShown ? ItemVisibility::Shown : ItemVisibility::Hidden,
                           BarEditContext(edit, 1));
    });
}

// Declared ahead because the two need each other: the action undoes by calling SetStart, and
// SetStart creates the action.
void SetStart(Music& music, const PartMap<MusicStart>& start, const EditContext& edit);

// Keeps a copy of the whole start, for all parts, as it was when the action was made. Undo goes
// through SetStart, which first records the value that is being undone, so undoing leaves an
// action of its own with the edit.
class StartChangeAction : public Action {
public:
    explicit StartChangeAction(Music& music)
        : Action(Kind::Changed), music_(music), old_(music.GetExtras().start) {}
    void Undo(const EditContext& edit) override { SetStart(music_, old_, edit); }

private:
    Music& music_;
    PartMap<MusicStart> old_;
};

void SetStart(Music& music, const PartMap<MusicStart>& start, const EditContext& edit) {
    // This has to come before the assignment: the action copies the start that it finds in the
    // music.
    edit.AddAction(std::make_unique<StartChangeAction>(music));
    music.GetExtras().start = start;
}

} // namespace

// One list serves writing and reading; Self is const for the first and not for the second. The
// order of the calls is the order in the stream, so a new field belongs at the end, behind a check
// for the version that brings it. Moving one would make stored looks unreadable.
template <typename Stream, typename Self>
void PartAppearance::Fields(Stream& stream, Self& self) {
    stream.Float(u"PageWmm", self.PageWmm);
    stream.Float(u"PageHmm", self.PageHmm);
    stream.Float(u"StaveHeightmm", self.StaveHeightmm);
    stream.Int16(u"LhsIndentOfFirstBar", self.LhsIndentOfFirstBar);
    stream.Int16(u"GapAboveFirstSystem", self.GapAboveFirstSystem);
    stream.Float(u"MinHeightToJustify", self.MinHeightToJustify);
    stream.Int32(u"MultiRestStyle", self.MultiRestStyle);
    stream.Bool(u"OneBarMultirests", self.OneBarMultirests);
    stream.Int32(u"BarNumberFreq", self.BarNumberFreq);
    stream.Bool(u"CentreBarNumbers", self.CentreBarNumbers);
    // Each of these checks ends the list for streams from before that version. When reading, the
    // fields that follow keep what the object already held, which is the defaults for a new one.
    if (!stream.IsFrom(19, 1)) return;
    stream.Bool(u"UseScorePageBreaksInPart", self.UseScorePageBreaksInPart);
    stream.Bool(u"PageBreaksBecomeSystemBreaksInPart", self.PageBreaksBecomeSystemBreaksInPart);
    stream.Bool(u"UseScoreSystemBreaksInPart", self.UseScoreSystemBreaksInPart);
    stream.Bool(u"UseOtherScoreBreaksInPart", self.UseOtherScoreBreaksInPart);
    if (!stream.IsFrom(19, 4)) return;
    stream.Bool(u"KeepGapsBeforeCodasInPart", self.KeepGapsBeforeCodasInPart);
    if (!stream.IsFrom(19, 8)) return;
    stream.Bool(u"Landscape", self.Landscape);
    stream.Bool(u"OmitNoLinesStaveTypeChangesInPart", self.OmitNoLinesStaveTypeChangesInPart);
    stream.Bool(u"OmitClefsInPart", self.OmitClefsInPart);
    stream.Int32(u"PartClefOmitRule", self.PartClefOmitRule);
    stream.Bool(u"ShowPartNameOnFirstPage", self.ShowPartNameOnFirstPage);
    stream.Bool(u"ShowPartNameOnSubsequentPages", self.ShowPartNameOnSubsequentPages);
    if (!stream.IsFrom(20, 2)) return;
    stream.Int32(u"TimeCodeDisplay", self.TimeCodeDisplay);
    stream.Int32(u"TimeSignatureStyle", self.TimeSignatureStyle);
    if (!stream.IsFrom(26, 14)) return;
    stream.Value(u"BarNumberTextStyleId", self.BarNumberTextStyleId);
    if (!stream.IsFrom(26, 18)) return;
    stream.Bool(u"ShowHitPoints", self.ShowHitPoints);
    if (!stream.IsFrom(27, 13)) return;
    stream.Int16(u"DefaultSystemGap", self.DefaultSystemGap);
}

void PartAppearance::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void PartAppearance::Read(ScoreInStream& stream) {
    Fields(stream, *this);
    // Streams from before 19.8 hold no Landscape and may give the page as turned. A page 297 wide
    // and 210 high becomes 210 by 297 with Landscape set, as the other functions expect it.
    if (stream.IsFrom(19, 8) || PageWmm <= PageHmm) return;
    Landscape = true;
    std::swap(PageWmm, PageHmm);
}

// Compares what both would write, so a field added to Fields counts here at once. DefaultStaveGap
// is not written and is therefore compared by itself.
bool PartAppearance::Equals(const PartAppearance& other) const {
    const auto stored = [](const PartAppearance& appearance) {
        ScoreOutMemory stream;
        appearance.Serialize(stream);
        return stream.Finish();
    };
    return DefaultStaveGap == other.DefaultStaveGap && stored(*this) == stored(other);
}

PartAppearance PartAppearance::ReadFromScore(const Score& score, int32_t id) {
    const Music& music = score.GetMusic();
    const MusicOptions& rules = music.GetEngravingRules();
    const ScoreOptions& options = score.GetScoreOptions();
    const PartSelection part(id);
    PartAppearance look;
// Each name in the list becomes a line such as look.BarNumberFreq = rules.GetBarNumberFreq(part).
#define VALUE(key) look.key = rules.Get##key(part);
    LOOK_RULES(VALUE)
#undef VALUE
#define VALUE(key) look.key = options.Get##key(part);
    LOOK_OPTIONS(VALUE)
#undef VALUE

    const auto [shorter, longer] = std::minmax(rules.GetPageWmm(part), rules.GetPageHmm(part));
    look.PageWmm = shorter;
    look.PageHmm = longer;
    look.Landscape = rules.GetPageWmm(part) > rules.GetPageHmm(part);
    look.StaveHeightmm = rules.GetStaveHeightmm(part);
    int gapAbove = 0;
    // With bars, indent and gap belong to the first bar; the gap is the one below the system stave
    // there. Without bars there is nothing to hold them, and they come from the start in the
    // extras. ApplyToScore makes the same distinction.
    if (music.GetNumBars() > 0) {
        look.LhsIndentOfFirstBar = static_cast<int16_t>(music.GetScoreBar(1).GetLhsIndent(id));
        gapAbove = music.GetSystemStave().GetBarAt(1)->GapBelowStave().Get(part).size;
    } else {
        look.LhsIndentOfFirstBar = music.GetExtras().start.Get(part).indent;
        gapAbove = music.GetExtras().start.Get(part).gapAbove;
    }
    // A stored 0 stands for the default. With a system gap of 200 it counts as 200 and is shown as
    // 200 - 200 + 144 = 144; a stored 568 is shown as 512.
    if (gapAbove == 0) gapAbove = look.DefaultSystemGap;
    look.GapAboveFirstSystem =
        static_cast<int16_t>(gapAbove - look.DefaultSystemGap + kUsualSystemGap);
    look.ShowPartNameOnFirstPage =
        ShowsNames(music, StyleIds::TextSystemPageAlignedInstrnametopleft, part);
    look.ShowPartNameOnSubsequentPages =
        ShowsNames(music, StyleIds::TextSystemPageAlignedHeaderNotp1, part);
    // The score has two switches where the look has one number. If both are on, the one for every
    // bar wins.
    look.TimeCodeDisplay = rules.GetTimecodeAboveEveryBar(part)     ? 1
                           : rules.GetTimecodeAtStartOfSystem(part) ? 2
                                                                    : 0;
    // A style that is not among the three leaves the default, 0.
    for (int i = 0; i < static_cast<int>(std::size(kTimeSignatureStyles)); ++i)
        if (rules.GetTimeSignatureTextStyle(part) == *kTimeSignatureStyles[i])
            look.TimeSignatureStyle = i;
    return look;
}

// Where a section ends with its system, signs for the next one take no room.
static void RespaceSectionEnds(const Music& music, const EditContext& edit) {
    for (int bar = 1; bar <= music.GetNumBars(); ++bar)
        if (music.GetScoreBar(bar).IsSectionEnd(edit.part)) edit.Changes().AddChangedSigns(bar);
}

// The order matters: rules come first, then options, then the gap above the first system, which is
// worked out from the options. Values go to the edit's part, and those that equal the look from
// before are left alone.
void PartAppearance::ApplyToScore(Score& score, const EditContext& edit,
                                  const PartAppearance* before) const {
    const Music& music = score.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    ScoreOptions& options = score.GetScoreOptions();
    // Takes a pointer to a field, so that one test serves fields of all types. Without a look from
    // before, everything is new.
    const auto isNew = [&](auto value) { return !before || before->*value != this->*value; };

    using Look = PartAppearance;
    // Width and height are set together even if one of the three changed, because the score holds
    // the page as turned. A look of 210 by 297 with Landscape gives the score a width of 297 and a
    // height of 210.
    if (isNew(&Look::Landscape) || isNew(&Look::PageHmm) || isNew(&Look::PageWmm)) {
        rules.SetPageWmm(Landscape ? PageHmm : PageWmm, edit);
        rules.SetPageHmm(Landscape ? PageWmm : PageHmm, edit);
    }
    if (isNew(&Look::StaveHeightmm)) rules.SetStaveHeightmm(StaveHeightmm, edit);
    const auto getOmittedSigns = [&] {
        return std::tuple(rules.GetOmitNoLinesStaveTypeChangesInPart(edit),
                          rules.GetOmitClefsInPart(edit), rules.GetPartClefOmitRule(edit));
    };
    // Taken before the rules below are set and compared afterwards. It holds the score's own
    // values, so a rule that is set to what it already was causes no new spacing.
    const auto omittedSigns = getOmittedSigns();
#define VALUE(key)                                                                                 \
    if (isNew(&Look::key)) rules.Set##key(key, edit);
    LOOK_RULES(VALUE)
#undef VALUE
    if (isNew(&Look::UseScoreSystemBreaksInPart) || isNew(&Look::UseScorePageBreaksInPart))
        RespaceSectionEnds(music, edit);
    // Signs that appear or vanish change the room that bars need, so a change to any of the three
    // rules asks for new spacing and for all staves to be redrawn.
    if (getOmittedSigns() != omittedSigns) {
        edit.Changes().SetSpacingChanged(true);
        edit.Changes().RedrawAllStaves();
    }
    // Held as a function because the options are set in one of two ways: directly when the gap
    // above the first system is set anew below, otherwise from within KeepRoomForTitle. Both ways
    // finish before GetGapAbove reads the system gap.
    const auto setOptions = [&] {
#define VALUE(key)                                                                                 \
    if (isNew(&Look::key)) options.Set##key(key, edit);
        LOOK_OPTIONS(VALUE)
#undef VALUE
    };
    if (isNew(&Look::GapAboveFirstSystem))
        setOptions();
    else
        LayoutEditor(score, edit).KeepRoomForTitle(setOptions);

    const bool isGapNew = isNew(&Look::GapAboveFirstSystem);
    if (music.GetNumBars() == 0 && (isGapNew || isNew(&Look::LhsIndentOfFirstBar))) {
        // The whole map is copied, changed for the edit's part and set again, so other parts keep
        // their start and one action covers the change.
        PartMap<MusicStart> start = music.GetExtras().start;
        // A gap that comes with a complete look is marked as usual, one that differs from a known
        // earlier look is not. If only the indent is new, the mark stays as it was. The StaveGap
        // for a score with bars is marked by the same rule.
        const bool isUsual = isGapNew ? !before : start.Get(edit).isGapUsual;
        start.Set(edit,
                  {GetGapAbove(GapAboveFirstSystem, options, edit), isUsual, LhsIndentOfFirstBar});
        SetStart(score.GetMusic(), start, edit);
    }
    if (music.GetNumBars() > 0 && isNew(&Look::LhsIndentOfFirstBar))
        music.GetScoreBar(1).SetLhsIndent(LhsIndentOfFirstBar, edit);
    if (music.GetNumBars() > 0 && isGapNew)
        music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(
            StaveGap(GetGapAbove(GapAboveFirstSystem, options, edit), !before), edit);
    if (isNew(&Look::ShowPartNameOnFirstPage))
        ShowNames(music, StyleIds::TextSystemPageAlignedInstrnametopleft, ShowPartNameOnFirstPage,
                  edit);
    if (isNew(&Look::ShowPartNameOnSubsequentPages))
        ShowNames(music, StyleIds::TextSystemPageAlignedHeaderNotp1, ShowPartNameOnSubsequentPages,
                  edit);
    // Both switches are set each time, so that turning one on turns the other off and 0 turns off
    // both. Numbers beyond the three known ones, which a stream may hold, change nothing.
    if (isNew(&Look::TimeCodeDisplay) && TimeCodeDisplay >= 0 && TimeCodeDisplay <= 2) {
        rules.SetTimecodeAboveEveryBar(TimeCodeDisplay == 1, edit);
        rules.SetTimecodeAtStartOfSystem(TimeCodeDisplay == 2, edit);
    }
    // As an unsigned number, -1 becomes very large, so the single comparison below keeps out
    // values at both ends.
    const auto style = static_cast<size_t>(TimeSignatureStyle);
    if (isNew(&Look::TimeSignatureStyle) && style < std::size(kTimeSignatureStyles))
        rules.SetTimeSignatureTextStyle(*kTimeSignatureStyles[style], edit);
}

// Fields are compared one by one, and one on which the looks differ keeps the value that this
// object had. Stave heights of 7 and 7 are taken over as 7; 7 and 6 leave the height alone. An
// empty list changes nothing.
void PartAppearance::MergeCommon(std::span<const PartAppearance> looks) {
    if (looks.empty()) return;
    const PartAppearance& first = looks.front();
#define VALUE(key)                                                                                 \
    if (std::ranges::all_of(looks, [&](const auto& look) { return look.key == first.key; }))       \
        key = first.key;
    LOOK_RULES(VALUE)
    LOOK_OPTIONS(VALUE)
    OTHER_LOOKS(VALUE)
#undef VALUE
}
