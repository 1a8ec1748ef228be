/*
 * Builds the table of properties and methods that scripts find on a score. Getters and setters
 * reach the music, its summary, options and page layouts for the part that the place names, while
 * saving and extracting parts are handed on to a global application object. Methods check their
 * arguments first, and those that call ForgetHistory do so after these checks and before they
 * change the music. Results travel in the result parameter, while the returned bool is separate: a
 * method can report an error to the script and still return true. ScoreNames makes the table once
 * and shares it.
 */
#include "components/house_style_importer.h"
#include "document/score.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/transposing_score.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/legacy_style_numbers.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/notes/beam_groups.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "scripting/editable_script_object.h"
#include "scripting/hit_point_list_object.h"
#include "scripting/names/script_names.h"
#include "scripting/script_run.h"
#include "sounds/midi_connections.h"

#include <algorithm>

namespace {

// What the index methods give for an unknown name; real positions start at 0.
constexpr int kNotFound = -1;

int CountSystems(const ScriptPlace& place) {
    // Comes before the page layouts are read, as it does for PageCount and in GetSystemCount. Keep
    // that order.
    place.Notify();
    PageLayouts& pages = place.score.GetPages();
    int count = 0;
    // Page indexes run from 0 to the count less one, and the systems are those of this part's own
    // layout, so parts of one score can give different sums.
    for (int i = pages.GetPageCount(place.part) - 1; i >= 0; --i)
        count += pages.GetPage(place.part, i)->GetSystemCount();
    return count;
}

// The staves of the part, or of the full score, in the order in which NthStaff numbers them. This
// is the list held by the music, not a copy, so copy it before changing it, as CreateInstrument
// does.
const MusicParts::StaveList& GetStaves(const ScriptPlace& place) {
    return place.music.GetParts().GetPartStaves(place.part.part);
}

template <MusicSummary::Field Field>
bool GetSummary(const ScriptPlace& place, skRValue& value) {
    value = place.music.GetMusicSummary().Get(Field, place.part);
    return true;
}

template <MusicSummary::Field Field>
bool SetSummary(const ScriptPlace& place, const skRValue& value) {
    MusicSummary& summary = place.music.GetMusicSummary();
    summary.Set(Field, value.ToString(), place.Edit());
    // A name set by a script is no longer the default one, so the mark for that is cleared in the
    // same edit. The other fields have no such mark, and for them this is not compiled in.
    if constexpr (Field == MusicSummary::PartName)
        summary.SetPartNameIsDefault(false, place.Edit());
    return true;
}

// What the program does with scores is done by its own object. Answers what that says: false when
// it failed, or when there is none.
template <const WChar* const& Method>
bool CallApplication(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    skRValue application;
    skInterpreter::GetCurrent()->GetGlobal(u"Vellomar"_s, application);
    // The method gets the score in front of the script's own arguments: a call with one file name
    // arrives as score, file name. The copy keeps the caller's array as it was.
    skRValueArray handed = arguments;
    handed.PushFront(place.ScoreObject());
    // Starts as true, so a method that is handled but leaves the answer alone counts as a success.
    skRValue answer(true);
    const bool isHandled =
        application.GetObject() && application.GetObject()->CallMethod(Method, handed, answer);
    // Failure is told in the result, not in the returned bool, so the script gets false as a value
    // and runs on.
    result = isHandled && answer.ToBool();
    return true;
}

// A string literal cannot be a template argument, so each name is a variable with static storage
// to which CallApplication can bind its reference.
constexpr const WChar* kExtractParts = u"ExtractParts";
constexpr const WChar* kSaveScore = u"SaveScore";
constexpr const WChar* kSaveScoreAs = u"SaveScoreAs";
constexpr const WChar* kSaveScoreAsVellomar2 = u"SaveScoreAsVellomar2";
constexpr const WChar* kSaveScoreAsVellomar3 = u"SaveScoreAsVellomar3";
constexpr const WChar* kSaveScoreAsPellux = u"SaveScoreAsPellux";

bool GetFileName(const ScriptPlace& place, skRValue& value) {
    skRValue application;
    skInterpreter::GetCurrent()->GetGlobal(u"Vellomar"_s, application);
    // The application writes the name straight into value. Without that object, or when the call
    // is not handled, the property itself answers false.
    return application.GetObject() &&
           application.GetObject()->CallMethod(u"ScoreFileName"_s, {place.ScoreObject()}, value);
}

bool RenameTextStyle(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Score.RenameTextStyle"_s;
    if (arguments.Count() != 2) return ReportScriptError(where, kWrongCount);
    // Stays true also when the style is not found; that case is told by the reported error alone.
    result = true;
    TextStyle* const style =
        place.music.GetHouseStyle().TextStyles().FindByName(arguments[0].ToString());
    if (!style) {
        ReportScriptError(where, u"Text style not found"_s);
        return true;
    }
    // Not reached for an unknown style, so a mistaken name costs no history.
    place.ForgetHistory();
    style->SetName(arguments[1].ToString());
    // SetName gets no edit context, so the change of text styles and the modified state of the
    // score are both noted by hand. Without these two lines nothing here would record the
    // renaming.
    place.Edit().Changes().SetTextStylesChanged(true);
    place.score.SetModified(true);
    return true;
}

bool GetSystemCount(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Score.SystemCount"_s;
    if (arguments.Count() != 1) return ReportScriptError(where, kWrongCount);
    place.Notify();
    const int page = arguments[0].ToInteger();
    PageLayouts& pages = place.score.GetPages();
    // Scripts count pages from 1 and the layouts from 0, so page 1 is read at index 0 and the last
    // valid number equals the page count. Out of range, the result is left as it came in.
    if (page < 1 || page > pages.GetPageCount(place.part))
        ReportScriptError(where, kOutOfRange);
    else
        result = pages.GetPage(place.part, page - 1)->GetSystemCount();
    return true;
}

bool GetNthStaff(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"Score.NthStaff"_s;
    if (arguments.Count() != 1) return ReportScriptError(where, kWrongCount);
    const int number = arguments[0].ToInteger();
    // Numbers run from 1 to StaffCount within this part, so the same number can mean another stave
    // in another part. The check also keeps the subtraction below from going under 0.
    if (number < 1 || number > static_cast<int>(GetStaves(place).size()))
        ReportScriptError(where, kOutOfRange);
    else
        result = place.Object(*GetStaves(place)[static_cast<size_t>(number - 1)]);
    return true;
}

// They are as long as the time before them wants it.
void InsertBars(const ScriptPlace& place, int index, int count) {
    const Music& music = place.music;
    // Behind the last bar the music has a length for new bars. Elsewhere the meter of the bar
    // before counts: inserting at 5 takes the length from bar 4. At 1 there is no bar before, so
    // max turns 0 into 1 and the present first bar decides.
    const int length = index > music.GetNumBars()
                           ? music.GetLengthOfNewBars()
                           : music.GetMeter(std::max(index - 1, 1)).BarLength();
    place.ForgetHistory();
    InsertWholeBars(place.music, index, count, length, place.Edit());
}

bool AddBars(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    result = true;
    // A missing, surplus or too small argument adds nothing and reports nothing, and the result is
    // true all the same. The new bars start one behind the last, which makes InsertBars use the
    // length for new bars.
    if (arguments.Count() == 1 && arguments[0].ToInteger() >= 1)
        InsertBars(place, place.music.GetNumBars() + 1, arguments[0].ToInteger());
    return true;
}

bool InsertBarsAt(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    result = true;
    if (arguments.Count() != 2) return true;
    // The count comes first and the position second.
    const int count = arguments[0].ToInteger();
    const int index = arguments[1].ToInteger();
    // One position behind the last bar is allowed and appends: with 8 bars, 1 to 9 are accepted.
    // InsertBars relies on this check and makes none itself.
    if (count < 1 || index < 1 || index > place.music.GetNumBars() + 1)
        ReportScriptError(u"Score.InsertBars"_s, kOutOfRange);
    else
        InsertBars(place, index, count);
    return true;
}

const DefaultInstrument* FindInstrument(const String& name, bool isFullName) {
    const DefaultInstrumentList& list = GetScoreInstruments();
    // The first match wins and case is ignored. Full names are compared after CleanInstrumentName
    // has treated the entry's name, but not the script's, so the script must give the cleaned
    // form.
    for (const auto& entry : list.GetEntries())
        if (name.EqualsNoCase(isFullName ? CleanInstrumentName(entry->GetFullName())
                                         : entry->GetName()))
            return entry.get();
    // An unknown name therefore still gives an instrument, if the list has one of this kind. The
    // entry stays the property of the list.
    return list.GetFirstOfKind(DefaultInstrument::Kind::UnnamedTreble);
}

// The full score has it where it gets music.
void ShowInPartAlone(const Stave& stave, const EditContext& inPart) {
    // Bars count from 1, so the last one is included.
    for (int i = 1; i <= stave.GetMusic().GetNumBars(); ++i) {
        Bar& bar = *stave.GetBarAt(i);
        // Both calls belong to the same edit but differ in the part they address: a default
        // PartSelection for hiding, the part of inPart for showing.
        bar.ChangeMakesStaveVisible(false, EditContext(PartSelection(), inPart));
        bar.ChangeMakesStaveVisible(true, inPart);
    }
}

bool CreateInstrument(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    constexpr int barsOfNewScore = 5;
    if (arguments.Count() < 1) return false;
    const bool isFullName = arguments.Count() > 1 && arguments[1].ToBool();
    const DefaultInstrument* const entry = FindInstrument(arguments[0].ToString(), isFullName);
    // False only when there is not even the unnamed instrument to fall back on.
    result = entry != nullptr;
    if (!entry) return true;
    Music& music = place.music;
    // The number of staves is passed as the position, so the instrument goes behind those already
    // there.
    const Instrument& instrument =
        music.GetInstruments().Create(*entry, music.GetNumStaves(), place.Edit());
    // Has to come before the staves are shown in a part: ShowInPartAlone walks the bars and would
    // have nothing to do in a score without them.
    if (music.GetNumBars() == 0)
        music.AddBars(1, barsOfNewScore, music.GetLengthOfNewBars(), place.Edit());
    if (place.part.part != kFullScore) {
        // A copy, extended with the new staves and then set as a whole.
        MusicParts::StaveList staves = GetStaves(place);
        for (Stave* stave : instrument.GetStaves()) {
            // A stave that the part already has is not listed twice.
            if (std::ranges::find(staves, stave) == staves.end()) staves.push_back(stave);
            ShowInPartAlone(*stave, place.Edit());
        }
        music.GetParts().SetStaves(place.part.part, staves, place.Edit());
    }
    place.Notify();
    ConnectNewStaves(music); // views may hear of it later, when the script has chosen other sounds
    return true;
}

// Answers with the common base of the styles, so the callers need not know what the table holds.
// It reads the first argument unchecked; they must have checked the count.
template <typename Table>
const StyleWithId* FindStyle(const Table& table, const skRValueArray& arguments) {
    return table.FindByName(arguments[0].ToString());
}

template <auto Styles>
bool GetStyleId(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    const HouseStyle& house = place.music.GetHouseStyle();
    const StyleWithId* const style = FindStyle((house.*Styles)(), arguments);
    // An unknown name gives an empty text, where GetStyleIndex gives -1.
    result = style ? style->GetId().Text() : String();
    return true;
}

// Writing the type out picks the const member function that returns this table. A template
// parameter declared auto could not choose by itself between overloads.
template <typename Entry>
using StyleGetter = const StyleTable<Entry>& (HouseStyle::*)() const;
constexpr StyleGetter<LineStyle> kLineStyles = &HouseStyle::LineStyles;
constexpr StyleGetter<TextStyle> kTextStyles = &HouseStyle::TextStyles;
constexpr StyleGetter<StaveType> kStaveTypes = &HouseStyle::StaveTypes;
constexpr StyleGetter<ClefStyle> kClefStyles = &HouseStyle::ClefStyles;

template <auto Styles, int32_t (*Number)(const StyleId&, bool)>
bool GetStyleIndex(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    const HouseStyle& house = place.music.GetHouseStyle();
    const StyleWithId* const style = FindStyle((house.*Styles)(), arguments);
    // The index comes from the style's id by way of Number, not from its place in the table, so it
    // need not match the order there.
    result = style ? Number(style->GetId(), false) : kNotFound;
    return true;
}

bool GetSymbolIndex(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    result = place.music.GetHouseStyle().Symbols().PositionOfName(arguments[0].ToString());
    return true;
}

bool GetNoteStyleIndex(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() != 1) return false;
    const HouseStyle::NoteStyleList& styles = place.music.GetHouseStyle().NoteStyles();
    const String name = arguments[0].ToString();
    // The position in the list is what the NoteStyle property of notes accepts. Names must match
    // exactly, case included. If a script passes on the -1 of an unknown name, SetNoteStyle leaves
    // the note as it is.
    const auto found = std::find_if(styles.begin(), styles.end(),
                                    [&](const auto& style) { return style->GetName() == name; });
    result = found == styles.end() ? kNotFound : static_cast<int>(found - styles.begin());
    return true;
}

