/*
 * Saves an example score under a chosen file version, opens it again through the import filter and
 * checks which updates were asked for and made. WriteChorale has to run before Open, as both use
 * the one file at path_; the host given to Open decides whether the score is updated, left as it
 * is or not opened. What Open learns beside the score is kept in isConverted. The tests of version
 * limits and of stored choices work in memory and need no file.
 */
#include "core/tree/tree_node.h"
#include "document/filters/vellomar_filters.h"
#include "document/score.h"
#include "document/score_file.h"
#include "document/score_update_options.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "support/real_texts.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

namespace {

using Options = ScoreUpdateOptions;

// Writes as an older version did.
class OlderScore : public ScoreOutMemory {
public:
    OlderScore(uint32_t major, uint32_t minor) { version_ = FileVersion(major, minor); }

    // The header is written before the constructor body sets version_, so the version has to be
    // put into the finished bytes. The low byte of its upper half goes to byte 11 and that of its
    // lower half to byte 13. Bytes 10 and 12 stay as they were written, so either number has to
    // fit into one byte.
    std::vector<uint8_t> Finish() {
        constexpr size_t version = 10; // its place in the header, which was written before
        std::vector<uint8_t> bytes = ScoreOutMemory::Finish();
        bytes.at(version + 1) = static_cast<uint8_t>(version_ >> 16);
        bytes.at(version + 3) = static_cast<uint8_t>(version_);
        return bytes;
    }
};

// Gives the answer it was built with and notes what the import asked. A message counts as a
// failure, though the test goes on after it, so imports that use this host have to stay silent,
// even when they are given up.
class Answers : public ImportHost {
public:
    explicit Answers(Updating answer) : answer_(answer) {}
    Updating ChooseUpdates(Options& options, const Music&, uint32_t version,
                           const String&) override {
        // Switched on here because WriteChorale turns the new beam rule off: after a Yes the rule
        // has to be back, after a No this choice must have no effect.
        options.Set(Options::V4BeamAngleRule, true);
        asked = version;
        return answer_;
    }
    void ShowMessage(const String& text) override {
        message = text;
        ADD_FAILURE() << Utf8Buffer(TextRef(text)).Chars();
    }

    // Stays 0 if ChooseUpdates was not called, which is how a test tells that nobody was asked.
    uint32_t asked = 0;
    String message;

private:
    const Updating answer_;
};

class ScoreUpdate : public testing::Test {
protected:
    ~ScoreUpdate() override { std::remove(path_.c_str()); }

    void WriteChorale(uint32_t major, uint32_t minor) {
        ScoreInFile in(DiskFile(u"data/Example Scores/Chorale.vlm"_s));
        Score score(in);
        // Walks a copy of the ids, since Remove changes the set that they come from. Without parts
        // the file leaves something for the update to create.
        for (const int32_t part : PartIdSet(score.GetMusic().GetParts().GetPartIds()))
            if (part != kFullScore) score.GetMusic().GetParts().Remove(part, EditContext());
        OlderScore out(major, minor);
        score.GetMusic().GetEngravingRules().SetNewBeamPositionRule(false, EditContext());
        score.WriteDocument(out);
        const std::vector<uint8_t> bytes = out.Finish();
        // The stream is a temporary, so it is flushed and closed at the end of this statement and
        // the file is complete when Open reads it.
        std::ofstream(path_, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()),
                   static_cast<std::streamsize>(bytes.size()));
    }
    // Returns null when the host gives up. The request ends with this call, so its isConverted is
    // copied to the fixture, where the next Open overwrites it.
    std::unique_ptr<Score> Open(ImportHost& host) {
        ImportFilterList filters;
        filters.push_back(std::make_unique<VellomarImportFilter>());
        ImportRequest request;
        request.file = DiskFile(String::FromUtf8(path_.c_str()));
        request.host = &host;
        auto score = ImportScore(filters, request);
        isConverted = request.isConverted;
        return score;
    }

    const RealTexts texts;
    const std::string path_ = std::filesystem::temp_directory_path() / "score_update_test.vlm";
    bool isConverted = false;
};

