/*
 * Exports a short score as an XF MIDI file and, in several tests, imports that file again, so that
 * writer and reader are checked against each other. The fixture makes two bars from MIDI bytes in
 * memory; a test adds words, chords, barlines or times to them before the writer runs. Export
 * beside an opened score, which a registry value switches on, and the report on repeat
 * instructions are checked on their own. The exported files go to the temporary folder under fixed
 * names.
 */
#include "exchange/midi/xf_midi_file_writer.h"

#include "core/settings/registry.h"
#include "document/import/score_texts.h"
#include "document/open_score.h"
#include "exchange/midi/midi_in_file.h"
#include "exchange/midi/midi_xf_export_filter.h"
#include "exchange/midi/repeat_structure_report.h"
#include "exchange/midi_import.h"
#include "score/lyrics/lyric_item.h"
#include "score/playback/playback_data.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

namespace {

// Two bars of crotchets for a singer.
class XFExport : public MIDIImport {
protected:
    // Eight notes of 480 ticks fill two bars of four crotchets, with keys from 60 to 67. The track
    // name becomes the title, which other tests look for in the file and in its name. A failed
    // assertion here keeps the test body from running on a null score.
    void SetUp() override {
        MIDIFileBytes bytes;
        bytes.Track().Meta(0, MIDIFileEvent::TrackName, "Up/down (100%)");
        for (int i = 0; i < 8; ++i)
            bytes.Note(0, 480, 60 + i, 3);
        score_ = Import(bytes);
        ASSERT_TRUE(score_);
    }
    Music& GetMusic() { return score_->GetMusic(); }
    // The style is looked up in the score's own house style; the verse it stands for decides in
    // which pass the word is sung.
    void AddLyric(int position, const WChar* text, const StyleId& verse) {
        const StyledString words(text, GetMusic().GetHouseStyle().TextStyles().Find(verse),
                                 &GetMusic().GetTextSource());
        GetMusic().GetStaveAt(0).GetBarAt(1)->AddItem(
            std::make_shared<LyricItem>(static_cast<int16_t>(position), words));
    }
    void AddText(const StyleId& style, int bar, int position, const WChar* text) {
        AddStaveText(GetMusic().GetStaveAt(0), {bar, static_cast<int16_t>(position)}, style, text);
    }

    std::unique_ptr<Score> score_;
};

// "1:256 words", of all that hangs on the first stave.
std::vector<std::string> TextsOf(const Music& music) {
    std::vector<std::string> texts;
    for (int i = 1; i <= music.GetNumBars(); ++i)
        for (const Item* const item : music.GetStaveAt(0).GetBarAt(i)->Items()) {
            // Stays null for notes and other items without words, which are then left out.
            const StyledString* text = nullptr;
            if (item->TypeId() == TypeCode::LyricItem)
                text = &static_cast<const LyricItem*>(item)->GetStyledString();
            if (item->TypeId() == TypeCode::Text)
                text = &static_cast<const Text*>(item)->GetStyledString();
            if (!text) continue;
            const String plain = text->GetPlainText(PartSelection());
            texts.push_back(std::to_string(i) + ":" + std::to_string(item->Position()) + " " +
                            Utf8Buffer(plain).Chars());
        }
    return texts;
}

} // namespace

TEST_F(XFExport, ComesBackWithWordsAndChordsOfEveryPass) {
    // The repeat makes bar 1 sound twice, so the played bars 1, 1, 2 become bars 1, 2, 3 of the
    // file. Verse 1 belongs to the first pass and verse 2 to the second.
    GetMusic().GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    AddLyric(0, u"(Up)", StyleIds::TextStaffSpaceHypenLyricsVerse1);
    AddLyric(0, u"Down.", StyleIds::TextStaffSpaceHypenLyricsVerse2);
    AddText(StyleIds::TextStaffSpaceChordsymbol, 1, 256, u"F#m7/C#");
    AddText(StyleIds::TextStaffSpaceChordsymbol, 2, 512, u"Bb");

    const DiskFile file(
        String::FromUtf8((std::filesystem::temp_directory_path() / "XF Export Test.mid").c_str()));
    XFMIDIFileWriter writer(*score_, {.hasNotation = true});
    writer.WriteXFFile(file);
    // Three bars of four beats are 12 beats, which take 6 seconds at 120 a minute.
    EXPECT_STREQ(Utf8Buffer(writer.GetExportReport()).Chars(),
                 "Written to XF Export Test.mid\n3 bars exported, approx 0:6 at 120 bpm \n\n"
                 "(Up) Down. \n");

    // The notation is the last chunk, as long as it says.
    const std::string content = ReadFile(Utf8Buffer(file.GetPath()).Chars());
    const size_t notation = content.rfind("XFSM");
    ASSERT_NE(notation, content.npos);
    // The four bytes behind the name hold the length, highest byte first. The cast keeps bytes
    // above 127 from being extended with their sign. Name and length are 8 bytes that the length
    // itself doesn't count.
    size_t length = 0;
    for (size_t i = notation + 4; i < notation + 8; ++i)
        length = length << 8 | static_cast<uint8_t>(content[i]);
    EXPECT_EQ(notation + 8 + length, content.size());

    const MIDIInFile bytes(file);
    EXPECT_TRUE(bytes.IsWellFormed());
    EXPECT_EQ(bytes.GetFormat(), 0);
    const auto& events = bytes.GetChunks()[0].events;
    // The upper half of the status byte tells the kind of message and the lower half the channel,
    // so the channel is masked out.
    const auto firstNote = std::ranges::find_if(events, [](const MIDIFileEvent& event) {
        return event.kind == MIDIFileEvent::Kind::Channel && (event.message & 0xF0) == kNoteOn;
    });
    ASSERT_NE(firstNote, events.end());
    EXPECT_EQ(firstNote->ticks, 1024); // behind the bar that sets up

    const std::unique_ptr<Score> again = Import(file);
    ASSERT_TRUE(again);
    // The bar that sets up does not come back as a bar of music; otherwise there would be four.
    EXPECT_EQ(again->GetMusic().GetNumBars(), 3);
    // Chords have the characters of the Japanese font.
    const std::vector<std::string> expected{"1:0 (Up)", "1:256 F#m&/c#", "2:0 Down.",
                                            "2:256 F#m&/c#", "3:512 B*"};
    EXPECT_EQ(TextsOf(again->GetMusic()), expected);
    const String title =
        again->GetMusic().GetMusicSummary().Get(MusicSummary::Title, PartSelection());
    EXPECT_STREQ(Utf8Buffer(title).Chars(), "Up/down (100%)");
}