// The parts of a house style that scripts name.
struct StyleWord {
    const WChar* word;
    // Points to the switch in HouseStyleImport, not to a value, so one constant table serves every
    // call.
    bool HouseStyleImport::*part;
};
// A further word needs a row here and no other code. ALLSTYLES is no row: ApplyStyle lets it match
// each of them.
constexpr StyleWord kStyleWords[] = {
    {u"HOUSE", &HouseStyleImport::engravingRules},
    {u"TEXT", &HouseStyleImport::textStyles},
    {u"SYMBOLS", &HouseStyleImport::symbols},
    {u"LINES", &HouseStyleImport::lines},
    {u"NOTEHEADS", &HouseStyleImport::noteStyles},
    {u"CLEFS", &HouseStyleImport::clefs},
    {u"STAFFTYPES", &HouseStyleImport::staveTypes},
    {u"DICTIONARY", &HouseStyleImport::keywords},
    {u"SPACINGRULE", &HouseStyleImport::spacing},
    {u"CUSTOMCHORDNAMES", &HouseStyleImport::chordNames},
    {u"DEFAULTPARTAPPEARANCE", &HouseStyleImport::partAppearance},
};

// That of a file, or of that name among the house styles: what the further arguments say.
bool ApplyStyle(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    if (arguments.Count() < 1) return false;
    HouseStyleImport choice;
    // The switches gather over the arguments: TEXT and LINES together turn on two of them. Case is
    // ignored, and so are words that match nothing. The first argument names the style and is
    // skipped.
    for (int i = 1; i < arguments.Count(); ++i)
        for (const StyleWord& each : kStyleWords)
            choice.*each.part |= arguments[i].ToString().EqualsNoCase(each.word) ||
                                 arguments[i].ToString().EqualsNoCase(u"ALLSTYLES");
    // Pens have no word of their own and go with HOUSE. This must wait until the loop has seen all
    // words, and it precedes AddDependencies so that the choice is complete by then.
    choice.pens = choice.engravingRules;
    choice.AddDependencies();
    result =
        HouseStyleImporter(place.score, place.part.part).Import(arguments[0].ToString(), choice);
    place.Notify();
    return true;
}

