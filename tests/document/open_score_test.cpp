/*
 * Checks an open score from the outside: the titles of its windows, which window counts as the
 * last one used, where playback resumes, how files are recognised and how time is turned into bars
 * and beats. TitledView stands in for a window; it adds itself to the score when made and removes
 * itself when destroyed, so it has to be declared after its score. The fixture gives each test an
 * empty folder and the program's resources, and takes both away again.
 */
#include "document/open_score.h"

#include "core/logging/errors.h"
#include "document/blank_score.h"
#include "document/filters/vellomar_filters.h"
#include "document/score.h"
#include "document/score_layout_view.h"
#include "document/time_text.h"
#include "score/edits/note_entry.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "support/impatient_user.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

// A view that has a title and nothing else.
class TitledView : public ScoreLayoutView {
public:
    // The part has to be set before the view is added, since the score asks for it to choose the
    // title, and the title is there as soon as the constructor is done.
    TitledView(OpenScore& score, int32_t part) : score_(score), part_(part) {
        score.AddView(*this);
    }
    ~TitledView() override { score_.RemoveView(*this); }

    String title;

    const PartSelection& GetPart() const override { return part_; }
    void SetCaption(const String& caption, bool isModified) override {
        title = isModified ? caption + u"*" : caption;
    }
    // Changes the part without a word to the score, so the score has to find out when it is next
    // asked.
    void ShowPart(int32_t part) { part_ = PartSelection(part); }
    ScoreContext& GetScoreContext() const override { return score_; }
    // Nothing tested here may need the geometry or a transform, and a call that does ends the
    // program at once.
    ScoreGeometry& GetGeometry() const override { std::abort(); }
    const ViewTransform& GetViewTransform() const override { std::abort(); }
    void SetViewTransform(const ViewTransform&) override {}
    // The types in this and in GetObscuredAreas are just declared so far, so the bodies have to
    // wait until both are complete.
    void SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy>) override;
    const ScoreScrollBehaviour& GetScrollBehaviour() const override { std::abort(); }
    std::vector<ScoreRect> GetObscuredAreas(const ScoreRect&) const override;
    void SetAppearance(const ViewAppearance&) override {}
    void Refresh() override {}

private:
    OpenScore& score_;
    PartSelection part_;
};

} // namespace

// These complete types that are declared outside the unnamed namespace, so they must stand outside
// it too. Destroying the unique_ptr parameter and the vector needs their full definitions.
class ScoreFocusPolicy {};
struct ScoreRect {};

namespace {

void TitledView::SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy>) {}
std::vector<ScoreRect> TitledView::GetObscuredAreas(const ScoreRect&) const {
    return {};
}

class OpenScoreTest : public testing::Test {
protected:
    OpenScoreTest() : folder(std::filesystem::path(testing::TempDir()) / "open_score_test") {
        UseProgramResources();
        // A run that was broken off can have left files behind, which must not be taken for those
        // of this one.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
    }
    ~OpenScoreTest() override {
        std::filesystem::remove_all(folder);
        UseResourceLibrary(nullptr);
    }
    DiskFile File(const char* name) const {
        return DiskFile(String::FromUtf8((folder / name).c_str()));
    }
    std::filesystem::path folder;
};

