/*
 * Implements the script methods that put numbers, lines, lyrics, text, notes, chord frames, signs
 * and symbols into a bar. Arguments are checked first, then an item is built with its position
 * inside the bar, and Add passes it to ItemPlacer, which may refuse it. Steps that need the item
 * to stand in a bar, such as default placement, hiding and making the script object, come after
 * that. A refused item leaves the result untouched. Notes may instead join a chord that is there
 * already, and a time signature may rewrite the bars that follow.
 */
#include "scripting/names/bar_additions.h"

#include "core/resources/res_id.h"
#include "interpreter/sk_rvalue_array.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_number.h"
#include "score/chords/chord_shape_generator.h"
#include "score/chords/guitar_frame.h"
#include "score/chords/guitar_frame_list.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/line_span.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line_kinds.h"
#include "score/lines/ritard_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"
#include "score/symbols/symbol_item.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "scripting/names/key_names.h"
#include "scripting/names/note_arguments.h"
#include "scripting/names/style_arguments.h"
#include "scripting/script_place.h"
#include "scripting/script_run.h"
#include "texts/placing.h"

#include <algorithm>
#include <limits>

namespace {

// Scripts count voices from 1, while items keep them as bits of a mask: voice 4 is 1 << 3, which
// is 8.
constexpr int kVoices = 4;

// The fallback stands in only for an argument that was left out at the end of the list. One that
// is present is converted, whatever it holds.
int IntegerOr(const skRValueArray& arguments, int index, int fallback) {
    return index < arguments.Count() ? arguments[index].ToInteger() : fallback;
}

// Places within the bar, and its two edges.
bool IsPosition(const ScriptPlace& place, const skRValue& value) {
    const int position = value.ToInteger();
    // The length itself counts as a position, so in a bar of length 1024 both 0 and 1024 pass.
    return position == kBarStart || position == kBarEnd ||
           (position >= 0 && position <= place.bar->GetLength());
}

// Narrows without a check, so IsPosition has to accept the value before this is called.
int16_t PositionOf(const skRValue& value) {
    return static_cast<int16_t>(value.ToInteger());
}

// A clef or a key at the end of a bar is that of the next one.
int16_t PositionOfSign(const ScriptPlace& place, const skRValue& value) {
    // Only the exact length is turned into the edge value: in a bar of length 1024, 1024 becomes
    // kBarEnd and 1023 stays as it is.
    return value.ToInteger() == place.bar->GetLength() ? int16_t{kBarEnd} : PositionOf(value);
}

// The test is made on the wide value, because after narrowing to 16 bits an overflow could no
// longer be seen.
bool IsShort(int value) {
    using Limits = std::numeric_limits<int16_t>;
    return value >= Limits::min() && value <= Limits::max();
}

// Lines end with the score at the latest.
int32_t FitDuration(const ScriptPlace& place, const skRValue& position, int32_t duration) {
    const int last = place.music.GetNumBars();
    const int32_t end = place.music.GetBarStartPosition(last) + place.music.GetBarLength(last);
    // An edge of the bar may be given as a special value instead of a distance, so the position is
    // resolved to a real place in the score before anything is subtracted from it.
    const int32_t start = ResolveBarPosition(PositionOf(position), place.bar->GetStartPosition(),
                                             place.bar->GetLength());
    // With the score ending at 4096 and a start at 3840, a duration of 1000 becomes 256. The inner
    // max keeps the upper bound from dropping below 0, since std::clamp needs its bounds in order.
    return std::clamp(duration, 0, std::max(end - start, 0));
}

// Null when the score has no room for it there.
Item* Add(const ScriptPlace& place, std::shared_ptr<Item> item) {
    return ItemPlacer(place.music, place.Edit())
        .Add(*place.stave, place.bar->GetIndex(), std::move(item));
}

// The result is written only when the item was placed, so callers can tell from the return value
// whether it holds an object.
bool AddObject(const ScriptPlace& place, std::shared_ptr<Item> item, skRValue& result) {
    Item* const added = Add(place, std::move(item));
    if (added) result = place.Object(*added);
    return added != nullptr;
}

// The item must already stand in a bar, because its bar is dereferenced at once. Call this only
// after Add has succeeded.
void MoveToDefaultPlace(const ScriptPlace& place, Item& item, const PartSelection& part) {
    const Bar& bar = *item.GetBar();
    // Thousands may stand there already: only those that change the stave are asked.
    const StaveState state = bar.GetStave().IsSystemStave()
                                 ? GetStateAt(item, part)
                                 : static_cast<const Stave&>(bar.GetStave())
                                       .GetPartStateAtBar(part, bar.GetIndex(), item.Position());
    // The context carries the given part, not the one of the place, so the same item can be reset
    // once for the score and once more for a part.
    const EditContext edit(part, place.Edit());
    item.ResetPosition(BitMask192::All(), state, bar.Context(edit), true, true);
    AimNewLine(item, edit);
}

// Where its style wants it, also in the full score when it is added in a part.
void MoveToDefaultPlace(const ScriptPlace& place, Item& item) {
    // The default selection comes first. The second pass runs only when the script works in a
    // part, with the state worked out again for that part.
    MoveToDefaultPlace(place, item, PartSelection());
    if (place.part.part != kFullScore) MoveToDefaultPlace(place, item, place.part);
}

// Shared by both key methods. It reads arguments 0 and 2 without counting them, so the callers
// make sure that there are three. The new key is not handed back as an object; the return value
// alone tells whether it was placed.
bool AddKey(const ScriptPlace& place, const skRValueArray& arguments, int sharps,
            const String& where) {
    // kOpenKey is the lower bound and is itself allowed, so an open key takes the same path as the
    // others.
    if (!IsPosition(place, arguments[0]) || sharps < kOpenKey || sharps > kMostSharps)
        return ReportScriptError(where, kOutOfRange);
    return Add(place, std::make_shared<KeySignature>(sharps, arguments[2].ToBool(),
                                                     PositionOfSign(place, arguments[0]), false,
                                                     place.part));
}

// Notes begin where the written ones of their tuplet, or of none, can begin: between these places
// the bar would fill with tiny rests.
bool IsWrittenPosition(const Bar& bar, int position, uint8_t voices) {
    constexpr int shortestNote = 8;
    const TupletList tuplets = bar.BuildTupletList(static_cast<int16_t>(position), voices);
    // Outside a tuplet only multiples of 8 pass: 24 does, 20 does not. Inside one, a position
    // passes when snapping leaves it where it is.
    return tuplets.IsEmpty() ? position % shortestNote == 0
                             : tuplets.SnapToWritten(position) == position;
}

// The marks of the reviewer's pen, which scripts know as a line style.
bool IsHighlight(const skRValue& style) {
    return style.GetKind() == skRValue::kInteger ? style.ToInteger() == -1
                                                 : style.ToString() == u"line.highlight";
}

// Percent of the tempo before. Those that are drawn with the mouse go less far.
void SetFinalTempo(RitardLine& line) {
    constexpr int slower = 70;
    constexpr int faster = 130;
    // This runs before the line is added, so there is no bar to take a context from and an empty
    // one is passed. From a tempo of 100, a ritard ends at 70 and any other line of this class at
    // 130.
    line.SetFinalTempoPercent(line.IsRitard() ? slower : faster, BarEditContext(EditContext(), 0));
}

} // namespace

