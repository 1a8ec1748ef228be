// Shows and makes scores without a window. Started without a word it tells those it knows.
#include "event_list.h"
#include "program_resources.h"
#include "script_runner.h"

#include "components/sound_sets.h"
#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/text/text.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_file.h"
#include "document/blank_score.h"
#include "document/import/midi_import_options.h"
#include "document/pictures/graphics_export_filter.h"
#include "document/score.h"
#include "document/score_file.h"
#include "exchange/import_filters.h"
#include "exchange/midi/midi_file_writer.h"
#include "exchange/midi/notation/lsf_converter.h"
#include "exchange/midi/xf_midi_file_writer.h"
#include "midi/export/audio_export.h"
#include "platform/base.h"
#include "playback/order/performance_order.h"
#include "score/bars/bar.h"
#include "score/bars/bar_position.h"
#include "score/bars/bar_rest.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/ensemble.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace {

// Steps go up by one for each note of the scale: MakeNew enters 35 to 42, from this C to the next.
constexpr int kMiddleStep = 35; // of the C below the stave in the treble clef

// The bytes hold UTF-16 units, so 10 bytes are a length of 5. What comes back is a UTF-8 copy,
// which callers print or compare.
std::string TextOf(const Score& score) {
    ScoreOutForm form;
    form.text = true;
    ScoreOutMemory out(form);
    score.WriteDocument(out);
    const std::vector<uint8_t> bytes = out.Finish();
    const int length = static_cast<int>(bytes.size() / sizeof(WChar));
    return Utf8Buffer(TextRef(reinterpret_cast<const WChar*>(bytes.data()), length)).Chars();
}

void Save(const Score& score, const DiskFile& file) {
    ScoreOutFile out(file);
    score.WriteDocument(out);
    out.Close();
}

// The position counts from the start of the music, not of a bar, so in MakeNew the fifth note, at
// 4 * kQuarterNote, opens the second bar. The ScopedEdit ends with the method, which makes the
// note a single step to undo; AddNote relies on that.
void EnterNote(Music& music, int step, int position) {
    ScopedEdit edit(music, u"Add Note");
    NoteRest chord(0, 1, kQuarterNote);
    chord.BuildNotes().Insert(Note(step, NaturalPitch(step)));
    NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(chord, position);
}

// The notes come last because they need a stave and bars to go into: the stave first gets a bar
// for each entry the blank score already has, then joins the music, and then bars of four quarters
// make room for the eight notes.
void MakeNew(const DiskFile& file) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    const EditContext building;
    auto stave = std::make_shared<Stave>(music);
    for (int i = 0; i < music.GetNumBarEntries(); ++i) {
        Bar* bar = stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(i)));
        if (i > 0) bar->AddItem(std::make_shared<BarRest>(music.GetBarLength(i)));
    }
    stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    // The stave now belongs to the music and the local pointer is empty; EnterNote reaches it as
    // stave 0.
    music.InsertStave(std::move(stave), 0, building);
    music.AddBars(2, 1, 4 * kQuarterNote, building);
    for (int i = 0; i < 8; ++i)
        EnterNote(music, kMiddleStep + i, i * kQuarterNote);
    Save(*score, file);
}

// The reader is gone when this returns, before AddNote and RunPlugin save to the path they loaded
// from.
std::unique_ptr<Score> Load(const DiskFile& file) {
    ScoreInFile in(file);
    return std::make_unique<Score>(in);
}

// Problems stand on the terminal, which cannot be asked.
class TerminalHost : public ImportHost {
public:
    using ImportHost::ChooseOptions;
    // The leading :: picks the free function; without it the method would call itself without end.
    void ShowMessage(const String& text) override { ::ShowMessage(text); }
    // True goes on with the options as they stand. The using line above keeps the base class's
    // other ChooseOptions visible, which this override would hide.
    bool ChooseOptions(ScanOptions&) override { return true; }
};