TEST_F(OpenScoreTest, NamesItsWindows) {
    OpenScore open(File("Sonata.vlm"), MakeBlankScore(), nullptr);
    constexpr int32_t flute = 3;
    open.GetMusic().GetMusicSummary().Set(MusicSummary::PartName, u"Flute", EditContext(flute));
    const TitledView score(open, kFullScore);
    const auto second = std::make_unique<TitledView>(open, kFullScore);
    const TitledView part(open, flute);
    EXPECT_EQ(score.title, u"Sonata"_s);
    // The number tells apart two windows on the same part; the window of the flute needs none,
    // since its name differs already.
    EXPECT_EQ(second->title, u"Sonata - 2"_s);
    EXPECT_EQ(part.title, u"Sonata - Flute"_s);
    EXPECT_EQ(open.FindViewOfPart(flute), &part);
    EXPECT_EQ(open.GetView(-1), nullptr);
    // Three views have the places 0 to 2, so 3 is the first one past the end.
    EXPECT_EQ(open.GetView(3), nullptr);

    {
        // The edit ends with the block, and the asterisk is looked for after that.
        ScopedEdit edit(open.GetMusic(), u"Add Bars");
        open.GetMusic().AddBars(1, 1, 1024, edit);
    }
    EXPECT_EQ(part.title, u"Sonata - Flute*"_s);
    open.GetScore().SetModified(false);
    EXPECT_EQ(part.title, u"Sonata - Flute"_s);
}

TEST_F(OpenScoreTest, KnowsWhichWindowShowsTheScoreAfterPartsCameAndWent) {
    OpenScore open(File("Sonata.vlm"), MakeBlankScore(), nullptr);
    const TitledView score(open, kFullScore);
    TitledView other(open, 3);
    open.NoteViewActivated(other);
    EXPECT_EQ(open.GetLastPartView(), &other);
    other.ShowPart(kFullScore); // the part was deleted
    // The view activated last shows the full score now, so it no longer counts as a part's. The
    // change is noticed on asking, as no message was sent.
    EXPECT_EQ(open.GetLastPartView(), nullptr);
    open.NoteViewActivated(other);
    EXPECT_EQ(open.GetLastScoreView(), &other);
    other.ShowPart(4);
    // With the last one gone over to a part, the other window that still shows the score is taken
    // instead.
    EXPECT_EQ(open.GetLastScoreView(), &score);
}

TEST_F(OpenScoreTest, PlaysOnFromWhereItStoodWhenItWasSaved) {
    std::unique_ptr<Score> score = MakeBlankScore();
    score->GetMusic().AddBars(1, 4, 1024, EditContext());
    constexpr int64_t inSecondBar = 3 * kTimePerSecond; // bars take 2.4 seconds
    score->GetMusic().GetPlaybackData().video.SetCurrentTime(inSecondBar);
    const OpenScore open(File("Sonata.vlm"), std::move(score), nullptr);
    // The first bar ends at 2.4 seconds, so 3 seconds lie 0.6 into bar 2.
    EXPECT_EQ(open.GetCurrentPosition()->time, inSecondBar);
    EXPECT_EQ(open.GetCurrentPosition()->position.bar, 2);
}

TEST_F(OpenScoreTest, NamesWhatHasNoFile) {
    // Both are open at once, so the second needs a number. A score with a title of its own keeps
    // it and is still untitled as far as files go.
    const OpenScore first(MakeBlankScore(), nullptr);
    const OpenScore second(MakeBlankScore(), nullptr);
    const OpenScore named(MakeBlankScore(), nullptr, u"Song");
    EXPECT_EQ(first.GetDisplayTitle(kFullScore), u"Untitled"_s);
    EXPECT_EQ(second.GetDisplayTitle(kFullScore), u"Untitled 2"_s);
    EXPECT_EQ(named.GetDisplayTitle(kFullScore), u"Song"_s);
    // A file without an extension keeps a dot at the end, which tells it from Sonata.vlm, shown as
    // Sonata.
    EXPECT_EQ(OpenScore(File("Sonata"), MakeBlankScore(), nullptr).GetDisplayTitle(kFullScore),
              u"Sonata."_s);
    EXPECT_TRUE(named.IsUntitled());
    EXPECT_FALSE(named.GetFile().IsSet());
}