bool AddBarNumber(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    const int number = arguments[0].ToInteger();
    // The number must fit 16 bits, so 32767 is the highest that is accepted.
    if (!IsShort(number)) return ReportScriptError(u"Bar.AddBarNumber"_s, kOutOfRange);
    return AddObject(place, std::make_shared<BarNumber>(number), result);
}

bool AddLine(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    // These are indexes into the argument list, in the order in which scripts pass them. The first
    // three are required, the rest have fallbacks.
    enum Argument { Position, Duration, Style, Dx, Dy, Voice, Hidden };
    constexpr int usualWidth = 16;
    const String where = u"Bar.AddLine"_s;
    if (arguments.Count() <= Style) return false;

    const bool isHighlight = IsHighlight(arguments[Style]);
    const HouseStyle& house = place.music.GetHouseStyle();
    // A highlight has no style of its own to look up, so it borrows the plain staff line. Either
    // lookup may come back null, which the check below turns into an error.
    LineStyle* const style = isHighlight ? house.LineStyles().Find(StyleIds::LineStaffPlain)
                                         : FindLineStyle(house, arguments[Style]);
    const int duration = arguments[Duration].ToInteger();
    const int dx = IntegerOr(arguments, Dx, 0);
    const int dy = IntegerOr(arguments, Dy, 0);
    const int voice = IntegerOr(arguments, Voice, 1);
    // The right end is tested as well as the left, since both are narrowed later: a dx of 32760
    // fits, but its right end at 32776 does not.
    if (!style || !IsPosition(place, arguments[Position]) || duration < 0 || !IsShort(dx) ||
        !IsShort(dx + usualWidth) || !IsShort(dy) || voice < 1 || voice > kVoices)
        return ReportScriptError(where, kOutOfRange);

    int32_t length = FitDuration(place, arguments[Position], duration);
    const bool endsWithBar = arguments[Position].ToInteger() + length == place.bar->GetLength();
    // A highlight that would reach the very end of its bar is made one unit shorter. From 0 with
    // length 1024 in a bar of 1024 it becomes 1023, so it stops before the bar's end. A length of
    // 0 is left alone, as it would turn negative.
    if (isHighlight && endsWithBar && length > 0) --length;
    // Both ends share the same height, and the right one starts 16 further along: a dx of 10 gives
    // 10 and 26. Voice 3 becomes the mask 4.
    const NewLine values{PositionOf(arguments[Position]),
                         static_cast<uint8_t>(1 << (voice - 1)),
                         length,
                         {static_cast<int16_t>(dx), static_cast<int16_t>(dy)},
                         {static_cast<int16_t>(dx + usualWidth), static_cast<int16_t>(dy)},
                         false};
    const std::shared_ptr<Line> line =
        isHighlight ? std::make_shared<HighLight>(values.position, kAllVoices, length, style)
                    : MakeLine(*style, values);
    // The system stave takes only lines that are system objects. Other staves let both kinds
    // through here.
    if (!line || (place.stave->IsSystemStave() && !line->IsSystemObject()))
        return ReportScriptError(where, kOutOfRange);
    if (!line->IsSystemObject()) line->StoreVoices(values.voices);
    // The tempo is set while the line is still on its own, so it already has its final value when
    // it enters the score.
    if (auto* ritard = As<RitardLine>(line)) SetFinalTempo(*ritard);
    Item* const added = Add(place, line);
    if (!added) return false;
    // The test also guards the cast: the system stave must not be treated as a Stave.
    if (!place.stave->IsSystemStave())
        FitTrillToKey(static_cast<Line&>(*added), static_cast<const Stave&>(*place.stave),
                      place.bar->GetIndex(), place.Edit());
    // Given offsets are kept only when both dx and dy are there. With four arguments the line
    // still goes to its default place.
    if (arguments.Count() <= Dy) MoveToDefaultPlace(place, *added);
    // Only the value 1 hides the line. The context comes from the bar that the line now stands in,
    // so this has to follow Add.
    if (IntegerOr(arguments, Hidden, 0) == 1) added->Hide(added->GetBar()->Context(place.Edit()));
    result = place.Object(*added);
    return true;
}

