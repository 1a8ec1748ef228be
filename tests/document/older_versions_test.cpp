/*
 * Checks that scores survive being written as older versions and that files of older versions can
 * be read. Most of the work goes through Describe, which turns music into text: two scores hold
 * the same music when their texts are equal. Tests export an open score to a temporary file, read
 * it back and compare, or open stored files and look for known content. The last test damages the
 * bytes of such files and accepts either a score or an exception of the program's own.
 */
#include "core/files/disk_file.h"
#include "core/text/text_buffer.h"
#include "document/blank_score.h"
#include "document/filters/vellomar_filters.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/swing_pattern.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/signatures/clef.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_stream_errors.h"
#include "score/symbols/symbol_item.h"
#include "support/file_of_version.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <random>

namespace {

std::string Narrow(const String& text) {
    return Utf8Buffer(text).Chars();
}

// Reading is done by the constructor of Score, so a file that cannot be read shows as an exception
// and not as a null pointer.
std::unique_ptr<Score> OpenFile(const DiskFile& file) {
    ScoreInFile in(file);
    return std::make_unique<Score>(in);
}

// What a musician reads: notes with their strings, clefs, lines and words.
std::string Describe(const Music& music) {
    // One line for each item: bar, position and type, then for chords the length and the notes. "2
    // 640 41 =128 35/120/-1 37/128/-1" is a chord of two notes at 640 in bar 2, with no string
    // chosen; a rest ends after its length.
    std::string text;
    const auto addBar = [&](const Bar& bar) {
        for (const Item* const item : bar.Items()) {
            text += std::to_string(bar.GetIndex()) + ' ' + std::to_string(item->Position()) + ' ' +
                    std::to_string(item->TypeId());
            if (item->TypeId() == TypeCode::NoteRest) {
                const auto& chord = static_cast<const NoteRest&>(*item);
                text += " =" + std::to_string(chord.GetDuration());
                for (const Note& note : chord.Notes())
                    text += " " + std::to_string(note.Diat()) + "/" +
                            std::to_string(note.Chrom2()) + "/" + std::to_string(note.StringNum());
            }
            // A clef is taken to have a style, while a line may be without one and is asked first.
            if (item->TypeId() == TypeCode::Clef)
                text += Narrow(static_cast<const Clef&>(*item).GetClefStyle({})->GetId().Text());
            if (item->IsLine() && static_cast<const Line&>(*item).GetLineStyle())
                text += Narrow(static_cast<const Line&>(*item).GetLineStyle()->GetId().Text());
            text += '\n';
        }
    };
    // The system stave comes first and the others follow in order, so the text ends with the last
    // bar of the lowest stave. One of the tests relies on that.
    for (const auto& bar : music.GetSystemStave().Bars())
        addBar(*bar);
    for (const auto& stave : music.Staves()) {
        // The type of a stave gets a line of its own, so it adds to the number of lines when these
        // are counted.
        text += Narrow(stave->GetPartStateAtBar({}, 1, 0).GetStaveType()->GetId().Text() + u'\n');
        for (const auto& bar : stave->Bars())
            addBar(*bar);
    }
    return text;
}

TEST(OlderVersions, KeepTheMusic) {
    for (const char* name : {"Chorale", "Piano Sonata", "String Quartet"}) {
        const DiskFile source(String::FromUtf8("data/Example Scores/") + String::FromUtf8(name) +
                              u".vlm");
        const OpenScore open(source, OpenFile(source), nullptr);
        const std::string before = Describe(open.GetMusic());
        const StyleId swing = GetSwingPresetId(3);
        // Describe does not tell of swing, so it can be set after the text was taken and is
        // compared by itself below.
        open.GetMusic().GetPlaybackData().options.SetSwing(swing, EditContext());
        for (const int version : {3, 2}) {
            SCOPED_TRACE(name + std::to_string(version));
            ExportRequest request;
            request.file = DiskFile::CreateTemporary(u"vlm");
            request.version = version;
            VellomarOldVersionExportFilter().Export(open, request);
            ScoreInFile in(request.file);
            // The request names a family of versions, the file an exact one: 3 is written as 10.31
            // and 2 as 8.34.
            EXPECT_EQ(in.GetFileVersion(), version == 3 ? FileVersion(10, 31) : FileVersion(8, 34));
            const Score read(in);
            EXPECT_EQ(Describe(read.GetMusic()), before);
            EXPECT_EQ(read.GetMusic().GetPlaybackData().options.GetSwing(), swing);
            // Its systems can be stretched to the margin.
            const SpacingList& spacings = read.GetMusic().GetScoreBar(1).GetSpacings(kFullScore);
            EXPECT_GT(spacings.BarEnd().GetLastAutoSpace(), 0);
            request.file.Delete();
        }
        // Exporting may have to change music to fit an older format, but the open score must come
        // out of it as it went in.
        EXPECT_EQ(Describe(open.GetMusic()), before);
    }
}

// Its style is known by its place among the score's own.
TEST(OlderVersions, KeepTimesInAStyleOfTheUser) {
    const DiskFile source(u"data/Example Scores/Chorale.vlm");
    const OpenScore open(source, OpenFile(source), nullptr);
    Music& music = open.GetMusic();
    // A copy of a built-in style, so it has to stop being compulsory and get a name of its own to
    // pass for one the user made.
    auto own = std::make_unique<TextStyle>(
        *music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTimesigNormal));
    own->SetName(u"Big times");
    own->SetCompulsory(false);
    // The list owns the style from here on. The id is taken from the style that comes back,
    // because a new one is derived on adding.
    const TextStyle* const style = AddStyle(music.GetHouseStyle().TextStyles(), std::move(own),
                                            NewStyleId::Derive, EditContext());
    music.GetEngravingRules().SetTimeSignatureTextStyle(style->GetId(), EditContext());
    for (const int version : {3, 2}) {
        ExportRequest request;
        request.file = DiskFile::CreateTemporary(u"vlm");
        request.version = version;
        VellomarOldVersionExportFilter().Export(open, request);
        ScoreInFile in(request.file);
        const Score read(in);
        const Music& old = read.GetMusic();
        // The style is looked up by the id the old rules hold, and its name then tells whether
        // that id still leads to the same style.
        const TextStyle* const found = old.GetHouseStyle().TextStyles().Find(
            old.GetEngravingRules().GetTimeSignatureTextStyle(PartSelection()));
        ASSERT_TRUE(found);
        EXPECT_EQ(found->GetName(), u"Big times");
        request.file.Delete();
    }
}

