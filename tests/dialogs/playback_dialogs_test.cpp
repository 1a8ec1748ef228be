/*
 * Dialogs for playback are created without being shown, filled in by control number and closed by
 * calling OnCommand with the button, after which the score or the dialog's settings are read back.
 * The fixture gives each test a small score with the default words. The tests of the two dialogs
 * that work on the score also check that it changes on OK and that Undo brings the old state back.
 * The remaining ones type values beyond the limits and look at what is stored and shown.
 */
#include "dialogs/sounds/gpo_playback_settings_dialog.h"
#include "dialogs/sounds/keyword_values.h"
#include "dialogs/sounds/performance_dialog.h"
#include "dialogs/sounds/playback_dictionary_dialog.h"
#include "gui/application/gui_framework.h"
#include "platform/dialogs.h"
#include "playback/words/default_words.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int kPlayRepeats = 1004;
constexpr int kCustomReverb = 107;
constexpr int kReverb = 108;
constexpr int kStaveWords = 1001;

class PlaybackDialogs : public testing::Test {
protected:
    PlaybackDialogs() {
        StartGuiFramework();
        UseProgramResources();
        BuildEmptyScore(music, 1, 1);
        // The dictionary tests need words to edit and delete, and an empty score is given them
        // here.
        AddDefaultWords(music.GetPlaybackData());
    }

    // The texts are copied in their order, so a list taken earlier stays as it was while the score
    // changes and can be compared with a later one.
    std::vector<String> Words() const {
        std::vector<String> words;
        for (const auto& word : music.GetPlaybackData().staveKeywords)
            words.push_back(word->GetText());
        return words;
    }

    Music music;
};

} // namespace

TEST_F(PlaybackDialogs, APerformanceIsOneStepToUndo) {
    // A reference to the options of the score itself, so the same name shows their state after OK
    // and again after Undo.
    const PlayingOptions& options = music.GetPlaybackData().options;
    PerformanceDialog dialog(nullptr, music);
    dialog.Create();
    dialog.CheckButton(kPlayRepeats, false);
    // Clears the buttons 101 to 106 in front of the custom one, because checking a button by hand
    // does not go through a user's click.
    for (int id = 101; id < kCustomReverb; ++id)
        dialog.CheckButton(id, false);
    dialog.CheckButton(kCustomReverb, true);
    // Above the limit on purpose: 150 is stored as 100.
    dialog.SetControlText(kReverb, u"150");
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_FALSE(options.GetPlayRepeats());
    EXPECT_EQ(options.GetAverageReverb(), 100);
    // One call has to take back both the repeats and the reverb; if OK made a step for each, one
    // of the two would still be changed.
    music.GetHistory().Undo();
    EXPECT_TRUE(options.GetPlayRepeats());
    EXPECT_EQ(options.GetAverageReverb(), 0);
}

TEST_F(PlaybackDialogs, ADictionaryIsChangedAsAWholeOrNotAtAll) {
    const std::vector<String> before = Words();
    // Cancel goes first, as it leaves the words as they were and the second pass starts from the
    // same list. The single Undo behind the loop therefore belongs to OK.
    for (const int button : {IDCANCEL, IDOK}) {
        PlaybackDictionaryDialog dialog(nullptr, music);
        dialog.Create();
        // The list of stave words has to be chosen before a cell is edited, so that the edit falls
        // on that list.
        dialog.OnCommand(kStaveWords, 0, nullptr);
        // The first word is typed anew.
        VellomarListViewControlCallback& cells = dialog;
        cells.ListCellEdited(u"as soft as can be", 0, 0, 0);
        // An edited cell stays within the dialog until a button closes it.
        EXPECT_EQ(Words(), before);
        dialog.OnCommand(button, 0, nullptr);
        // Covers both passes: the words are unchanged after Cancel and must differ after OK.
        EXPECT_EQ(Words() == before, button == IDCANCEL);
    }
    EXPECT_EQ(Words()[0], String(u"as soft as can be"));
    music.GetHistory().Undo();
    EXPECT_EQ(Words(), before);
}