// New instruments get the sounds of an output, which is this one on every machine.
class GeneralModule : public EquipmentSource {
public:
    // Asks for the default device type, so the sound sets have to be loaded before this is called;
    // Import does that first.
    std::vector<MIDIEquipment> ListOutputs() override {
        MIDIEquipment output;
        output.portId = 0;
        output.type = GetMIDIDeviceTypes().GetDefault();
        output.model = output.GetTypeName();
        return {output};
    }
    std::vector<MIDIInputEquipment> ListInputs() override { return {}; }
};

// Sounds, outputs and instruments are set up before the file is read, since new instruments draw
// on them. If no score comes back, nothing is saved and the exit code is 1.
int Import(const DiskFile& file, const DiskFile& out) {
    LoadSoundSets();
    GeneralModule module;
    GetEquipment().Read(nullptr, module);
    LoadInstrumentsAndEnsembles(LoadTreeNodeResource(ResId(141_tree)).get(),
                                LoadTreeNodeResource(ResId(142_tree)).get());
    MIDIImportOptions midi;
    TerminalHost host;
    ImportRequest request;
    request.file = file;
    request.host = &host;
    const std::unique_ptr<Score> score = ImportScore(MakeImportFilters(midi), request);
    if (!score) {
        std::fputs("score: nobody can read this file\n", stderr);
        return 1;
    }
    Save(*score, out);
    return 0;
}

// Pages count from 1 here and from 0 in the score, so page 1 asks for index 0. The options changed
// are those of the loaded score, but it is not saved, so they last for this run alone.
int WritePicture(const DiskFile& file, const DiskFile& out, int page) {
    const std::unique_ptr<Score> score = Load(file);
    SaveGraphicsOptions& options = score->GetSaveGraphicsOptions();
    options.isCropped = options.hasPreview = options.isBlackAndWhite = false;
    options.format = FindGraphicsFormat(out.GetExtension());
    // Has to stop here, because the format is used below as the index into the export filters.
    if (options.format == kNoGraphicsFormat) {
        std::fputs("score: there are no such pictures\n", stderr);
        return 1;
    }
    if (!score->GetPages().GetPage(PartSelection(), page - 1)) {
        std::fputs("score: there is no such page\n", stderr);
        return 1;
    }
    FontEmbeddingErrors errors;
    MakeGraphicsExportFilters()[static_cast<size_t>(options.format)]->Export(
        {*score, PartSelection(), options, {page - 1}, out, errors});
    // Font problems are printed but do not make the run fail.
    for (const FontEmbeddingError& error : errors)
        std::printf("%s: %s %d\n", Utf8Buffer(error.fontName).Chars(),
                    Utf8Buffer(error.detail).Chars(), error.code);
    return 0;
}

// Compares whole scores as text: Undo has to give back the text from before the note, Redo the one
// after it. The exit code is 0 only if the note changed something and both hold, yet the score is
// saved in either case, after the redo.
int AddNote(const DiskFile& file, int step) {
    const std::unique_ptr<Score> score = Load(file);
    Music& music = score->GetMusic();
    const std::string before = TextOf(*score);
    EnterNote(music, step, 0);
    const std::string after = TextOf(*score);
    music.GetHistory().Undo();
    const bool isUndone = TextOf(*score) == before;
    music.GetHistory().Redo();
    const bool isRedone = TextOf(*score) == after;
    std::printf("edited: %s, undone: %s, redone: %s\n", before != after ? "yes" : "no",
                isUndone ? "yes" : "no", isRedone ? "yes" : "no");
    Save(*score, file);
    return before != after && isUndone && isRedone ? 0 : 1;
}