TEST_F(ScoreUpdate, FilesPastAVersionHaveNoNeedOfItsUpdate) {
    Music music;
    // The limits lie between neighbouring rows: 26.3 still wants the beam rule and 26.4 wants
    // nothing. The wanted updates are gathered by rising number, so a row has to list them in the
    // order of the enumeration.
    const struct {
        uint32_t version;
        std::vector<int> wanted;
    } cases[] = {
        {FileVersion(20, 0),
         {Options::FixEnharmonics, Options::V4BeamAngleRule, Options::V4TieOptions}},
        {FileVersion(8, 9),
         {Options::FixEnharmonics, Options::V4BeamAngleRule, Options::V4TieOptions,
          Options::RespaceScore, Options::ContractSpacings}},
        {FileVersion(26, 3), {Options::V4BeamAngleRule}},
        {FileVersion(26, 4), {}},
    };
    for (const auto& each : cases) {
        std::vector<int> wanted;
        for (int update = 0; update < Options::ResetSounds; ++update)
            if (!IsScoreUpToDate(update, each.version, music)) wanted.push_back(update);
        EXPECT_EQ(wanted, each.wanted) << each.version;
    }
    // Here the music decides as well as the version: without a part the update is wanted, and with
    // one part the same version counts as up to date.
    BuildEmptyScore(music, 1, 1);
    EXPECT_FALSE(IsScoreUpToDate(Options::CreateVirtualParts, FileVersion(26, 27), music));
    music.GetParts().Add({&music.GetStaveAt(0)}, EditContext());
    EXPECT_TRUE(IsScoreUpToDate(Options::CreateVirtualParts, FileVersion(26, 27), music));
}

TEST_F(ScoreUpdate, ChoicesAreKeptByName) {
    Options options;
    EXPECT_TRUE(options.Has(Options::ResetSounds));
    // This choice is on by default, so reading it back as off shows that Load replaces defaults
    // and doesn't just add what is set.
    options.Set(Options::ResetSounds, false);
    options.Set(Options::V4TieOptions, true);
    TreeNode node;
    options.Store(node);
    EXPECT_TRUE(node.FindChild(u"UpdateScoreOptions")->GetBool(u"V4TieOptions"));
    Options read;
    read.Load(node);
    for (int i = 0; i < Options::kCount; ++i)
        EXPECT_EQ(read.Has(i), options.Has(i));
}

TEST_F(ScoreUpdate, OldScoresAreBroughtUpToDateAsTheUserWants) {
    WriteChorale(26, 3);
    Answers yes(ImportHost::Updating::Yes);
    std::unique_ptr<Score> score = Open(yes);
    ASSERT_TRUE(score);
    EXPECT_EQ(yes.asked, FileVersion(26, 3));
    EXPECT_TRUE(isConverted && score->IsModified()); // there is something to save
    EXPECT_TRUE(score->GetMusic().GetEngravingRules().GetNewBeamPositionRule());
    EXPECT_EQ(score->GetMusic().GetParts().GetPartIds().Count(), 2); // the choir and the full score

    // Opens the same file a second time. The old beam rule and the single part id show that the
    // first opening changed the score in memory and not the file.
    Answers no(ImportHost::Updating::No); // nobody is there
    score = Open(no);
    ASSERT_TRUE(score);
    EXPECT_FALSE(isConverted);
    EXPECT_FALSE(score->GetMusic().GetEngravingRules().GetNewBeamPositionRule());
    EXPECT_EQ(score->GetMusic().GetParts().GetPartIds().Count(), 1);

    Answers giveUp(ImportHost::Updating::GiveUp);
    EXPECT_FALSE(Open(giveUp));
    EXPECT_TRUE(giveUp.message.IsEmpty());
}

TEST_F(ScoreUpdate, NobodyIsAskedAboutScoresOfThisVersion) {
    WriteChorale(27, 0);
    // Had the host been asked, this answer would have left Open without a score, so getting one is
    // a check in itself.
    Answers answers(ImportHost::Updating::GiveUp);
    EXPECT_TRUE(Open(answers));
    EXPECT_EQ(answers.asked, 0U);
}

} // namespace
