/*
 * Builds a fixed list of score items and changes many of them after construction, so that a writer
 * or reader that drops a field shows up as a difference. Styles come from the given house style,
 * which must hold those looked up here. Two edit contexts are used in turn: one sets values for
 * part 3 alone, the other sets them without naming a part.
 */
#pragma once

#include "score/bars/bar_number.h"
#include "score/bars/bar_rest.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/box_line.h"
#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/ritard_line.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/pictures/graphic.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/signatures/tuplet.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "support/real_texts.h"

#include <memory>
#include <vector>

// An item of every kind but chords, with values of its own in a part, to be written and read back.
inline std::vector<std::shared_ptr<Item>> SampleItems(HouseStyle& house,
                                                      const GraphicDataList& graphics) {
    // Must live until the function returns: the guitar frame gets its chord name near the end.
    const RealTexts texts; // chords have names
    const PartSelection part(3);
    // A value set with this context differs from the one given to the constructor, so the item
    // carries both. The key signature, for instance, has -3 in general and 2 in the part.
    const BarEditContext inPart(EditContext(3), 1);
    const BarEditContext edit(EditContext(), 1);
    LineStyle* const ending = house.LineStyles().Find(StyleIds::LineSystemRepeat2nd);
    LineStyle* const line = house.LineStyles().Find(StyleIds::LineStaffTuplet);
    ClefStyle* const bass = house.ClefStyles().Find(StyleIds::ClefBass);
    const auto words = [&](const WChar* text, const StyleId& style) {
        return StyledString(text, house.TextStyles().Find(style));
    };
    // The last stave type in the list, so the house style needs at least one. It serves both the
    // stave type change and the guitar frame.
    StaveType* const tab = &house.StaveTypes().At(house.StaveTypes().Count() - 1);

    std::vector<std::shared_ptr<Item>> items;
    // Returns the pointer with its own type instead of Item, so that setters of the derived class
    // can follow directly. The list shares the same object, so changes made after adding reach it
    // too.
    const auto add = [&](auto item) {
        items.push_back(item);
        return item;
    };
    add(std::make_shared<Clef>(bass, 256, part))->SetNotRepeatedAtSystemStart(true);
    add(std::make_shared<KeySignature>(-3, false, kBarEnd, true))->SetSharps(2, inPart);
    add(std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}))
        ->SetEnabledInPart(false, inPart);
    add(std::make_shared<StaveTypeChange>(tab, 512));
    // Two time signatures, as the plain 7/8 and the cut time are different kinds and each has to
    // be kept.
    add(std::make_shared<TimeSignature>(7, 8))->SetDrawnBySystem(true, edit);
    add(std::make_shared<TimeSignature>(2, 2, TimeSignature::CutTime));
    const auto barline = add(std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    barline->GetYPositions()->SetDy(*barline, 2, -40, inPart);
    // Five units of 64 in the room of four: it starts at 128, takes 4 * 64 = 256 and so ends at
    // 384.
    const auto tuplet = add(std::make_shared<Tuplet>(128, 1, 5, 4, 64, line));
    tuplet->SetNumberFormat(Tuplet::NumberFormat::Ratio, edit);
    tuplet->SetFlipped(true, inPart);
    // Starts at the special position kBarStart instead of a number counted from 0, and 2048 makes
    // it longer than one bar of 1024.
    const auto second = add(std::make_shared<RepeatTimeLine>(kBarStart, 2048, ending));
    second->SetEndDy(1, 16, inPart);
    add(std::make_shared<SystemLine>(0, 512, line, 4, 8))->SetEndDy(2, 24, inPart);
    add(std::make_shared<RitardLine>(0, 512))->SetUsingPercent(false, edit);
    add(std::make_shared<HighLight>(0, kAllVoices, 256));
    add(std::make_shared<OctavaLine>(0, 1, 1024, line));
    add(std::make_shared<PedalLine>(0, 1, 1024, line));
    add(std::make_shared<ArpeggioLine>(256, 2, line, -20, 8));
    add(std::make_shared<GlissandoLine>(0, 1, 128))->SetGlissType(GlissType::BlackNotes, edit);
    add(std::make_shared<CrescendoLine>(0, 2, 512, line))->SetFinalVolume(70, edit);
    add(std::make_shared<DiminuendoLine>(512, 2, 512, line));
    add(std::make_shared<Slur>(0, 2, 512, line))->SetNoteIndex(true, 1, edit);
    add(std::make_shared<TrillLine>(0, 1, 512, line))->SetNoteAbove(true, edit);
    add(std::make_shared<LyricItem>(0, words(u"la", StyleIds::TextStaffSpaceHypenLyricsVerse2),
                                    256))
        ->SetNumNotes(2, edit);
    // The doubled backslashes put real ones into the text, so it also tests characters that a
    // writer might treat specially.
    add(std::make_shared<Text>(0, words(u"\\$Title\\", StyleIds::TextStaffTechnique)))
        ->SetDy(90, inPart);
    add(std::make_shared<SystemTextItem>(0, words(u"Fine", StyleIds::TextSystemRepeat)))
        ->SetBindsToBarEnd(false, edit);
    add(std::make_shared<BarNumber>(7));
    add(std::make_shared<BoxLine>());
    add(std::make_shared<BeamLine>());
    // Symbols 30 and 31 are taken by index, so the house style must have at least 32.
    add(std::make_shared<SymbolItem>(&house.Symbols().At(30), 64, 1, 4, -8, 2));
    add(std::make_shared<SystemSymbolItem>(&house.Symbols().At(31), 0, 0, 24));
    add(std::make_shared<RehearsalMark>(0, 9, false));
    // Kept in a variable because several setters follow; each fills another field of the frame,
    // and the hidden state is set as well.
    const auto frame = add(std::make_shared<GuitarFrame>(tab));
    frame->SetDescription(ChordName(2, 1, 2));
    frame->SetString(1, {120, FrameString::Played});
    frame->SetFingerings(u"x2");
    frame->SetShown(false, true);
    // Needs at least one picture in graphics. The item gets a plain pointer, which gives it no
    // share in owning the data.
    add(std::make_shared<Graphic>(graphics[0].get(), 0, 8, 8))->SetXScale(2, inPart);
    add(std::make_shared<BarRest>(768, 2));
    return items;
}