// What XF MIDI files say about the notation.
void PrintNotation(const Music& music) {
    const LSFScore notation = LSFConverter(music, 0).Convert(music.GetNumBarEntries());
    const auto print = [](const LSFStave& stave, int number) {
        std::printf("Stave %d\n", number);
        for (size_t i = 0; i < stave.bars.size(); ++i) {
            std::printf("Bar %zu -------- \n", i);
            const auto printItem = [](const LSFItem& item, int length) {
                std::printf("%d: %s\n", item.position + length,
                            Utf8Buffer(item.Describe()).Chars());
            };
            for (const LSFItem& item : stave.bars[i].items)
                printItem(item, 0);
            // A span prints two lines, after the bar's items. The second adds the span's length to
            // the end's own position: at 0 with a length of 480 it reads 480.
            for (const LSFSpan& span : stave.bars[i].spans) {
                printItem(span.start, 0);
                printItem(span.end, span.length);
            }
        }
    };
    // The system's own items print as stave -1, which keeps them apart from the staves, counted
    // from 0.
    print(notation.system, -1);
    for (size_t i = 0; i < notation.staves.size(); ++i)
        print(notation.staves[i], static_cast<int>(i));
}

// The script gets its own copy of the plug-in's tree. If the run throws, the Save below is not
// reached.
int RunPlugin(const DiskFile& plugin, const DiskFile& file, const String& method) {
    if (!plugin.Exists()) {
        std::fputs("score: there is no such plug-in\n", stderr);
        return 1;
    }
    LoadInstrumentsAndEnsembles(LoadTreeNodeResource(ResId(141_tree)).get(),
                                LoadTreeNodeResource(ResId(142_tree)).get());
    const std::unique_ptr<Score> score = Load(file);
    const TreeNodeFile members(FileName(plugin.GetPathString()));
    RunScript(plugin.GetNameWithoutExtension(), std::make_unique<TreeNode>(members.Root()), method,
              *score);
    Save(*score, file);
    return 0;
}

int PrintText(const Score& score) {
    std::fputs(TextOf(score).c_str(), stdout);
    return 0;
}

int ExportMIDI(const DiskFile& file, const DiskFile& out) {
    LoadSoundSets();
    // The loaded score is a temporary that lasts to the end of this statement, so the writing has
    // to be part of it.
    MIDIFileWriter(Load(file)->GetMusic(), {}).Write(out);
    return 0;
}

int ExportXFMIDI(const DiskFile& file, const DiskFile& out) {
    LoadSoundSets();
    const std::unique_ptr<Score> score = Load(file);
    XFMIDIFileWriter writer(*score, {.hasNotation = true});
    writer.WriteXFFile(out);
    std::fputs(Utf8Buffer(writer.GetExportReport()).Chars(), stdout);
    return 0;
}

int WriteSound(const DiskFile& file, const String& out) {
    LoadSoundSets();
    const std::unique_ptr<Score> score = Load(file);
    const Music& music = score->GetMusic();
    // Repeats are played if the score's own playback options say so, as in PrintEvents.
    const PerformanceOrder order(music, music.GetPlaybackData().options.GetPlayRepeats());
    ExportAudio(music, order, out, {});
    return 0;
}

// What stands behind a word; texts that were left out are empty.
class Arguments {
public:
    // Copies the pointers alone; the texts are those main was given, which last as long as the
    // program.
    Arguments(int count, char** texts) : texts_(texts, texts + count) {}

    int Count() const { return static_cast<int>(texts_.size()); }
    // An empty text is how a command learns that an argument was left out: PrintEvents then takes
    // the General MIDI set.
    String Text(size_t index) const {
        return index < texts_.size() ? String::FromUtf8(texts_[index]) : String();
    }
    DiskFile File(size_t index) const { return DiskFile(Text(index)); }
    int Number(size_t index, int ifLeftOut) const {
        return index < texts_.size() ? std::atoi(texts_[index]) : ifLeftOut;
    }

private:
    std::vector<const char*> texts_;
};