TEST(OlderVersions, WorksheetsKeepTheirDescription) {
    const std::unique_ptr<Score> score = OpenFile(DiskFile(u"tests/document/Version 13.2.vlm"));
    // A reference into the score, which therefore has to be held in a variable of its own for as
    // long as the test runs.
    const auto& worksheet = score->GetMusic().GetMusicSummary().worksheet;
    EXPECT_EQ(worksheet.name, u"Scales"_s);
    EXPECT_EQ(worksheet.difficultyLevel, u"Easy"_s);
    EXPECT_EQ(worksheet.timeToComplete, 12);
    EXPECT_TRUE(worksheet.limitedGroupSize && !worksheet.anySize);
}

// Each of these versions began to store something of the score as a whole, or ended it.
TEST(OlderVersions, AllOpen) {
    constexpr uint32_t versions[] = {
        FileVersion(12, 2), FileVersion(12, 5),  FileVersion(13, 0), FileVersion(13, 4),
        FileVersion(15, 3), FileVersion(26, 1),  FileVersion(26, 2), FileVersion(27, 0),
        FileVersion(27, 1), FileVersion(27, 27),
    };
    const std::unique_ptr<Score> score = MakeBlankScore();
    MusicExtras& extras = score->GetMusic().GetExtras();
    // Values that differ from those of a score that never had them, 0 and an empty name, so that a
    // lost one is noticed.
    extras.worksheet.barsPerQuestion = 5;
    extras.partFileNames = u"%f - %p";
    for (const uint32_t version : versions) {
        // Undoes the packing of the number for the message: the upper half is the major version,
        // the lower half the minor one.
        SCOPED_TRACE(std::to_string(version >> 16) + "." + std::to_string(version & 0xFFFF));
        FileOfVersion file(version);
        score->WriteDocument(file);
        ScoreInStream in(file.Finish());
        std::unique_ptr<Score> opened;
        EXPECT_NO_THROW(opened = std::make_unique<Score>(in));
        // A version that fails to open has been reported by now; going on lets the remaining ones
        // be tried too.
        if (!opened) continue;
        const Score& read = *opened;
        const MusicExtras& found = read.GetMusic().GetExtras();
        // A file can give back just what its version stored. Of 13.0 neither value returns, of
        // 13.4 the bars per question, and from 15.3 on both.
        EXPECT_EQ(found.worksheet.barsPerQuestion, version < FileVersion(13, 4) ? 0 : 5);
        EXPECT_EQ(found.partFileNames, version < FileVersion(15, 3) ? u""_s : extras.partFileNames);
        EXPECT_EQ(read.GetMusic().GetNumBars(), score->GetMusic().GetNumBars());
    }
}

