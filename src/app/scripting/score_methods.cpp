// Scores as files: scripts open, save, print and close them.

#include "app/files/picture_exporter.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "app/plugins/plugin_host.h"
#include "app/scripting/application_methods.h"
#include "app/scripting/page_cutter.h"
#include "components/vellomar_component_manager.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/ansi_string.h"
#include "document/filters/vellomar_filters.h"
#include "document/lyric_style_converter.h"
#include "document/score.h"
#include "exchange/midi/midi_export_filter.h"
#include "exchange/midi/midi_xf_export_filter.h"
#include "exchange/tab/tab_export_filter.h"
#include "gui/cursor.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/window_procedure.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_method_table.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "scripting/editable_script_object.h"
#include "scripting/file_objects.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"
#include "texts/document.h"
#include "texts/files.h"
#include "toolwindows/parts/part_extractor.h"
#include "view/score_view.h"

namespace {

using Arguments = skRValueArray;
using MethodTable = skMethodTable<VellomarMainWindow&>;

// Null when the value is no score.
OpenScore* FindScore(const VellomarMainWindow& window, const skRValue& value) {
    // An object for something inside a score finds that score as well, since only the score of its
    // place is looked up. The lookup goes through the window's open scores.
    const EditableScriptObject* const object = EditableScriptObject::From(value.GetObject());
    return object ? window.GetScores().FindOf(object->GetPlace().score) : nullptr;
}

bool GetFileName(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    const OpenScore* const score = FindScore(window, arguments[0]);
    // Without a score the call still counts as handled, and the result stays as the caller set it.
    if (!score) return true;
    const DiskFile file = score->GetFile();
    // A score whose file is not on disk, such as a new one, gives its title in place of a path, so
    // a script cannot take the name for proof that a file exists.
    result = skRValue(
        std::make_unique<FileObject>(file.Exists() ? file.GetPathString() : score->GetTitle()));
    return true;
}

// --- Opening and closing ---

std::unique_ptr<Score> ReadPaper(const String& name) {
    // The manager is made and scanned anew for each call, so paper added while the program runs is
    // found.
    VellomarComponentManager papers(ComponentKind::ManuscriptPaper);
    papers.Rescan();
    std::unique_ptr<Score> score = papers.LoadScore(name);
    // The title is emptied so that the new score does not begin with the title of its paper. Null
    // goes back to the caller when no paper of that name loads.
    if (score)
        score->GetMusic().GetMusicSummary().Set(MusicSummary::Title, String(), EditContext());
    return score;
}

bool MakeScore(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // Set before anything can fail: an unknown paper, a refused score or an exception all leave
    // the script with the null object.
    result = NullObject();
    // Only a single argument names a paper. With none, or with two or more, the blank paper is
    // taken.
    const String name =
        arguments.Count() == 1 ? arguments[0].ToString() : ResId(Texts::BlankPaper).GetString();
    try {
        std::unique_ptr<Score> paper = ReadPaper(name);
        if (!paper) return true;
        const ScriptPause pause;
        // The window takes over the paper here, so the script's object is made from the score the
        // window hands back, not from the moved pointer.
        if (const OpenScore* const score = window.AddNewScore(std::move(paper)))
            result = MakeScoreObject(window, score->GetScore());
    } catch (...) {
        // Exceptions end here as a message to the user and do not pass on into the interpreter.
        ShowCaughtException();
    }
    return true;
}

bool OpenScoreFile(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // The second argument is read only when there are exactly two. Without it the file is opened
    // with the flag for not being quiet set.
    const bool isQuiet = arguments.Count() == 2 && arguments[1].ToBool();
    const ScriptPause pause;
    result = window.OpenFile(DiskFile(arguments[0].ToString()), !isQuiet);
    return true;
}

bool CloseView(VellomarMainWindow& window, const Arguments& arguments, skRValue&) {
    ScoreView* const view = window.GetCurrentView();
    if (!view) return true;
    // A script that passes false still cannot suppress the question when the score had changes
    // from before the run. Those are the user's own work, not the script's.
    const bool mayAsk = arguments.Count() < 1 || arguments[0].ToBool() ||
                        window.GetPluginHost().WasChangedBeforeRun(view->GetScore());
    // The run lets go of the score while it still exists. After Close the view and its score may
    // be gone, so this cannot move below it.
    ScriptRun::GetCurrent()->Leave(view->GetScore());
    const ScriptPause pause;
    if (window.QueryCloseView(*view, mayAsk)) window.GetClient()->Close(*view);
    return true;
}

// --- Saving. What was changed before belongs to the file, and is nothing that waits to be saved.
// ---

// "third.x" becomes "third.mid", but "Sonata No. 2" and "No.2" keep their numbers: an extension
// begins with a letter.
DiskFile WithExtension(const DiskFile& file, const String& extension) {
    // An unset file stays unset, so no name is made up from the extension alone.
    if (!file.IsSet()) return file;
    // Only the first character decides, and only the letters A to Z count. In "No.2" it is the
    // digit 2, so the whole name is kept and the result is "No.2.mid", while "third.x" loses its
    // "x" first.
    const WChar first = file.GetExtension().At(0);
    const bool hasOne = (first >= u'a' && first <= u'z') || (first >= u'A' && first <= u'Z');
    return DiskFile(file.GetParent(), hasOne ? file.GetNameWithoutExtension() : file.GetName(),
                    extension);
}

// A null pointer saves the score under the name it has, and anything else saves it under the given
// one. The script's step is ended before the pause and the saving, so that its changes are part of
// what is written.
bool Save(VellomarMainWindow& window, OpenScore& score, const String* file) {
    ScriptRun::GetCurrent()->EndStep(score.GetScore());
    const ScriptPause pause;
    if (!file) return window.GetSaver().SaveOpenScore(score);
    const DiskFile target(*file);
    const String extension = ResId(Texts::ScoreExtension).GetString();
    // Case does not matter, so a name that already ends in the score extension keeps its own
    // spelling. Any other name gets the extension through WithExtension.
    const bool isScore = target.GetExtension().EqualsNoCase(extension);
    const DiskFile named = isScore ? target : WithExtension(target, extension);
    ScoreSaver& saver = window.GetSaver();
    // The score itself is passed along to MayReplace, unlike in the exports below. When the answer
    // is no, nothing is written and the script gets false.
    return saver.MayReplace(named, &score) && saver.SaveOpenScoreAs(score, named);
}

bool SaveActiveScore(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // The string must live as long as the pointer handed to Save. It is the pointer, made from the
    // number of arguments, that tells whether a name was given.
    const String file = arguments.Count() ? arguments[0].ToString() : String();
    OpenScore* const score = window.GetCurrentScore();
    // Without a current score the result is false and Save is not reached, as it needs a real
    // score.
    result = score && Save(window, *score, arguments.Count() ? &file : nullptr);
    return true;
}

bool SaveScore(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    const bool hasFile = arguments.Count() == 2;
    const String file = hasFile ? arguments[1].ToString() : String();
    OpenScore* const score = FindScore(window, arguments[0]);
    // The two forms differ when the score is not found: with a file name the call reports failure,
    // without one it counts as handled and leaves the result alone.
    if (!score) return !hasFile;
    result = Save(window, *score, hasFile ? &file : nullptr);
    return true;
}

// The file of that name, in the folder of a further argument when there is one.
DiskFile GetTarget(const Arguments& arguments, int name, int folder) {
    const DiskFile file(arguments[name].ToString());
    return arguments.Count() > folder
               ? DiskFile(DiskFolder(arguments[folder].ToString()), file.GetName())
               : file;
}

// The filter decides the extension, and the question about replacing is asked for that final name.
// False can mean a refusal, a filter that failed or an exception that was already shown.
bool Export(const ScoreSaver& saver, const OpenScore& score, ExportFilter& filter,
            const DiskFile& file) {
    ExportRequest request;
    request.file = WithExtension(file, filter.GetExtension());
    if (!saver.MayReplace(request.file)) return false;
    // Made after the question, so the busy cursor does not stand over a message that waits for an
    // answer.
    const BusyCursor busy;
    try {
        return filter.Export(score, request);
    } catch (...) {
        ShowCaughtException();
        return false;
    }
}

// With the choices of the score's last pictures, but in that very folder.
bool ExportPictures(VellomarMainWindow& window, Score& score, const DiskFile& file, int format) {
    // The format is an index into the list of graphics filters, so it has to come from
    // FindGraphicsFormat and must not be kNoGraphicsFormat.
    const String extension =
        MakeGraphicsExportFilters()[static_cast<size_t>(format)]->GetExtension();
    if (!window.GetSaver().MayReplace(WithExtension(file, extension))) return false;
    SaveGraphicsOptions options = score.GetSaveGraphicsOptions();
    options.format = format;
    // The options hold name and folder apart, and the name goes in without its extension because
    // the format brings its own.
    options.fileName = WithExtension(file, String()).GetName();
    options.SetFolder(file.GetParent().GetPath());
    // Stored before the next line on purpose: the score remembers format, name and folder, but
    // keeps its own choice about a sub-folder. Only this one export is told to do without.
    score.GetSaveGraphicsOptions() = options;
    options.usesSubFolder = false;
    return PictureExporter(window, window.GetFolders(), window.GetViewOptions())
        .Export(score, ScriptRun::GetCurrent()->GetPart(score), options);
}

// By the code of the file's type, or by its extension.
bool SaveScoreAs(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // The fourth argument is accepted but not read. The fifth, when there is one, is the folder.
    OpenScore* const score = FindScore(window, arguments[0]);
    if (!score) return false;
    const DiskFile file = GetTarget(arguments, 1, 4);
    const String type = arguments[2].ToString();
    const auto isOfType = [&](const ExportFilter& filter) {
        return type.EqualsNoCase(filter.GetFileType()) || type.EqualsNoCase(filter.GetExtension());
    };
    // Stays false when the type matches no filter, so an unknown type is a handled call that saved
    // nothing.
    result = false;
    // The program's own format goes through Save, which ends the script's step and makes its own
    // pause. That is why this branch returns before the pause below.
    if (isOfType(VellomarExportFilter())) {
        const String path = file.GetPathString();
        result = Save(window, *score, &path);
        return true;
    }
    MIDIExportFilter midi(window.GetPreferences().playback);
    TabExportFilter tab;
    const ScriptPause pause;
    if (const int format = FindGraphicsFormat(type); format != kNoGraphicsFormat)
        result = ExportPictures(window, score->GetScore(), file, format);
    // Pointers to the base class let both filters share one test and one export. They point to the
    // locals above, which live until the function returns.
    for (ExportFilter* const filter : std::initializer_list<ExportFilter*>{&midi, &tab})
        if (isOfType(*filter)) result = Export(window.GetSaver(), *score, *filter, file);
    return true;
}

template <int Version>
bool SaveForVersion(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    OpenScore* const score = FindScore(window, arguments[0]);
    if (!score) return false;
    // Here the folder is the third argument, not the fifth as in SaveScoreAs. The extension is
    // settled before MayReplace, so the question concerns the file that is really written.
    const DiskFile file = WithExtension(GetTarget(arguments, 1, 2), ResId(Texts::ScoreExtension));
    const ScriptPause pause;
    ScoreSaver& saver = window.GetSaver();
    result = saver.MayReplace(file) && saver.SaveForOlderVersion(*score, file, Version, false);
    return true;
}

// A page for the web, and the score beside it.
bool SaveScoreAsPellux(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    OpenScore* const score = FindScore(window, arguments[0]);
    if (!score) return false;
    // As in Save, the step is ended before the pause, so the page and its score hold what the
    // script has done so far.
    ScriptRun::GetCurrent()->EndStep(score->GetScore());
    const ScriptPause pause;
    const DiskFile page =
        WithExtension(DiskFile(arguments[1].ToString()), ResId(Texts::WebPageExtension));
    // The table asks for exactly five arguments, so the last three can be read without a test.
    result = window.GetWebPages().Write(*score, page, arguments[2].ToString(),
                                        arguments[3].ToInteger(), arguments[4].ToInteger());
    return true;
}

// For keyboards that show words and chords: whether the file also tells how the music is notated,
// and whether it has all of it or as much as the score says. The argument before them means
// nothing. What became of it stands in the trace.
bool WriteXFMIDI(VellomarMainWindow& window, const Arguments& arguments, skRValue&) {
    const OpenScore* const score = FindScore(window, arguments[0]);
    if (!score) return true;
    // Notation and completeness keep the defaults of Options unless the script gives them. Three
    // arguments set only the first, four set both.
    XFMIDIFileWriter::Options options{.playback = window.GetPreferences().playback};
    if (arguments.Count() > 2) options.hasNotation = arguments[2].ToBool();
    if (arguments.Count() > 3) options.isWhole = arguments[3].ToBool();
    const ScriptPause pause;
    skInterpreter::GetCurrent()->Trace(SaveScoreAsXFMIDI(*score, options));
    return true;
}

bool ExtractParts(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    OpenScore* const score = FindScore(window, arguments[0]);
    if (!score) return true;
    // Without a second argument the user is asked. An absent or empty path leaves the folder
    // unset, and then neither permission nor existence is checked below.
    const bool asks = arguments.Count() < 2 || arguments[1].ToBool();
    const String path = arguments.Count() > 2 ? arguments[2].ToString() : String();
    const DiskFolder folder = path.IsEmpty() ? DiskFolder() : DiskFolder(path);
    result = false;
    // The permission is asked with a sample file name inside the folder, because the real names
    // are known only once the parts are extracted.
    const bool isFree = !folder.IsSet() || window.GetSaver().MayWrite(DiskFile(folder, u"Part"_s));
    // Permission comes before EnsureExists, so a refusal leaves no new folder behind. In both
    // cases the script gets the false set above.
    if (!isFree || (folder.IsSet() && !folder.EnsureExists())) return true;
    const ScriptPause pause;
    PartExtractor extractor(*score, window.GetParts(), window);
    extractor.Run(asks, folder);
    // Read after Run: it is true only when the extractor says that all of its parts were written.
    result = extractor.HasWrittenAll();
    return true;
}

// --- The rest ---

bool PrintActiveScore(VellomarMainWindow& window, const Arguments&, skRValue&) {
    const ScriptPause pause;
    window.PrintAtOnce();
    return true;
}

bool Play(VellomarMainWindow& window, const Arguments&, skRValue&) {
    const ScriptPause pause; // what is heard is what was written
    window.GetPlay().Play();
    return true;
}

bool Stop(VellomarMainWindow& window, const Arguments&, skRValue&) {
    window.GetPlay().Stop();
    return true;
}

// What it did stands in the trace, and in a file beside the score.
bool ConvertLyrics(VellomarMainWindow& window, const Arguments& arguments, skRValue&) {
    const OpenScore* const score = FindScore(window, arguments[0]);
    if (!score) return false;
    const DiskFile file = score->GetFile();
    // The path heads the report, because scores in one folder share the same text file and their
    // entries could not be told apart otherwise.
    String report = file.GetPathString() + u": ";
    const ScriptPause pause;
    // Works on the part the script has chosen for this score, and hands over the report to be
    // filled in.
    ConvertLyricsStyles(score->GetScore(), ScriptRun::GetCurrent()->GetPart(score->GetScore()),
                        report);
    skInterpreter::GetCurrent()->Trace(report + u'\n');
    // A score without a file has no folder to put the text in, so its report is found in the trace
    // alone.
    if (file.IsSet())
        AppendAnsiText(DiskFile(file.GetParent(), u"KDLyricsConversion.txt"_s),
                       AnsiString(report, 0), true);
    return true;
}

bool CutPages(VellomarMainWindow& window, const Arguments&, skRValue&) {
    const ScriptPause pause;
    CutPagesFromFolder(window, window.GetChooser().GetFolder(), window.GetSaver());
    return true;
}

} // namespace

