// Makes the manuscript papers that come with the editor: papers INSTRUMENTS.tree FOLDER
#include "core/configuration_file.h"
#include "core/disk_folder.h"
#include "core/exceptions.h"
#include "core/text.h"
#include "core/text_buffer.h"
#include "core/tree_node.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/instruments/default_instrument_list.h"

#include <cstdio>
#include <vector>

namespace {

struct Paper {
    const WChar* name;
    std::vector<String> instruments;
    bool isLeadSheet = false;
};

const Paper kPapers[] = {
    {u"Blank", {u" [treble staff]"}},
    {u"Piano", {u"Piano"}},
    {u"Lead sheet", {u" [treble staff]"}, true},
    {u"Voice and piano", {u"Voice", u"Piano"}},
    {u"Choir on two staves", {u"Choir [closed score]"}},
    {u"String quartet", {u"Violin I", u"Violin II", u"Viola", u"Violoncello"}},
    {u"Choir", {u"Soprano", u"Alto", u"Tenor", u"Bass"}},
    {u"Brass band",
     {u"Soprano Cornet in E~b", u"Solo Cornet in B~b", u"Repiano Cornet in B~b",
      u"2nd Cornet in B~b", u"3rd Cornet in B~b", u"Flugelhorn [brass band]", u"Solo Horn in E~b",
      u"1st Horn in E~b", u"2nd Horn in E~b", u"1st Baritone in B~b", u"2nd Baritone in B~b",
      u"1st Trombone in B~b", u"2nd Trombone in B~b", u"Bass Trombone [brass band]",
      u"Euphonium in B~b", u"E~b Bass", u"B~b Bass", u"Timpani"}},
    {u"Orchestra",
     {u"Flute", u"Oboe", u"Clarinet in B~b", u"Bassoon", u"Horn in F", u"Trumpet in C", u"Trombone",
      u"Tuba", u"Timpani", u"Violin I", u"Violin II", u"Viola", u"Violoncello", u"Double Bass"}},
};
constexpr int kBars = 16;

void ReportMissing(const Paper& paper) {
    for (const String& name : paper.instruments)
        if (!GetDefaultInstruments().FindByName(name))
            throw Exception(String(paper.name) + u": no instrument " + name);
}

void MakePapers(const char* catalogue, const char* folder) {
    const auto instruments = ReadConfigurationFile(String::FromUtf8(catalogue));
    LoadDefaultInstruments(instruments.get());
    const DiskFolder target(String::FromUtf8(folder));
    target.EnsureExists();
    for (const Paper& paper : kPapers) {
        ReportMissing(paper);
        ScoreOutFile out(DiskFile(target, paper.name, u"vlm"));
        MakeManuscriptPaper(paper.instruments, kBars, paper.isLeadSheet)->WriteDocument(out);
        out.Close();
    }
}

} // namespace

int main(int count, char** arguments) {
    if (count != 3) return std::fprintf(stderr, "papers INSTRUMENTS.tree FOLDER\n"), 2;
    try {
        MakePapers(arguments[1], arguments[2]);
        return 0;
    } catch (const Exception& error) {
        return std::fprintf(stderr, "papers: %s\n", Utf8Buffer(error.GetMessage()).Chars()), 1;
    }
}