TEST_F(XFExport, BeginsInItsFirstTime) {
    // Nothing is repeated here, so the bars keep their numbers, and the new time must hold from
    // bar 2 without reaching back to bar 1.
    GetMusic().GetSystemStave().GetBarAt(2)->AddItem(std::make_shared<TimeSignature>(2, 2));
    const DiskFile file(
        String::FromUtf8((std::filesystem::temp_directory_path() / "XF Times.mid").c_str()));
    XFMIDIFileWriter(*score_, {}).WriteXFFile(file);
    const std::unique_ptr<Score> again = Import(file);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->GetMusic().GetTimeSignatureInForce(1).GetTop(), 4);
    EXPECT_EQ(again->GetMusic().GetTimeSignatureInForce(2).GetTop(), 2);
}

TEST_F(XFExport, WritesAsMuchAsTheScoreSays) {
    const DiskFile file(
        String::FromUtf8((std::filesystem::temp_directory_path() / "XF Range Test.mid").c_str()));
    // A file left by an earlier run would spoil the check that none is written.
    file.Delete();
    PelluxOptions& options = score_->GetPelluxOptions();
    options.SetNumber(PelluxOptions::kExportRangeMode, 2);
    options.SetNumber(PelluxOptions::kExportBar, 9); // there is none
    // With isWhole off, the range comes from the score's options. Bar 9 lies outside a score of
    // two bars, and then no file is made at all, not even an empty one. Bar 2 below gives a file
    // of one bar.
    XFMIDIFileWriter(*score_, {.isWhole = false}).WriteXFFile(file);
    EXPECT_FALSE(file.Exists());
    options.SetNumber(PelluxOptions::kExportBar, 2);
    XFMIDIFileWriter(*score_, {.isWhole = false}).WriteXFFile(file);
    EXPECT_EQ(Import(file)->GetMusic().GetNumBars(), 1);
}

TEST_F(XFExport, GoesBesideTheScoreWhereItIsSwitchedOn) {
    const auto folder = std::filesystem::temp_directory_path();
    // The score moves into OpenScore, so score_ is null from here on and GetMusic can't be used
    // any more.
    const OpenScore score(DiskFile(String::FromUtf8((folder / "Song.vlm").c_str())),
                          std::move(score_), nullptr);
    // Counts on the switch being off or absent when the test starts.
    EXPECT_STREQ(Utf8Buffer(SaveScoreAsXFMIDI(score, {})).Chars(),
                 "Nothing was written: XFSwitch is off\n");

    const String key = u"Software\\Vellomar Software\\VellomarDiagnostics\\Miscellaneous";
    Registry& registry = Registry::Of(RegistryRoot::CurrentUser);
    registry.WriteValue(key, u"XFSwitch", RegistryValue::OfText(u"True"));
    const std::string report = Utf8Buffer(SaveScoreAsXFMIDI(score, {})).Chars();
    // Switched off again before anything is compared, because the value outlives this fixture and
    // the first check above depends on it.
    registry.WriteValue(key, u"XFSwitch", RegistryValue::OfText(u"False"));
    const std::string file = folder / "Up down (100%).mid"; // its title has a slash
    // The first line of the report is the path. The file is named after the title, not after
    // Song.vlm, with a space for the slash.
    EXPECT_EQ(report.substr(0, report.find('\n')), file);
    // Removing succeeds only if the file was there, so this checks the export and tidies up in one
    // step.
    EXPECT_TRUE(std::filesystem::remove(file));
}

TEST_F(XFExport, ReportsRepeatsThatAreNotPlayed) {
    // A null finding stands for a text that the report passes over.
    const std::pair<const WChar*, const char*> cases[] = {
        {u"D.S. al Coda", " is in a staff text style\n"},
        {u"coda", " is in a staff text style\n"},
        {u"Repeat and fade", " cannot be interpreted\n"},
        {u"Play 3 times", " cannot be interpreted\n"},
        {u"Fine", nullptr},
        {u"pedal on", nullptr},
    };
    std::string expected;
    for (const auto& [text, finding] : cases) {
        // The texts pile up at one place in bar 2, so the findings must come in the order in which
        // the texts were added.
        AddText(StyleIds::TextStaffTechnique, 2, 0, text);
        if (finding)
            expected += std::string("Bar 2: Text Item: \"") + Utf8Buffer(String(text)).Chars() +
                        "\"" + finding;
    }
    // Made when the texts are in place, so that order and report look at the same finished score.
    const PerformanceOrder order(GetMusic(), true);
    RepeatStructureReport report(GetMusic(), order);
    report.Check();
    EXPECT_EQ(Utf8Buffer(report.GetText()).Chars(), expected);
}