bool AddLyric(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Bar.AddLyric"_s;
    if (arguments.Count() < 3) return ReportScriptError(where, kWrongCount);
    const int duration = arguments[1].ToInteger();
    // A syllable ends its word unless the script says otherwise. That value is also the highest
    // one allowed, so the range check uses it as the upper limit.
    const int type = IntegerOr(arguments, 3, static_cast<int>(LyricItem::Syllable::EndOfWord));
    if (place.stave->IsSystemStave() || !IsPosition(place, arguments[0]) || duration < 0 ||
        type < 0 || type > static_cast<int>(LyricItem::Syllable::EndOfWord))
        return ReportScriptError(where, kOutOfRange);

    const HouseStyle& house = place.music.GetHouseStyle();
    TextStyle* const verse = house.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    const StyledString text(arguments[2].ToString(), verse, &place.music.GetTextSource());
    const auto lyric = std::make_shared<LyricItem>(
        PositionOf(arguments[0]), text, FitDuration(place, arguments[0], duration),
        house.LineStyles().Find(StyleIds::LineStaffLyric));
    lyric->StoreVoices(kAllVoices);
    // The lyric is in no bar yet, so its setters get an empty context instead of that of the
    // place.
    const BarEditContext building(EditContext(), 0);
    lyric->SetSyllableType(static_cast<LyricItem::Syllable>(type), building);
    // A syllable covers one note unless a fifth argument says otherwise.
    lyric->SetNumNotes(IntegerOr(arguments, 4, 1), building);
    Item* const added = Add(place, lyric);
    if (!added) return false;
    MoveToDefaultPlace(place, *added);
    result = place.Object(*added);
    return true;
}

