#include "score/housestyle/line_style.h"

#include "score/housestyle/symbol_list.h"
#include "score/housestyle/text_style.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/style_mapper.h"

#include <iterator>

namespace {

constexpr const WChar* kCategoryNames[] = {
    u"Octava",    u"Arpeggio", u"Crescendo", u"Diminuendo", u"Lyric",       u"Pedal",
    u"Slur",      u"Trill",    u"Tuplet",    u"Plain",      u"SystemPlain", u"RepeatTimeLine",
    u"Glissando", u"Box",      u"Beam",      u"Ritard",
};
static_assert(std::size(kCategoryNames) == static_cast<size_t>(LineCategory::Count));

} // namespace

const WChar* LineCategoryName(LineCategory category) {
    return kCategoryNames[static_cast<int>(category)];
}

LineCategory LineCategoryFromName(const String& name) {
    for (int i = 0; i < static_cast<int>(LineCategory::Count); ++i)
        if (name == kCategoryNames[i]) return static_cast<LineCategory>(i);
    return LineCategory::Plain;
}

void LineStyle::SetCaption(const StyledString& caption) {
    caption_ = caption;
    CaptionEnabled = caption.GetPlainText(PartSelection()).IsNotEmpty();
}

void LineStyle::CountStyleUses(bool on) {
    for (SymbolDef* const sign : {&StartSymbol, &MidSymbol, &EndSymbol})
        sign->symbol.SetCounted(on);
    caption_.CountStyleUse(on);
}

bool LineStyle::IsStaffLine() const {
    return Category != LineCategory::SystemPlain && Category != LineCategory::RepeatTimeLine &&
           Category != LineCategory::Ritard;
}

int LineStyle::Likeness(const LineStyle& other) const {
    return (Horizontal == other.Horizontal) + (Vertical == other.Vertical) + (Type == other.Type);
}

String LineStyle::IdPrefix() const {
    return IsStaffLine() ? u"line.staff."_s : u"line.system."_s;
}

void LineStyle::RemapStyles(const StyleMapper& mapper) {
    for (SymbolDef* def : {&StartSymbol, &MidSymbol, &EndSymbol})
        def->symbol = mapper.MapSymbol(def->symbol);
    caption_.RebindStyle(mapper);
}

void LineStyle::Serialize(ScoreOutStream& stream) const {
    StyleWithId::Serialize(stream);
    stream.Record(u"PenStyle", Pen);
    stream.UInt8(u"LineType", Type);
    stream.Record(u"StartSymbol", StartSymbol);
    stream.Record(u"MidSymbol", MidSymbol);
    stream.Record(u"EndSymbol", EndSymbol);
    stream.Bool(u"Horizontal", Horizontal);
    stream.Bool(u"Vertical", Vertical);
    stream.Bool(u"LineXAfterSymbol", LineXAfterSymbol);
    stream.Int16(u"DashLength", DashLength);
    stream.Int16(u"GapLength", GapLength);
    stream.UInt8(u"ArrowType", ArrowType);
    stream.Int16(u"StartCapNotchDy", StartCapNotchDy);
    stream.UInt8(u"EndCapArrowType", EndCapArrowType);
    stream.Int16(u"EndCapNotchDy", EndCapNotchDy);
    stream.Int16(u"MinimumLength", MinimumLength);
    stream.Text(u"Category", LineCategoryName(Category));
    stream.UInt8(u"RepeatTimeLineType", RepeatTimeLineType);
    stream.Int8(u"OctavaLineDeltaQuarterTones", OctavaLineDeltaQuarterTones);
    stream.UInt8(u"ArpeggioLineType", ArpeggioType);
    stream.Int16(u"SlurMidPointDy", SlurMidPointDy);
    stream.Bool(u"CaptionEnabled", CaptionEnabled);
    if (CaptionEnabled) {
        stream.Record(u"Caption", caption_);
        stream.Int16(u"CaptionDy", CaptionDy);
    }
    stream.SizedSection([&] {
        if (CaptionEnabled) stream.Bool(u"CaptionAlignment", CaptionAlignment);
        stream.Bool(u"IsRitard", IsRitard);
        stream.WriteKeyName(u"TypeOptions");
        TypeOptions.Write(stream);
        stream.EndLine();
        stream.Int16(u"DefaultRhsDx", DefaultRhsDx);
        if (!CaptionEnabled) return;
        stream.Int16(u"CaptionDx", CaptionDx);
        stream.Bool(u"CaptionOn2ndSystem", CaptionOn2ndSystem);
    });
}

void LineStyle::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    stream.Record(u"PenStyle", Pen);
    stream.UInt8(u"LineType", Type);
    stream.Record(u"StartSymbol", StartSymbol);
    stream.Record(u"MidSymbol", MidSymbol);
    stream.Record(u"EndSymbol", EndSymbol);
    stream.Bool(u"Horizontal", Horizontal);
    stream.Bool(u"Vertical", Vertical);
    stream.Bool(u"LineXAfterSymbol", LineXAfterSymbol);
    stream.Int16(u"DashLength", DashLength);
    stream.Int16(u"GapLength", GapLength);
    stream.UInt8(u"ArrowType", ArrowType);
    stream.Int16(u"StartCapNotchDy", StartCapNotchDy);
    stream.UInt8(u"EndCapArrowType", EndCapArrowType);
    stream.Int16(u"EndCapNotchDy", EndCapNotchDy);
    stream.Int16(u"MinimumLength", MinimumLength);
    String category = LineCategoryName(Category);
    stream.Text(u"Category", category);
    Category = LineCategoryFromName(category);
    const bool isStroke = Type < LineType::Trill;
    if (!stream.IsFrom(7, 9) && isStroke && Category == LineCategory::Arpeggio)
        Category = LineCategory::Plain;
    stream.UInt8(u"RepeatTimeLineType", RepeatTimeLineType);
    stream.Int8(u"OctavaLineDeltaQuarterTones", OctavaLineDeltaQuarterTones);
    stream.UInt8(u"ArpeggioLineType", ArpeggioType);
    stream.Int16(u"SlurMidPointDy", SlurMidPointDy);
    stream.Bool(u"CaptionEnabled", CaptionEnabled);
    if (CaptionEnabled) {
        stream.Record(u"Caption", caption_);
        stream.Int16(u"CaptionDy", CaptionDy);
    }
    stream.SizedSection([&] {
        if (CaptionEnabled && stream.IsFrom(2, 2))
            stream.Bool(u"CaptionAlignment", CaptionAlignment);
        if (stream.IsFrom(3, 5)) stream.Bool(u"IsRitard", IsRitard);
        if (stream.IsFrom(6, 4)) {
            stream.BeginKey(u"TypeOptions");
            TypeOptions.Read(stream);
            stream.EndKey();
        }
        if (stream.IsFrom(6, 7)) stream.Int16(u"DefaultRhsDx", DefaultRhsDx);
        if (!CaptionEnabled || !stream.IsFrom(7, 5)) return;
        stream.Int16(u"CaptionDx", CaptionDx);
        stream.Bool(u"CaptionOn2ndSystem", CaptionOn2ndSystem);
    });
}