bool SetBreakType(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    if (arguments.Count() != 2) return false;
    // None is taken as the highest break type, so it serves as the limit and as the fallback.
    constexpr int most = static_cast<int>(BarBreak::None);
    const int bar = arguments[0].ToInteger();
    const int type = arguments[1].ToInteger();
    // Bar 0 is accepted too, besides 1 up to the last bar.
    if (bar < 0 || bar > place.music.GetNumBars()) {
        ReportScriptError(u"Score.SetBreakType"_s, kOutOfRange);
        return true;
    }
    place.ForgetHistory();
    // An unknown type is not an error: below 0 or above None it is set as None. The bar, in
    // contrast, is checked strictly.
    place.music.GetScoreBar(bar).SetBreakType(
        static_cast<BarBreak>(type < 0 || type > most ? most : type), place.Edit());
    return true;
}

bool RemoveAllHighlights(const ScriptPlace& place, const skRValueArray&, skRValue&) {
    place.ForgetHistory();
    for (const auto& stave : place.music.Staves())
        for (const auto& bar : stave->Bars())
            for (const auto& item : bar->Items().Copy())
                if (item->TypeId() == TypeCode::HighLight) bar->RemoveItem(*item, place.Edit());
    return true;
}

ScriptNames MakeNames() {
    ScriptNames names{&ScoreViewerNames(), {}, {}, {}};
    // SystemCount is a getter here and also a method below: the property adds up the systems of
    // all pages, the method gives those of one page.
    names.getters = {
        {u"FileName", GetFileName},
        {u"Selection", MakeGetter([](const ScriptPlace& place) {
             return skRValue(EditableScriptObject::OfSelection(place.owner));
         })},
        {u"MusicOptions", MakeGetter([](const ScriptPlace& place) {
             return skRValue(EditableScriptObject::OfRules(place.owner));
         })},
        {u"HitPoints", MakeGetter([](const ScriptPlace& place) {
             return skRValue(std::make_unique<HitPointListObject>(place.owner));
         })},
        {u"StaffCount", MakeGetter([](const ScriptPlace& place) {
             // The upper limit for the number given to NthStaff.
             return static_cast<int>(GetStaves(place).size());
         })},
        {u"PageCount", MakeGetter([](const ScriptPlace& place) {
             place.Notify();
             return place.score.GetPages().GetPageCount(place.part);
         })},
        {u"SystemCount", MakeGetter([](const ScriptPlace& place) { return CountSystems(place); })},
        {u"SystemStaff", MakeGetter([](const ScriptPlace& place) {
             return place.Object(place.music.GetSystemStave());
         })},
        {u"ShowMultiRests", MakeGetter([](const ScriptPlace& place) {
             return place.score.GetScoreOptions().GetShowMultiRests(place.part);
         })},
        {u"TransposingScore", MakeGetter([](const ScriptPlace& place) {
             return place.music.GetEngravingRules().GetTransposingScore(place.part);
         })},
        {u"LiveMode", MakeGetter([](const ScriptPlace& place) {
             // Takes no part, so the full score and its parts share this setting.
             return place.music.GetPlaybackData().options.GetLiveMode();
         })},
        {u"Title", GetSummary<MusicSummary::Title>},
        {u"Composer", GetSummary<MusicSummary::Composer>},
        {u"Lyricist", GetSummary<MusicSummary::Lyricist>},
        {u"Arranger", GetSummary<MusicSummary::Arranger>},
        {u"Artist", GetSummary<MusicSummary::Artist>},
        {u"Copyright", GetSummary<MusicSummary::Copyright>},
        {u"OtherInformation", GetSummary<MusicSummary::MoreInfo>},
        {u"Publisher", GetSummary<MusicSummary::Publisher>},
        {u"PartName", GetSummary<MusicSummary::PartName>},
        {u"ScoreWidth", MakeGetter([](const ScriptPlace& place) {
             return place.music.GetEngravingRules().GetPageWmm(place.part);
         })},
        {u"ScoreHeight", MakeGetter([](const ScriptPlace& place) {
             return place.music.GetEngravingRules().GetPageHmm(place.part);
         })},
        {u"OriginalProgramVersion", MakeGetter([](const ScriptPlace& place) {
             return static_cast<int32_t>(place.score.GetScoreOptions().GetOriginalProgramVersion());
         })},
        {u"FocusOnStaves", MakeGetter([](const ScriptPlace& place) {
             return place.music.GetEngravingRules().GetFocusOnStaves(place.part);
         })},
    };
    // Both spellings read the same height. Neither has a setter here, and the same goes for the
    // page width and height.
    for (const WChar* name : {u"StaveHeight", u"StaffHeight"})
        names.getters[name] = MakeGetter([](const ScriptPlace& place) {
            return place.music.GetEngravingRules().GetStaveHeightmm(place.part);
        });
    names.setters = {
        {u"Redraw",
         [](const ScriptPlace& place, const skRValue& value) {
             // Kept by the running script for this score, not in the score itself. There is no
             // getter of this name here, and a script run must be current.
             ScriptRun::GetCurrent()->SetRedraw(place.score, value.ToBool());
             return true;
         }},
        {u"ShowMultiRests",
         [](const ScriptPlace& place, const skRValue& value) {
             place.score.GetScoreOptions().SetShowMultiRests(value.ToBool(), place.Edit());
             return true;
         }},
        {u"TransposingScore",
         [](const ScriptPlace& place, const skRValue& value) {
             const MusicOptions& rules = place.music.GetEngravingRules();
             // Compared first, so that setting the present state again makes no edit. The state
             // read is that of this part.
             if (rules.GetTransposingScore(place.part) != value.ToBool())
                 SetTransposingScore(place.music, value.ToBool(), place.Edit());
             return true;
         }},
        {u"LiveMode",
         [](const ScriptPlace& place, const skRValue& value) {
             place.music.GetPlaybackData().options.SetLiveMode(value.ToBool(), place.Edit());
             return true;
         }},
        {u"Title", SetSummary<MusicSummary::Title>},
        {u"Composer", SetSummary<MusicSummary::Composer>},
        {u"Lyricist", SetSummary<MusicSummary::Lyricist>},
        {u"Arranger", SetSummary<MusicSummary::Arranger>},
        {u"Artist", SetSummary<MusicSummary::Artist>},
        {u"Copyright", SetSummary<MusicSummary::Copyright>},
        {u"OtherInformation", SetSummary<MusicSummary::MoreInfo>},
        {u"Publisher", SetSummary<MusicSummary::Publisher>},
        {u"PartName", SetSummary<MusicSummary::PartName>},
        {u"FocusOnStaves",
         [](const ScriptPlace& place, const skRValue& value) {
             place.music.GetEngravingRules().SetFocusOnStaves(value.ToBool(), place.Edit());
             return true;
         }},
    };
    names.methods = {
        {u"RenameTextStyle", RenameTextStyle},
        {u"SystemCount", GetSystemCount},
        {u"NthStaff", GetNthStaff},
        {u"ExtractParts", CallApplication<kExtractParts>},
        {u"Save", CallApplication<kSaveScore>},
        {u"SaveAs", CallApplication<kSaveScoreAs>},
        {u"SaveAsVellomar2", CallApplication<kSaveScoreAsVellomar2>},
        {u"SaveAsVellomar3", CallApplication<kSaveScoreAsVellomar3>},
        {u"SaveAsPellux", CallApplication<kSaveScoreAsPellux>},
        {u"AddBars", AddBars},
        {u"InsertBars", InsertBarsAt},
        {u"CreateInstrument", CreateInstrument},
        {u"ApplyStyle", ApplyStyle},
        {u"ResetSounds",
         [](const ScriptPlace& place, const skRValueArray&, skRValue&) {
             ReassignMIDIConnections(place.music, ChooseSounds::Everywhere, place.Edit());
             // Reassigning is followed by marking stave playback as changed within the same edit
             // context, as RenameTextStyle does for text styles.
             place.Edit().Changes().SetStavePlaybackChanged(true);
             return true;
         }},
        {u"LineStyleIndex", GetStyleIndex<kLineStyles, LineLegacyIndex>},
        {u"TextStyleIndex", GetStyleIndex<kTextStyles, TextLegacyIndex>},
        {u"SymbolIndex", GetSymbolIndex},
        {u"NoteStyleIndex", GetNoteStyleIndex},
        {u"LineStyleId", GetStyleId<kLineStyles>},
        {u"TextStyleId", GetStyleId<kTextStyles>},
        {u"StaveTypeId", GetStyleId<kStaveTypes>},
        {u"ClefStyleId", GetStyleId<kClefStyles>},
        {u"SetBreakType", SetBreakType},
        {u"RemoveAllHighlights", RemoveAllHighlights},
        {u"ClearSelection",
         [](const ScriptPlace& place, const skRValueArray&, skRValue&) {
             // Clearing the selection is treated like the edits above: history goes first, then
             // the list is cleared.
             place.ForgetHistory();
             place.music.GetSelectionList().Clear(place.Edit());
             return true;
         }},
    };
    return names;
}

} // namespace

const ScriptNames& ScoreNames() {
    // Made at the first call, after which the same table is returned each time.
    static const ScriptNames names = MakeNames();
    return names;
}