// Only a wrong argument count returns false. Later failures return true and leave the result as it
// was, so success shows in the result and not in the return value.
bool AddText(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 3) return false;
    if (!IsPosition(place, arguments[0])) {
        ReportScriptError(u"Bar.AddText"_s, kOutOfRange);
        return true;
    }
    const bool isNoNumber = // they begin at 1
        arguments[2].GetKind() == skRValue::kInteger && arguments[2].ToInteger() < 1;
    // An integer such as 0 or -3 never reaches the lookup. It ends like a style that was not
    // found: no object and no error reported from here.
    TextStyle* const style =
        isNoNumber ? nullptr : FindTextStyle(place.music.GetHouseStyle(), arguments[2]);
    if (!style) return true;
    // Reached only once position and style have been accepted, so a rejected call does not touch
    // the history.
    place.ForgetHistory();
    const StyledString text(arguments[1].ToString(), style, &place.music.GetTextSource());
    const int16_t position = PositionOf(arguments[0]);
    // Staff text needs both a staff style and an ordinary stave. A staff style on the system
    // stave, or a system style on any stave, makes a system text instead.
    Item* const added = style->IsStaffText() && !place.stave->IsSystemStave()
                            ? Add(place, std::make_shared<Text>(position, text, kAllVoices))
                            : Add(place, std::make_shared<SystemTextItem>(position, text));
    if (!added) return true;
    MoveToDefaultPlace(place, *added);
    result = place.Object(*added);
    return true;
}

bool AddNote(const String& method, const ScriptPlace& place, const skRValueArray& arguments,
             skRValue& result) {
    // Count doubles as the highest number of arguments, so three to seven are accepted.
    enum Argument { Position, Pitch, Duration, Tied, Voice, Step, StringNum, Count };
    // Reports and then answers true, so this method returns true on every path. A script sees the
    // failure in the error and in the result, which stays unset.
    const auto report = [&](const String& message) {
        ReportScriptError(method, message);
        return true;
    };
    if (arguments.Count() <= Duration || arguments.Count() > Count) return report(kWrongCount);
    const int position = arguments[Position].ToInteger();
    const int duration = arguments[Duration].ToInteger();
    const int voice = IntegerOr(arguments, Voice, 1);
    NoteArguments values;
    values.pitch = arguments[Pitch].ToInteger();
    values.isTied = IntegerOr(arguments, Tied, 0) == 1;
    values.step = IntegerOr(arguments, Step, 0);
    values.string = IntegerOr(arguments, StringNum, kNoString);
    // Stricter than IsPosition: a note has to begin before the end of the bar, so in a bar of
    // length 1024 the position 1024 is refused here.
    if (place.stave->IsSystemStave() || position < 0 || position >= place.bar->GetLength() ||
        duration <= 0 || !IsShort(duration) || voice < 1 || voice > kVoices)
        return report(kOutOfRange);
    // The note is made from the state at its position, and before the bar is changed, so a pitch
    // or string that yields no note leaves the music as it was.
    const std::optional<Note> note = MakeNote(values, place.GetState(position));
    if (!note) return report(kOutOfRange);

    const auto voices = static_cast<uint8_t>(1 << (voice - 1));
    if (!IsWrittenPosition(*place.bar, position, voices))
        return report(u"No note can begin at this position"_s);

    place.ForgetHistory();
    NoteRest* chord = place.bar->FindNoteRestAt(static_cast<int16_t>(position), voices);
    int index = 0;
    // A chord takes the new note whatever its length, and the duration asked for is then ignored.
    // A rest is reused only when the lengths match: asking for 128 where a rest of 256 stands goes
    // to the other branch, which places a new chord.
    if (chord && (chord->HasNotes() || chord->GetDuration() == duration)) {
        // Has to be read before the note goes in, because afterwards the item has notes in either
        // case. Beams are updated only when a rest has become a chord.
        const bool wasRest = !chord->HasNotes();
        // The index tells which note of the chord the script gets back. In a newly made chord the
        // only note has index 0.
        index = chord->AddNote(*note, place.BarEdit());
        if (wasRest) UpdateBeamsAround(*chord, place.Edit());
    } else {
        const auto made =
            std::make_shared<NoteRest>(static_cast<int16_t>(position), voices, duration);
        // The note goes in before the item is placed, so it enters the bar as a chord and not as a
        // rest.
        made->BuildNotes().Insert(*note);
        chord = static_cast<NoteRest*>(Add(place, made));
        if (!chord) return report(kOutOfRange);
    }
    result = place.Object(*chord, index);
    return true;
}