// Files that other programs wrote, with one of everything.
TEST(OlderVersions, HoldWhatOtherProgramsWrote) {
    for (const char* const version : {"27.27", "20.0", "13.4", "13.2", "8.34", "4.0", "1.0"}) {
        SCOPED_TRACE(version);
        const std::unique_ptr<Score> score = OpenFile(DiskFile(
            String::FromUtf8("tests/document/Version ") + String::FromUtf8(version) + u".vlm"));
        const Music& music = score->GetMusic();
        EXPECT_EQ(music.GetMusicSummary().Get(MusicSummary::Title, {}), u"One of everything"_s);
        const std::string items = Describe(music);
        // The dot matters: it keeps 13.4 and 13.2 from being taken for version 1, whose file has
        // no picture and so one line less.
        const bool hasPicture = !std::string_view(version).starts_with("1.");
        EXPECT_EQ(std::ranges::count(items, '\n'), hasPicture ? 38 : 37);
        // Bar 2 is spelled out to its end: its lengths 256, 256, 128, 128 and 256 add up to the
        // full 1024, with two notes at 640 and a rest at 768.
        EXPECT_TRUE(items.ends_with("2 0 41 =256 35/120/-1\n"
                                    "2 256 41 =256 35/120/-1\n"
                                    "2 512 41 =128 36/124/-1\n"
                                    "2 640 41 =128 35/120/-1 37/128/-1\n"
                                    "2 768 41 =256\n"));
    }
}

// Segnos and codas stood on a stave once: users are told that they were moved.
TEST(OlderVersions, TellOfConvertedSigns) {
    struct : ImportHost {
        // The count is not reset between imports, so the 1 expected at the end also says that the
        // first import was silent.
        void TellOfRepairs() override { ++told; }
        int told = 0;
    } host;
    const DiskFile source(u"data/Example Scores/Chorale.vlm");
    const OpenScore open(source, OpenFile(source), nullptr);
    // Writes the open score as version 2 and reads it back. The outcome is told by the result,
    // after the file has been deleted.
    const auto import = [&] {
        ExportRequest request;
        request.file = DiskFile::CreateTemporary(u"vlm");
        request.version = 2;
        VellomarOldVersionExportFilter().Export(open, request);
        ImportRequest reading;
        reading.file = request.file;
        reading.host = &host;
        VellomarImportFilter().Import(reading);
        request.file.Delete();
        return reading.result != nullptr;
    };
    EXPECT_TRUE(import());
    EXPECT_EQ(host.told, 0);
    const SymbolList& symbols = open.GetMusic().GetHouseStyle().Symbols();
    const auto segno = std::find_if(symbols.begin(), symbols.end(), [](const auto& symbol) {
        return symbol->GetName().EqualsNoCase(u"Segno");
    });
    ASSERT_NE(segno, symbols.end());
    // The sign goes onto the system stave of the open score, so the second import differs from the
    // first by nothing but this item.
    open.GetMusic().GetSystemStave().GetBarAt(2)->AddItem(
        std::make_shared<SystemSymbolItem>(segno->get()));
    EXPECT_TRUE(import());
    EXPECT_EQ(host.told, 1);
}

// It ends in a score or in a message.
TEST(OlderVersions, SurviveDamage) {
    const DiskFile source(u"data/Example Scores/Chorale.vlm");
    const OpenScore open(source, OpenFile(source), nullptr);
    // A fixed seed gives the same damage on each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (const int version : {3, 2}) {
        ExportRequest request;
        request.file = DiskFile::CreateTemporary(u"vlm");
        request.version = version;
        VellomarOldVersionExportFilter().Export(open, request);
        std::ifstream file(Narrow(request.file.GetPath()), std::ios::binary);
        const std::vector<uint8_t> packed{std::istreambuf_iterator<char>(file), {}};
        request.file.Delete();
        // Unpacked, or the damage is found before the music is read.
        std::vector<uint8_t> plain(packed.begin(), packed.begin() + 22);
        plain[21] &= ~(Scrambled | Compressed);
        ScoreInStream in(packed);
        // The loop has no end of its own: reading past the last byte throws, and that is the way
        // out the test expects.
        EXPECT_THROW(for (;;) plain.push_back(in.ReadUInt8()), ScoreInException);
        for (int i = 0; i < 40; ++i) {
            std::vector<uint8_t> damaged = plain;
            for (int change = 0; change < 4; ++change)
                damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
            try {
                ScoreInStream stream(std::move(damaged));
                // Describing the score visits its items, so damage that got past the reading is
                // met here. An exception of another kind is not caught and fails the test.
                Describe(Score(stream).GetMusic());
            } catch (const Exception&) {
            }
        }
    }
}

} // namespace