TEST_F(OpenScoreTest, ScoresAreKnownByWhatIsInThem) {
    const OpenScore open(File("song.vlm"), MakeBlankScore(), nullptr);
    VellomarExportFilter writer;
    EXPECT_TRUE(writer.Export(open, {.file = File("song.bak")}));
    std::ofstream(folder / "diary.txt") << "Dear diary";
    // Same text under the extension of a score: the name must not be enough to have it opened.
    std::ofstream(folder / "diary.vlm") << "Dear diary";

    ImportFilterList filters;
    filters.push_back(std::make_unique<VellomarImportFilter>());
    const auto import = [&](const char* name) {
        ImportRequest request;
        request.file = File(name);
        std::unique_ptr<Score> score = ImportScore(filters, request);
        if (!score) return String();
        return OpenScore(request.file, std::move(score), nullptr).GetDisplayTitle(kFullScore);
    };
    // The content is that of a score, so it opens, and its unusual extension is shown in the
    // title.
    EXPECT_EQ(import("song.bak"), u"song.bak"_s);
    EXPECT_EQ(import("diary.txt"), String());
    EXPECT_EQ(import("diary.vlm"), String());
}

TEST_F(OpenScoreTest, OpeningCanBeGivenUp) {
    const OpenScore open(File("long.vlm"), std::make_unique<Score>(), nullptr);
    BuildEmptyScore(open.GetMusic(), 3, 3);
    ASSERT_TRUE(VellomarExportFilter().Export(open, {.file = File("long.vlm")}));

    // The hook captures nothing, so its counter has to be static, and it is set to 0 by hand
    // because it outlives the test.
    static int messages;
    messages = 0;
    SetMessageBoxHook([](const String&, const String&) { return ++messages; });
    ImpatientUser user;
    ImportRequest request;
    request.file = File("long.vlm");
    request.progress = &user;
    // Giving up is not a failure: Import returns true, yet there is no score, and the user gets no
    // message.
    EXPECT_TRUE(VellomarImportFilter().Import(request));
    EXPECT_FALSE(request.result);
    SetMessageBoxHook(nullptr);
    EXPECT_EQ(messages, 0);
}

TEST_F(OpenScoreTest, TellsWhenBarsArePlayed) {
    OpenScore open(MakeBlankScore(), nullptr);
    Music& music = open.GetMusic();
    // Fetched once and used across the edit below, so the checks that follow also show that it
    // keeps up with changes.
    ScoreDataCache& cache = *open.GetScoreDataCache();
    EXPECT_EQ(cache.Duration(), 240000);
    {
        ScopedEdit edit(music, u"Add Bars");
        music.AddBars(2, 4, 1024, edit);
    }
    EXPECT_EQ(cache.Duration(), 5 * 240000);
    // A bar of 1024 ticks takes 240000, so the 256 ticks beyond it add 60000.
    EXPECT_EQ(cache.TimeOfTicks(1280), 300000);
    // A tick is 234.375 units of time long, so times are not whole for most ticks and the way back
    // has to round to the same tick. 5119 is the last one in five bars.
    for (int32_t tick : {0, 1, 77, 1024, 5119})
        EXPECT_EQ(cache.TicksOfTime(cache.TimeOfTicks(tick)), tick);
    const PlayPosition place = cache.ScorePositionOfTime(300000);
    EXPECT_EQ(place.bar, 2);
    EXPECT_EQ(place.position, 256);

    // Beats are 256 long and followed by hundredths without closing zeros: 128 is half a beat,
    // hence 5.1.5. 1020 is 252 into beat 4, or .98, while 1023 rounds up to a full beat and so
    // becomes the start of bar 5. Places outside the score show its first or last beat behind an
    // angle bracket.
    const struct {
        int bar, position;
        const WChar* text;
    } cases[] = {{0, 0, u"<1.1"}, {5, 512, u"5.3"},  {5, 128, u"5.1.5"},
                 {6, 0, u">5.4"}, {4, 1023, u"5.1"}, {4, 1020, u"4.4.98"}};
    for (const auto& c : cases)
        EXPECT_EQ(cache.BarBeatText(c.bar, c.position), String(c.text));
}

} // namespace