bool AddGuitarFrame(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const auto report = [](const String& message) {
        ReportScriptError(u"Bar.AddGuitarFrame"_s, message);
        return true;
    };
    if (arguments.Count() < 3) return report(kWrongCount);
    if (!IsPosition(place, arguments[0]) || place.stave->IsSystemStave())
        return report(kOutOfRange);
    const HouseStyle& house = place.music.GetHouseStyle();
    const String typeName = arguments[2].ToString();
    // Text that begins with "stafftype." is looked up as an id, anything else as the name of a
    // stave type.
    StaveType* const type = typeName.StartsWith(u"stafftype.")
                                ? house.StaveTypes().Find(StyleId(typeName))
                                : house.StaveTypes().FindByName(typeName);
    if (!type) return report(u"Could not find stave type"_s);
    const ChordName chord(arguments[1].ToString());
    // All three must hold: text that parses but has an unknown root or quality is refused too.
    if (!chord.IsValid() || !chord.IsRootRecognised() || !chord.IsQualityRecognised())
        return report(u"Could not identify chord type"_s);

    place.ForgetHistory();
    ChordShapeGenerator generator(place.music);
    const GuitarFrameList& shapes = generator.Generate(chord, *type);
    // The first generated shape is taken. When there is none, the frame is made from the type and
    // the chord name alone, so a chord without a shape can still be added.
    const auto frame = shapes.IsEmpty() ? std::make_shared<GuitarFrame>(type, chord, house)
                                        : std::make_shared<GuitarFrame>(shapes[0]);
    frame->StorePosition(PositionOf(arguments[0]));
    // A fourth argument both sets the fingerings and switches their display on. Without it the
    // frame keeps what it was made with.
    if (arguments.Count() > 3) {
        frame->SetFingerings(arguments[3].ToString());
        frame->SetShowsFingerings(true);
    }
    // The pointer is copied into the call, so the frame is still held here for the move. The move
    // needs the frame's bar and is skipped when the placing failed.
    if (AddObject(place, frame, result)) MoveToDefaultPlace(place, *frame);
    return true;
}

bool AddKeySignatureFromText(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    const String where = u"Score.AddKeySignatureFromText"_s;
    if (arguments.Count() < 3) return ReportScriptError(where, kWrongCount);
    // "Eb" as a major key gives -3. A name that is not found gives 0, which AddKey accepts as the
    // key without sharps or flats.
    const int sharps = KeyNameToSharps(arguments[1].ToString(), arguments[2].ToBool());
    return AddKey(place, arguments, sharps, where);
}

