#include "document/part_appearance.h"

#include "score/housestyle/style_id_stream.h"
#include "score/stream/score_out_memory.h"

#include <utility>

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
    if (stream.IsFrom(19, 8) || PageWmm <= PageHmm) return;
    Landscape = true;
    std::swap(PageWmm, PageHmm);
}

bool PartAppearance::Equals(const PartAppearance& other) const {
    const auto stored = [](const PartAppearance& appearance) {
        ScoreOutMemory stream;
        appearance.Serialize(stream);
        return stream.Finish();
    };
    return DefaultStaveGap == other.DefaultStaveGap && stored(*this) == stored(other);
}
