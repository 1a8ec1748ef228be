/*
 * Builds the table through which scripts read and change what a score tells its web viewer and its
 * keyboard exports. Nearly all handlers work on the PelluxOptions of place.score;
 * EnablePelluxPrinting goes to the score's general options instead. No handler asks the place for
 * an edit context, so each change must mark the score as modified itself, directly or through
 * SetViewerFlag. The small templates turn one piece of logic into the plain function pointers that
 * ScriptNames holds, one for each option name, field or mode. The table has no base and is built
 * once, on the first call.
 */
#include "document/guide_staves.h"
#include "document/score.h"
#include "interpreter/sk_rvalue_array.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

namespace {

// The option name comes in as a reference to a constant of PelluxOptions, because a string literal
// cannot be a template argument. Each instantiation is then an ordinary function that fits
// ScriptNames::Getter.
template <const WChar* const& Name>
bool GetViewerFlag(const ScriptPlace& place, skRValue& value) {
    value = place.score.GetPelluxOptions().GetFlag(Name);
    return true;
}

// The melody and the hands of a piano, for the viewer on web pages. Until somebody chooses them
// they are guessed.
template <auto Field>
bool GetGuideStave(const ScriptPlace& place, skRValue& value) {
    // The whole set is worked out again on each read and Field picks one member of it, so nothing
    // is cached here that a change to the music could make stale.
    value = GetGuideStaves(place.score.GetPelluxOptions(), place.music).*Field;
    return true;
}

// Marks the score as modified along with the flag, which callers rely on: SetGuideStave does not
// mark it again after storing its stave.
void SetViewerFlag(const ScriptPlace& place, const WChar* name, bool on) {
    place.score.GetPelluxOptions().SetFlag(name, on);
    place.score.SetModified(true);
}

template <const WChar* const& Name>
bool SetGuideStave(const ScriptPlace& place, const skRValue& value) {
    // Choosing any one stave counts as a choice, so the flag goes up even for the melody alone.
    SetViewerFlag(place, PelluxOptions::kGuideTracksSet, true);
    // This compares pointers, not text, which works because Name refers to the very constant it is
    // compared with. Setting LeftHandStave raises both flags; setting MelodyStave leaves
    // kUseGuideTracks as it was.
    if (Name != PelluxOptions::kMelodyStave)
        SetViewerFlag(place, PelluxOptions::kUseGuideTracks, true);
    place.score.GetPelluxOptions().SetStave(Name, value.ToInteger());
    return true;
}

// How much of the music goes into files for keyboards; both numbers are kept with the mode.
template <int Mode, const WChar* const& Limit>
bool SetExportRange(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    // A wrong count is refused before anything is written, so mode and numbers never change
    // halfway. ExportToBar(8, 2) stores mode 2, then 8 under kExportBar and 2 under
    // kExportEntries, and leaves kExportTime alone.
    if (arguments.Count() != 2) return false;
    PelluxOptions& options = place.score.GetPelluxOptions();
    options.SetNumber(PelluxOptions::kExportRangeMode, Mode);
    options.SetNumber(Limit, arguments[0].ToInteger());
    options.SetNumber(PelluxOptions::kExportEntries, arguments[1].ToInteger());
    place.score.SetModified(true);
    return true;
}

// Changes the mode alone; a limit and an entry count stored earlier by SetExportRange stay in the
// options.
template <int Mode>
bool SetExportMode(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    if (arguments.Count() != 0) return false;
    place.score.GetPelluxOptions().SetNumber(PelluxOptions::kExportRangeMode, Mode);
    place.score.SetModified(true);
    return true;
}

// These values, 0 to 3, are themselves stored in the options, so reordering them would change the
// meaning of a mode already stored. The enum is unscoped so that they convert to the int template
// parameters.
enum ExportMode { kExportAll, kExportNothing, kExportToBar, kExportToTime };

ScriptNames MakeViewerNames() {
    ScriptNames names{nullptr, {}, {}, {}};
    names.getters = {
        {u"ScoreGUID", MakeGetter([](const ScriptPlace& place) {
             return place.score.GetPelluxOptions().GetScoreGuid();
         })},
        {u"DMBKey", MakeGetter([](const ScriptPlace& place) {
             // Goes out as text, although SetDMBKey takes an integer and stores a number.
             return String(place.score.GetPelluxOptions().GetNumber(u"DMBKey"));
         })},
        {u"EnablePelluxPrinting", MakeGetter([](const ScriptPlace& place) {
             // Reads the global snap setting of the score options. The setter of the same name
             // writes that setting too, so the two agree.
             return place.score.GetScoreOptions().GetGlobalSnap();
         })},
        {u"HasJapaneseText", GetViewerFlag<PelluxOptions::kJapaneseText>},
        {u"HasJapaneseLyrics", GetViewerFlag<PelluxOptions::kJapaneseLyrics>},
        {u"GuideTrackInfoSet", GetViewerFlag<PelluxOptions::kGuideTracksSet>},
        {u"UseGuideTracks", GetGuideStave<&GuideStaves::useHands>},
        {u"MelodyStave", GetGuideStave<&GuideStaves::melody>},
        {u"LeftHandStave", GetGuideStave<&GuideStaves::leftHand>},
        {u"RightHandStave", GetGuideStave<&GuideStaves::rightHand>},
    };
    names.setters = {
        {u"GuideTrackInfoSet",
         [](const ScriptPlace& place, const skRValue& value) {
             // The one handler that can clear this flag; the other setters of guide staves only
             // raise it.
             SetViewerFlag(place, PelluxOptions::kGuideTracksSet, value.ToBool());
             return true;
         }},
        {u"UseGuideTracks",
         [](const ScriptPlace& place, const skRValue& value) {
             // Switching the hands off is a choice as well, so this flag becomes true whatever the
             // value is.
             SetViewerFlag(place, PelluxOptions::kGuideTracksSet, true);
             SetViewerFlag(place, PelluxOptions::kUseGuideTracks, value.ToBool());
             return true;
         }},
        {u"EnablePelluxPrinting",
         [](const ScriptPlace& place, const skRValue& value) {
             place.score.GetScoreOptions().SetGlobalSnap(value.ToBool());
             place.score.SetModified(true);
             return true;
         }},
        {u"MelodyStave", SetGuideStave<PelluxOptions::kMelodyStave>},
        {u"LeftHandStave", SetGuideStave<PelluxOptions::kLeftHandStave>},
        {u"RightHandStave", SetGuideStave<PelluxOptions::kRightHandStave>},
    };
    names.methods = {
        {u"ExportAll", SetExportMode<kExportAll>},
        {u"ExportNothing", SetExportMode<kExportNothing>},
        {u"ExportToBar", SetExportRange<kExportToBar, PelluxOptions::kExportBar>},
        {u"ExportToTime", SetExportRange<kExportToTime, PelluxOptions::kExportTime>},
        {u"InitScoreGUID",
         [](const ScriptPlace& place, const skRValueArray&, skRValue&) {
             // Arguments are ignored here, not counted as in SetDMBKey.
             place.score.GetPelluxOptions().InitScoreGUID();
             place.score.SetModified(true);
             return true;
         }},
        {u"SetDMBKey",
         [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
             if (arguments.Count() != 1) return false;
             place.score.GetPelluxOptions().SetNumber(u"DMBKey", arguments[0].ToInteger());
             place.score.SetModified(true);
             return true;
         }},
        {u"SetInstruments",
         [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
             // Each argument is one name, kept in the order given. A call without arguments passes
             // on an empty list.
             StringList names;
             for (int i = 0; i < arguments.Count(); ++i)
                 names.Append(arguments[i].ToString());
             place.score.GetPelluxOptions().SetInstruments(names);
             place.score.SetModified(true);
             return true;
         }},
        {u"SetJapaneseText",
         [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
             if (arguments.Count() != 1) return false;
             SetViewerFlag(place, PelluxOptions::kJapaneseText, arguments[0].ToBool());
             return true;
         }},
        {u"SetJapaneseLyrics",
         [](const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
             if (arguments.Count() != 1) return false;
             SetViewerFlag(place, PelluxOptions::kJapaneseLyrics, arguments[0].ToBool());
             return true;
         }},
    };
    return names;
}

} // namespace

const ScriptNames& ScoreViewerNames() {
    // Initialised on the first call and kept until the program ends, so references to the table
    // stay valid.
    static const ScriptNames names = MakeViewerNames();
    return names;
}