// The way back from FindScore. When the score is the one in front, the script also starts with the
// part that is shown there. The comparison is by address, so another score with the same content
// does not count.
skRValue MakeScoreObject(const VellomarMainWindow& window, Score& score) {
    const ScoreView* const view = window.GetCurrentView();
    if (view && &view->GetScore() == &score)
        ScriptRun::GetCurrent()->SetPart(score, view->GetPart().part);
    return skRValue(std::make_unique<EditableScriptObject>(ScriptScore::Of(score)));
}

// The table is built at the first call and kept. Its numbers are the fewest and the most
// arguments, and the functions above read their required arguments without a test. A function that
// needs one more must therefore have its first number raised too. The function's own answer is
// passed on, so false can also come from a name that is known.
bool CallScoreMethod(const String& name, VellomarMainWindow& window, const skRValueArray& arguments,
                     skRValue& result) {
    constexpr int any = MethodTable::kAnyNumber;
    static const MethodTable methods = {
        {u"ScoreFileName", {1, 1, GetFileName}},
        {u"New", {0, any, MakeScore}},
        {u"Open", {1, any, OpenScoreFile}},
        {u"Close", {0, any, CloseView}},
        {u"Save", {0, 1, SaveActiveScore}},
        {u"SaveScore", {1, 2, SaveScore}},
        {u"SaveScoreAs", {3, 5, SaveScoreAs}},
        {u"SaveScoreAsVellomar3", {2, any, SaveForVersion<3>}},
        {u"SaveScoreAsVellomar2", {2, any, SaveForVersion<2>}},
        {u"SaveScoreAsPellux", {5, 5, SaveScoreAsPellux}},
        {u"SaveScoreAsXFMIDI", {1, 4, WriteXFMIDI}},
        {u"ExtractParts", {1, 3, ExtractParts}},
        {u"Print", {0, any, PrintActiveScore}},
        {u"Play", {0, any, Play}},
        {u"Stop", {0, any, Stop}},
        {u"ConvertKDLyricsStyles", {1, any, ConvertLyrics}},
        {u"CutPages", {0, any, CutPages}},
    };
    return methods.Call(name, window, arguments, result);
}
