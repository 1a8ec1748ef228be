/*
 * Reads a MusicXML file and later writes it into a score. The constructor does the reading and
 * takes the page from the file; BuildScore may follow only if that succeeded and was not
 * cancelled, so the caller can ask for options in between. Both work on the same tree of parts and
 * the same progress display. BuildScore goes from instruments and bars to the items in them, and
 * to the layout at the end, as each step needs what the former ones made.
 */
#include "exchange/musicxml/musicxml_importer.h"

#include "core/files/disk_folder.h"
#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "exchange/bar_items.h"
#include "exchange/musicxml/musicxml_reader.h"
#include "exchange/musicxml/nodes/print_node.h"
#include "exchange/musicxml/nodes/time_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/page_layout.h"
#include "exchange/musicxml/part_instruments.h"
#include "exchange/musicxml/part_writer.h"
#include "exchange/musicxml/score_information.h"
#include "exchange/musicxml/score_layout.h"
#include "exchange/musicxml/xml_signature.h"
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/uncounted_bars.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/system_stave.h"
#include "texts/musicxml.h"

#include <algorithm>
#include <iterator>
#include <set>

MusicXMLImporter::MusicXMLImporter(const DiskFile& file, const DiskFolder& documentTypes,
                                   ImportHost& host, PageSetup& page)
    : host_(host), looksLikeXML_(HasXMLSignature(file)) {
    // Nothing is shown or read for such a file, and there is no progress display, which BuildScore
    // would need.
    if (!looksLikeXML_) return;
    progress_ = host.ShowProgress(ResId(Texts::OpeningMusicXML));
    progress_->SetStages({40});
    Read(file, documentTypes, host);
    if (!isRead_ || isCancelled_) return;
    // Without defaults in the file the caller's page stays as it is.
    if (const XMLNode* const defaults = partwise_.GetHeader().Find(u"defaults"))
        ReadPage(*defaults, page);
}

MusicXMLImporter::~MusicXMLImporter() = default;

void MusicXMLImporter::Read(const DiskFile& file, const DiskFolder& documentTypes,
                            ImportHost& host) {
    using Result = MusicXMLReader::Result;
    MusicXMLReader reader(file, documentTypes, host, *progress_);
    Result result = reader.Read(partwise_, true);
    // Of another version than is known: the file is taken as it comes.
    if (result == Result::ReadUnchecked) result = reader.Read(partwise_, false);
    isCancelled_ = result == Result::Cancelled;
    // Every result but this one leaves the file unread, also a second one that asks for reading
    // unchecked.
    isRead_ = result == Result::Read;
    // A file can be read without a fault and still lack what makes a score; only then is the
    // message shown here.
    if (!isRead_ || partwise_.IsComplete()) return;
    isRead_ = false;
    host.ShowMessage(ResId(Texts::IsNoMusicXML));
}

void MusicXMLImporter::AddSystemItems(Music& music) const {
    for (int i = 0; i < partwise_.GetTimeline().GetCount(); ++i)
        for (const auto& node : partwise_.GetSystemItems(i)) {
            // Measures count from 0 and bars from 1. The bar is compared after the item is made,
            // and an item behind the last bar is dropped.
            ItemTarget target{music, i + 1, partwise_.GetTimeline().GetLength(i)};
            std::shared_ptr<Item> item = node->CreateItem(target);
            if (item && target.bar <= music.GetNumBars())
                music.GetSystemStave().GetBarAt(target.bar)->AddItem(std::move(item));
        }
}

// Where the file counts on from another one. Upbeats have "0", and what a repeat cuts off a bar has
// the number of the bar again, or none.
void MusicXMLImporter::AddBarNumbers(Music& music) {
    const auto hasNumber = [](const MeasureNode& measure) { return measure.number.has_value(); };
    // Only the first part is asked. If none of its measures had a number, each would take the 0
    // that the count starts with, and all bars would be left uncounted.
    if (partwise_.GetParts().empty() ||
        std::ranges::none_of(partwise_.GetParts()[0].measures, hasNumber))
        return;
    // With 0, 1, 2, 2, 3, 10 the upbeat and the second 2 are left uncounted, 10 gets a number of
    // its own, and the others follow by themselves. A file that begins with 5 gets a number at its
    // first bar.
    int last = 0;
    int bar = 0;
    for (const MeasureNode& measure : partwise_.GetParts()[0].measures) {
        if (++bar > music.GetNumBars()) return;
        const int number = measure.number.value_or(last);
        if (number == last)
            LeaveUncounted(music, bar, EditContext());
        else if (number != last + 1)
            music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<BarNumber>(number));
        last = number;
    }
}