bool AddKeySignature(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    const String where = u"Score.AddKeySignature"_s;
    if (arguments.Count() < 3) return ReportScriptError(where, kWrongCount);
    // The number is passed on as it came, since AddKey checks its range.
    return AddKey(place, arguments, arguments[1].ToInteger(), where);
}

bool AddClef(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Bar.AddClef"_s;
    if (arguments.Count() < 2) return ReportScriptError(where, kWrongCount);
    // Clefs belong to ordinary staves, so the system stave is refused together with a bad
    // position.
    if (!IsPosition(place, arguments[0]) || place.stave->IsSystemStave())
        return ReportScriptError(where, kOutOfRange);
    ClefStyle* const style = FindClefStyle(place.music.GetHouseStyle(), arguments[1]);
    if (!style) return ReportScriptError(where, u"Could not find clef type"_s);
    return AddObject(place,
                     std::make_shared<Clef>(style, PositionOfSign(place, arguments[0]), place.part),
                     result);
}

bool AddSymbol(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Bar.AddSymbol"_s;
    if (arguments.Count() < 2) return ReportScriptError(where, kWrongCount);
    if (!IsPosition(place, arguments[0])) return ReportScriptError(where, kOutOfRange);
    Symbol* const symbol = FindSymbol(place.music.GetHouseStyle(), arguments[1]);
    if (!symbol) return ReportScriptError(where, u"Could not find symbol"_s);
    const int16_t position = PositionOf(arguments[0]);
    // The system stave needs another class of item, whose offsets are given at once: 0 across, and
    // a height worked out from the symbol and the engraving rules.
    if (place.stave->IsSystemStave())
        return AddObject(
            place,
            std::make_shared<SystemSymbolItem>(
                symbol, position, 0,
                SystemSymbolItem::GetDefaultDy(symbol, place.music.GetEngravingRules())),
            result);
    return AddObject(place, std::make_shared<SymbolItem>(symbol, position), result);
}

bool AddTimeSignature(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    enum Argument { Top, Bottom, Cautionary, Rewrite, Count };
    constexpr int smallestNote = 64;
    const String where = u"Bar.AddTimeSignature"_s;
    if (!place.stave->IsSystemStave())
        return ReportScriptError(
            where, u"This should only be called for bars belonging to the system staff"_s);
    if (arguments.Count() != Count) return ReportScriptError(where, kWrongCount);
    const int top = arguments[Top].ToInteger();
    const int bottom = arguments[Bottom].ToInteger();
    // A power of two has a single bit, so 8 & 7 is 0 and passes, while 6 & 5 is 4 and fails. Zero
    // needs its own test, because 0 & -1 is 0 as well.
    const bool isNote = bottom > 0 && bottom <= smallestNote && !(bottom & (bottom - 1));
    // The highest top number depends on the bottom one, so it is asked for only once the bottom
    // has proved to be a note value.
    if (!isNote || top < 1 || top > TimeSignature::MaxNumerator(bottom)) {
        ReportScriptError(where, kOutOfRange);
        return true;
    }

    const auto time = std::make_shared<TimeSignature>(top, bottom);
    time->SetDrawnBySystem(arguments[Cautionary].ToInteger() != 0,
                           BarEditContext(EditContext(), 0));
    // A signature in bar 0 makes the rewrite begin at bar 1. Plain adding below still uses the bar
    // of the place.
    const int bar = std::max(place.bar->GetIndex(), 1); // what stands before it has signs alone
    // Music is rewritten only when the script asks for it and there are notes to move. Otherwise
    // the signature is simply added.
    const bool rewrites = arguments[Rewrite].ToInteger() != 0 && HasNotesInTime(place.music, bar);
    // The result is set only when the rewrite fails, and then to a message instead of an object.
    // In the other cases it stays untouched.
    if (!rewrites)
        Add(place, time);
    else if (!ChangeTime(place.music, bar, time, place.Edit(),
                         ScriptRun::GetCurrent()->KeepsFingering()))
        result = String(ResId(Texts::TupletWouldCrossBarline));
    return true;
}
