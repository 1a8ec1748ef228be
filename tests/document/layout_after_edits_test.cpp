#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/stream/score_in_stream.h"
#include "support/random_edits.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// Where everything stands: a line for every page, system and bar.
std::string DescribeLayout(Score& score) {
    std::ostringstream text;
    const PartSelection part;
    Music& music = score.GetMusic();
    for (int i = 0; const Page* page = score.GetPages().GetPage(part, i); ++i) {
        text << "page " << i << '\n';
        for (int s = 0; s < page->GetSystemCount(); ++s) {
            const System& system = page->GetSystem(s);
            text << " system";
            for (const StaveLayout& stave : system.GetStaves())
                text << ' ' << stave.y;
            text << '\n';
            for (int bar = system.GetFirstBar(); bar < system.GetEndBar(); ++bar) {
                text << "  bar " << bar << ':';
                for (int position = 0; position < music.GetBarLength(bar); position += 64)
                    text << ' ' << music.GetScoreBar(bar).GetXForPosition(part.part, position);
                text << '\n';
            }
        }
    }
    return text.str();
}

std::string FirstDifference(const std::string& a, const std::string& b) {
    std::istringstream linesA(a);
    std::istringstream linesB(b);
    std::string place;
    for (std::string lineA, lineB; std::getline(linesA, lineA) && std::getline(linesB, lineB);) {
        if (lineA != lineB) return place + '\n' + lineA + '\n' + lineB;
        if (lineA[1] != ' ') place = lineA;
    }
    return "one is longer";
}

std::unique_ptr<Score> Reopen(const Score& score) {
    ScoreOutMemory file;
    score.WriteDocument(file);
    ScoreInStream stream(file.Finish());
    return std::make_unique<Score>(stream);
}

// What an edit does not lay out anew must be as if it had been.
TEST(LayoutAfterEdits, EqualsThatOfTheReopenedScore) {
    for (unsigned series = 1; series <= 2; ++series) {
        Score score;
        Music& music = score.GetMusic();
        BuildEmptyScore(music, 3, 120);
        for (const auto& stave : music.Staves())
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
        RandomEdits edits(music, series);
        for (int i = 0; i < 250; ++i) {
            edits.MakeOne();
            if (i % 9 == 0) music.GetHistory().Undo();
            if (i % 27 == 0) music.GetHistory().Redo();
            if (i % 4 == 0) score.GetPages().GetPageForBar(PartSelection(), 1 + i % 100);
        }
        const std::string shown = DescribeLayout(score);
        const std::string afresh = DescribeLayout(*Reopen(score));
        EXPECT_TRUE(shown == afresh)
            << "series " << series << ": " << FirstDifference(shown, afresh);
    }
}

} // namespace