bool MusicXMLImporter::AddParts(Music& music, std::vector<SlurBetweenStaves>& slurs) {
    size_t measures = 0;
    for (const ScorePart& part : partwise_.GetParts())
        measures += part.measures.size();
    // One more than there are measures, so that the range is never empty and the last measure does
    // not fill it.
    progress_->SetRange(0, static_cast<int>(measures) + 1);
    int done = 0;
    for (const ScorePart& part : partwise_.GetParts()) {
        if (part.staveCount <= 0) continue; // no instrument has its staves
        PartWriter writer(music, part, partwise_.HasAccidentals());
        for (int i = 0; i < static_cast<int>(part.measures.size()); ++i) {
            writer.WriteMeasure(i);
            // False means that the user has cancelled, with the music written up to here.
            if (!progress_->SetPosition(++done)) return false;
        }
        writer.Finish();
        // Gathered from all parts, as BuildScore needs them once more after the layout.
        std::ranges::copy(writer.FindSlursBetweenStaves(), std::back_inserter(slurs));
    }
    return true;
}

// Files can have names of parts that are not to be seen. Those that lay out their systems show
// short names where they have some, and else none after the first system. Nobody needs them where
// there is one part.
static void ChooseNames(ScorePartwiseNode& partwise, ScoreOptions& options) {
    const std::vector<ScorePart>& parts = partwise.GetParts();
    const EditContext building;
    const XMLNode* const defaults = partwise.GetHeader().Find(u"defaults");
    const bool hasShortNames =
        std::ranges::any_of(parts, [](const auto& part) { return part.abbreviation.IsNotEmpty(); });
    const bool isForOne = parts.size() == 1;
    // A single part keeps its name at the start and loses only the later ones.
    if (isForOne || (!hasShortNames && defaults && defaults->Has(u"system-layout")))
        options.SetNameSubsequently(ScoreOptions::NoNames, building);
    // One printed name is enough to keep the names; without any, they go from all three places.
    if (std::ranges::any_of(parts, &ScorePart::isNamePrinted)) return;
    options.SetNameAtStart(ScoreOptions::NoNames, building);
    options.SetNameSubsequently(ScoreOptions::NoNames, building);
    options.SetNameAtNewSection(ScoreOptions::NoNames, building);
}

void MusicXMLImporter::TellOfLongMeasures() const {
    // A set, so that a measure that is too long in several parts is named once, and the numbers
    // come in ascending order.
    std::set<int> measures;
    for (const ScorePart& part : partwise_.GetParts())
        for (int i = 0; i < std::ssize(part.measures); ++i) {
            const MeasureNode& measure = part.measures[static_cast<size_t>(i)];
            // A measure without a number is named by its place, counted from 1.
            if (measure.isTooLong) measures.insert(measure.number.value_or(i + 1));
        }
    if (measures.empty()) return;
    String numbers;
    for (const int number : measures)
        numbers += (numbers.IsEmpty() ? u""_s : u", "_s) + String(number);
    host_.ShowMessage(String(ResId(Texts::MeasureIsTooLong), numbers));
}

bool MusicXMLImporter::BuildScore(Score& score) {
    Music& music = score.GetMusic();
    // Comes before everything here that reads the parts or the timeline.
    partwise_.Prepare();
    TellOfLongMeasures();
    CreateInstruments(music, partwise_.GetParts(), host_);
    PlaceSignsAtWords(music);
    // The bars have to be there before system items and numbers, which are left out where there is
    // no bar for them.
    MakeBars(music, partwise_.GetTimeline().GetLengths());
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetRehearsalMarksStyle(partwise_.FindRehearsalMarksStyle(rules.GetRehearsalMarksStyle()),
                                 EditContext());
    AddSystemItems(music);
    AddBarNumbers(music);
    std::vector<SlurBetweenStaves> slurs;
    isCancelled_ = !AddParts(music, slurs);
    // The score is left half written, without layout; the caller has to drop it.
    if (isCancelled_) return false;
    AddScoreInformation(music, partwise_.GetHeader());
    ArrangeStaves(score);
    ChooseNames(partwise_, score.GetScoreOptions());
    // The layout is applied first, being an argument, and its result goes into the finishing.
    // Slurs between staves come last, when the chords they aim at have their places.
    FinishImportedScore(score, ApplyLayout(score, partwise_));
    AimAtLastChords(score, slurs);
    return true;
}