TEST_F(PlaybackDialogs, DeleteGoesOnWhereItWas) {
    constexpr int kNewWord = 103, kDelete = 104;
    std::vector<String> before = Words();
    PlaybackDictionaryDialog dialog(nullptr, music);
    dialog.Create();
    // With n words, New makes n + 1 and the first Delete takes the new one away again. The second
    // Delete has to find the last of the old words chosen, without a click in between, which
    // leaves n - 1.
    for (const int button : {kStaveWords, kNewWord, kDelete, kDelete, IDOK})
        dialog.OnCommand(button, 0, nullptr);
    before.pop_back(); // the new one stood behind it
    EXPECT_EQ(Words(), before);
}

TEST_F(PlaybackDialogs, ValuesOfWordsStayWithinTheirLimits) {
    using Category = MusicKeyword::Category;
    // Each row types a text into the first or second value of a word and gives what is shown
    // afterwards. Tempo changes are held between 1 and 250, a negative second value of a patch
    // becomes 0, and a metronome value gets three decimals. The last row types into a second value
    // that volumes do not show, so the text stays empty.
    struct {
        Category category;
        bool isSecond;
        const WChar* typed;
        const WChar* shown;
    } const cases[] = {{Category::TempoChange, false, u"300", u"250"},
                       {Category::TempoChange, false, u"0", u"1"},
                       {Category::Patch, false, u"200", u"200"},
                       {Category::Patch, true, u"-5", u"0"},
                       {Category::Metronome, false, u"1.5", u"1.500"},
                       {Category::RepeatBehaviour, false, u"To Coda", u"To Coda"},
                       {Category::Volume, true, u"7", u""}};
    for (const auto& test : cases) {
        MusicKeyword word;
        // The values are set up for the category first, since storing and showing depend on it.
        ResetKeywordValues(word, test.category);
        StoreKeywordValue(word, test.isSecond, test.typed, music);
        EXPECT_EQ(ShowKeywordValue(word, test.isSecond, music), String(test.shown));
        const bool isBank = test.category == Category::Patch && !test.isSecond;
        // Bank 200 is split into two parts of seven bits, 200 = 1 * 128 + 72, and these are stored
        // a byte apart. The other rows must leave a different bank.
        EXPECT_EQ(isBank, word.bank == (1 << 8 | 72)); // as files count them
    }
}

TEST_F(PlaybackDialogs, TheNumberBehindTheLastBankIsItsOwn) {
    // 16383 = 127 * 128 + 127 is the last number that fits two parts of seven bits. 16384 needs a
    // value outside that range and must be shown as 16384 again, not as -1, which stands for no
    // bank.
    const std::pair<const WChar*, int> cases[] = {
        {u"-1", MusicKeyword::kNoBank}, {u"16383", 127 << 8 | 127}, {u"16384", -256}};
    for (const auto& [typed, stored] : cases) {
        MusicKeyword word;
        ResetKeywordValues(word, MusicKeyword::Category::Patch);
        StoreKeywordValue(word, false, typed, music);
        EXPECT_EQ(word.bank, stored);
        EXPECT_EQ(ShowKeywordValue(word, false, music), String(typed));
    }
}

TEST_F(PlaybackDialogs, SettingsOfSampleLibrariesStayWithinTheirLimits) {
    GPOPlaybackSettingsDialog dialog(nullptr, GPOPlaybackSettings());
    dialog.Create();
    EXPECT_EQ(dialog.GetControlText(1055), u"70"); // percent
    // Values outside the limits come back at the nearest end: 300 as 127, -5 as 0, -200 as -127.
    // Percentages are stored as fractions, so 150 becomes 1 and -10 becomes 0. The 500 is within
    // its limits and stays.
    const std::pair<int, const WChar*> typed[] = {{1003, u"300"}, {1010, u"-5"},  {1040, u"-200"},
                                                  {1055, u"150"}, {1054, u"-10"}, {1050, u"500"}};
    for (const auto& [id, text] : typed)
        dialog.SetControlText(id, text);
    dialog.OnCommand(IDOK, 0, nullptr);
    const GPOPlaybackSettings& settings = dialog.GetSettings();
    EXPECT_EQ(settings.volumes[GPOPlaybackSettings::PP], 127);
    EXPECT_EQ(settings.attacks[GPOPlaybackSettings::PPP], 0);
    EXPECT_EQ(settings.accentAttackOffset, -127);
    EXPECT_EQ(settings.fzDecay, 1);
    EXPECT_EQ(settings.fpDecay, 0);
    EXPECT_EQ(settings.minUnmeasuredTremolos, 500);
    EXPECT_EQ(settings.sfzDecay, 0.7F); // as it was
}