// One command. main checks only that the needed arguments are there; those in brackets are
// optional, and run deals with their absence.
struct Word {
    const char* name;
    int needed; // arguments
    const char* arguments;
    const char* purpose;
    int (*run)(const Arguments& arguments); // answers the program's exit code
};

// The functions capture nothing, which lets them be stored as plain pointers. Those that call
// something without a result add a 0 after a comma as the exit code.
constexpr Word kWords[] = {
    {"new", 1, "FILE", "writes a score of one stave and a scale",
     [](const Arguments& given) { return MakeNew(given.File(0)), 0; }},
    {"dump", 1, "FILE", "prints the score in its text form",
     [](const Arguments& given) { return PrintText(*Load(given.File(0))); }},
    {"events", 1, "FILE [SET]", "prints what is sent when it is played, with the sounds of a set",
     [](const Arguments& given) {
         return PrintEvents(Load(given.File(0))->GetMusic(), given.Text(1)), 0;
     }},
    {"notation", 1, "FILE", "prints what an XF MIDI file would tell of a score's notation",
     [](const Arguments& given) { return PrintNotation(Load(given.File(0))->GetMusic()), 0; }},
    {"import", 2, "FILE OUT", "makes a score of another program's file, or of its text form",
     [](const Arguments& given) { return Import(given.File(0), given.File(1)); }},
    {"export", 2, "FILE OUT", "writes a MIDI file",
     [](const Arguments& given) { return ExportMIDI(given.File(0), given.File(1)); }},
    {"xf", 2, "FILE OUT", "writes an XF MIDI file, and prints the report",
     [](const Arguments& given) { return ExportXFMIDI(given.File(0), given.File(1)); }},
    {"wav", 2, "FILE OUT", "writes how it sounds",
     [](const Arguments& given) { return WriteSound(given.File(0), given.Text(1)); }},
    {"picture", 2, "FILE OUT [PAGE]", "writes a page (1) as a picture: .eps, .bmp, .emf, .tif",
     [](const Arguments& given) {
         return WritePicture(given.File(0), given.File(1), given.Number(2, 1));
     }},
    {"add", 2, "FILE STEP", "adds a note to the first bar, tells what undo brings back, and saves",
     [](const Arguments& given) { return AddNote(given.File(0), given.Number(1, 0)); }},
    {"script", 2, "PLUGIN FILE [METHOD]",
     "runs a method (Run) of a plug-in, prints what it traces, and saves the score",
     [](const Arguments& given) {
         return RunPlugin(given.File(0), given.File(1),
                          given.Count() > 2 ? given.Text(2) : String(u"Run"));
     }},
};

// Answers 2, which main returns as it is. The widths fit the longest entries: notation has 8
// letters, and PLUGIN FILE [METHOD] takes 20 of 21 places.
int PrintUsage() {
    std::fputs("usage: score WORD ...\n", stderr);
    for (const Word& word : kWords)
        std::fprintf(stderr, "  %-8s %-21s  %s\n", word.name, word.arguments, word.purpose);
    return 2;
}

} // namespace

int main(int count, char** texts) {
    // Drops the program's name and the word: with a count of 4, two arguments remain, from
    // texts[2] on. With a count of 1 the limits give 0 arguments instead of -1.
    const Arguments arguments(std::max(count - 2, 0), texts + std::min(count, 2));
    // The count is tested first, so texts[1] is compared only if there is a word. Without one
    // nothing matches, and the end of the table leads to the usage.
    const Word* const word = std::ranges::find_if(
        kWords, [&](const Word& known) { return count > 1 && !std::strcmp(known.name, texts[1]); });
    if (word == std::end(kWords) || arguments.Count() < word->needed) return PrintUsage();
    try {
        // Opened only once the command is known, so the usage can be printed without the
        // resources.
        OpenProgramResources();
        return word->run(arguments);
    } catch (const Exception& error) {
        std::fprintf(stderr, "score: %s\n", error.what());
        return 1;
    }
}
