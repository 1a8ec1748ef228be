/*
 * Stores and restores how a line looks, and answers the questions about it that need no painter.
 * Writing and reading share two lists of fields, so these keep one order on both sides; the fields
 * around them are spelled out twice, because reading has to ask which of them a score contains.
 * Whether there is a caption must be known before the fields that depend on it. The symbols and
 * the caption refer to other definitions of the house style, so remapping and the counting of uses
 * both go through them.
 */
#include "score/housestyle/line_style.h"

#include "score/housestyle/symbol_list.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <iterator>

namespace {

// A name's position is the value of its LineCategory, and the name itself goes into scores. The
// assertion below notices a missing name, but not two that have changed places.
constexpr const WChar* kCategoryNames[] = {
    u"Octava",    u"Arpeggio", u"Crescendo", u"Diminuendo", u"Lyric",       u"Pedal",
    u"Slur",      u"Trill",    u"Tuplet",    u"Plain",      u"SystemPlain", u"RepeatTimeLine",
    u"Glissando", u"Box",      u"Beam",      u"Ritard",
};
static_assert(std::size(kCategoryNames) == static_cast<size_t>(LineCategory::Count));

// Parts of the stored form, for writing and for reading.
template <typename Stream, typename Style>
void LookFields(Stream& stream, Style& style) {
    // Style is const when writing and mutable when reading, which lets one list serve both. A
    // field that moves here moves in the stored form too.
    stream.Record(u"PenStyle", style.Pen);
    stream.UInt8(u"LineType", style.Type);
    stream.Record(u"StartSymbol", style.StartSymbol);
    stream.Record(u"MidSymbol", style.MidSymbol);
    stream.Record(u"EndSymbol", style.EndSymbol);
    stream.Bool(u"Horizontal", style.Horizontal);
    stream.Bool(u"Vertical", style.Vertical);
    stream.Bool(u"LineXAfterSymbol", style.LineXAfterSymbol);
    stream.Int16(u"DashLength", style.DashLength);
    stream.Int16(u"GapLength", style.GapLength);
    stream.UInt8(u"ArrowType", style.ArrowType);
    stream.Int16(u"StartCapNotchDy", style.StartCapNotchDy);
    stream.UInt8(u"EndCapArrowType", style.EndCapArrowType);
    stream.Int16(u"EndCapNotchDy", style.EndCapNotchDy);
    stream.Int16(u"MinimumLength", style.MinimumLength);
}
template <typename Stream, typename Style>
void KindFields(Stream& stream, Style& style) {
    stream.UInt8(u"RepeatTimeLineType", style.RepeatTimeLineType);
    stream.Int8(u"OctavaLineDeltaQuarterTones", style.OctavaLineDeltaQuarterTones);
    stream.UInt8(u"ArpeggioLineType", style.ArpeggioType);
    stream.Int16(u"SlurMidPointDy", style.SlurMidPointDy);
    stream.Bool(u"CaptionEnabled", style.CaptionEnabled);
}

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
    // A text with nothing to see is still kept here, but Serialize leaves out a caption that is
    // switched off, so it does not outlast saving.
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
    // Each comparison adds 0 or 1: styles that differ only in Vertical score 2.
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
    LookFields(stream, *this);
    stream.Text(u"Category", LineCategoryName(Category));
    KindFields(stream, *this);
    // KindFields has just written CaptionEnabled, which tells Read whether these two fields
    // follow.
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
        // Leaves only the section, whose last two fields belong to a caption. Read stops at the
        // same place.
        if (!CaptionEnabled) return;
        stream.Int16(u"CaptionDx", CaptionDx);
        stream.Bool(u"CaptionOn2ndSystem", CaptionOn2ndSystem);
    });
}

void LineStyle::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    LookFields(stream, *this);
    String category = LineCategoryName(Category);
    stream.Text(u"Category", category);
    Category = LineCategoryFromName(category);
    // Relies on the order of LineType: None, Solid, Dotted and Dashed come before Trill.
    // LookFields has already read the type, so an Arpeggio line without a wavy stroke can become
    // Plain here when the score is not from 7, 9 on.
    const bool isStroke = Type < LineType::Trill;
    if (!stream.IsFrom(7, 9) && isStroke && Category == LineCategory::Arpeggio)
        Category = LineCategory::Plain;
    KindFields(stream, *this);
    if (CaptionEnabled) {
        stream.Record(u"Caption", caption_);
        stream.Int16(u"CaptionDy", CaptionDy);
    }
    stream.SizedSection([&] {
        // A field that the score is too old to have keeps the value it had before Read; in a new
        // style IsRitard stays true.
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
