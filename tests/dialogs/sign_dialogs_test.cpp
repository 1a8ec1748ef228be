/*
 * Dialogs for symbols and lines are worked with keys in a program of their own, and their outcome
 * travels back as text. A disabled test shows the dialog and, if it is confirmed, puts the choice
 * into a message box; ChoiceAfter runs that test, sends the keys and cuts the choice out of the
 * list of windows. A table pairs keys with the text expected. The last test needs no window: it
 * changes the number of lines of a stave type draft and checks that tunings and drum sounds
 * survive.
 */
#include "core/logging/errors.h"
#include "dialogs/staves/stave_type_draft.h"
#include "dialogs/styles/line_style_dialog.h"
#include "dialogs/styles/symbol_dialog.h"
#include "dialogs/styles/symbols_dialog.h"
#include "gui/application/gui_framework.h"
#include "score/housestyle/line_style.h"
#include "support/driven_program.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

struct TestMusic : Music {
    // Starting the framework here lets a test declare its music first and have everything ready
    // for the dialog behind it.
    TestMusic() {
        StartGuiFramework();
        UseProgramResources();
        BuildEmptyScore(*this, 1, 1);
    }
};

// Shows what was chosen in a box, where the tests read it.
void Tell(const String& choice) {
    ShowMessage(u"Chosen: " + choice);
}

// The name given is the part behind DISABLED_, and it must be that of a test in this suite. The
// program lives as long as this call, so no choice is carried over to the next.
std::string ChoiceAfter(const char* dialog, const std::string& commands) {
    DrivenProgram program(std::string("SignDialogs.DISABLED_") + dialog);
    const std::string windows = program.Send("idle\n" + commands + "\nidle\nwindows\n");
    const size_t at = windows.find("Chosen: ");
    // 8 is the length of "Chosen: ". Without that text, as after Cancel, the answer is empty. If
    // no line break follows, the length becomes huge and substr takes the rest.
    return at == std::string::npos ? "" : windows.substr(at + 8, windows.find('\n', at) - at - 8);
}

} // namespace

TEST(SignDialogs, DISABLED_Symbols) {
    TestMusic music;
    SymbolsDialog dialog(nullptr, music, u"Symbols"_s, SymbolsDialog::Form::Create, nullptr);
    if (!dialog.DoModal()) return;
    Tell(String(dialog.GetChosenIndex()) + u" size " +
         String(static_cast<int>(dialog.GetPlacement())) +
         (dialog.GetFlag() ? u" everywhere" : u""));
}

TEST(SignDialogs, DISABLED_Symbol) {
    TestMusic music;
    Symbol& sign = music.GetHouseStyle().Symbols().At(1);
    sign.SetName(u"Sign"_s);
    sign.SetCharacter(36);
    // The painter gets its music before the dialog is handed the painter.
    MusicPainter painter(PartSelection(), 0);
    painter.AttachMusic(&music);
    SymbolDialog dialog(nullptr, music, sign, painter, nullptr);
    if (!dialog.DoModal()) return;
    const Symbol& symbol = dialog.GetSymbol();
    // Measures are told in whole units of 32 to a space, so half a space typed as 0.5 appears as
    // x16.
    String told = symbol.GetName() + u' ' + String(static_cast<int>(symbol.GetCharacter())) +
                  u" x" + String(static_cast<int>(symbol.GetDx()));
    for (const SubSymbol& part : symbol.SubSymbols())
        told += u" +" + String(static_cast<int>(part.position)) + u" y" +
                String(static_cast<int>(part.Dy));
    Tell(told);
}

TEST(SignDialogs, DISABLED_Line) {
    TestMusic music;
    LineStyle style(StyleId(), u"Line"_s);
    style.Type = LineType::Solid;
    // The dialog works on the style passed to it, which is why the result is read from there once
    // the dialog itself is gone.
    if (!LineStyleDialog(nullptr, music, style, nullptr).DoModal()) return;
    // The quotes make an empty caption visible in the answer.
    Tell(style.GetName() + u" type " + String(static_cast<int>(style.Type)) + u" dash " +
         String(static_cast<int>(style.DashLength)) + u" arrow " +
         String(static_cast<int>(style.EndCapArrowType)) + u" \"" + style.GetCaption().GetText() +
         u'"');
}

TEST(SignDialogs, AnswerWhatTheUserChooses) {
    // An index of -1 means that Enter was pressed with nothing chosen. A character of 300 is held
    // to 255. Offsets and dashes come back in units of 32 to a space, so 0.5 gives 16 and a dash
    // of 2 gives 64. Two steps down from a solid line, type 1, lead to type 3, which brings a dash
    // of 24 if none is typed.
    const struct {
        const char* dialog;
        const char* commands;
        const char* choice;
    } cases[] = {
        {"Symbols", "key enter", "-1 size 0"},
        {"Symbols", "key down right\nkey enter", "1 size 0 everywhere"}, // a segno
        {"Symbols", "key down down right\nkey alt+c\nkey alt+y\nkey enter", "17 size 2 everywhere"},
        {"Symbols", "key alt+y\nkey tab tab tab\nkey down down right\nkey enter",
         "17 size 0 everywhere"},
        {"Symbol", "text Star\nkey alt+g\nkey ctrl+a\ntext 0.5\nkey enter", "Star 36 x16"},
        {"Symbol", "key alt+c\nkey ctrl+a\ntext 300\nkey enter", "Sign 255 x0"},
        // The third symbol, half a space up; the symbol itself is refused.
        {"Symbol",
         "key alt+d\nidle\nkey right right right right\nkey enter\nidle\nkey alt+u\nkey "
         "ctrl+a\ntext 0.5\nkey enter",
         "Sign 36 x0 +3 y16"},
        {"Symbol", "key alt+d\nidle\nkey right right\nkey enter\nidle\nkey enter\nidle\nkey enter",
         "Sign 36 x0"},
        {"Line",
         "text Pull\nkey alt+t\nkey down down\nkey alt+d\nkey ctrl+a\ntext 2\nkey alt+w\nkey enter",
         "Pull type 3 dash 64 arrow 1 \"\""},
        {"Line", "key alt+t\nkey down down\nkey enter", "Line type 3 dash 24 arrow 0 \"\""},
        {"Line", "key alt+p\nidle\ntext sul\nkey enter\nidle\nkey enter",
         "Line type 1 dash 0 arrow 0 \"sul\""},
    };
    for (const auto& each : cases)
        EXPECT_EQ(ChoiceAfter(each.dialog, each.commands), each.choice) << each.commands;
}

// As when another number is typed over the one that is there.
TEST(StaveTypeDraft, StringsAndDrumsComeBackWithTheirLines) {
    StaveType guitar;
    guitar.Category = StaveType::Tab;
    guitar.SetStaveLines(6);
    const StaveType::Tuning tuning{72, 90, 100, 110, 118, 128}; // low D
    guitar.SetTuning(tuning, {});
    StaveTypeDraft strings(guitar);
    // With 0 and 4 lines there are fewer strings than tuned ones. Back at 6 the tuning must be
    // complete, so the draft has to remember more than the strings it shows at the moment.
    for (const int lines : {0, 4, 7, 6})
        strings.SetLines(lines);
    EXPECT_EQ(*strings.Get().GetTuning(), tuning);

    StaveType kit;
    kit.Category = StaveType::Percussion;
    kit.SetStaveLines(5);
    PitchMap sounds = *kit.GetPitchMap();
    // Room for places 0 to 12, as a sound goes to the last of them. This is a copy, and the kit
    // gets it by SetPitchMap further down.
    sounds.Resize(13, true);
    const auto add = [&](int place, uint8_t pitch) {
        DrumKitSound sound;
        sound.MIDIInputPitch = pitch;
        sounds.At(place).push_back(sound);
    };
    add(3, 70);
    add(12, 120);
    kit.SetPitchMap(sounds);
    StaveTypeDraft drums(kit);
    // No lines, few and many, and 5 again at the end. One draft goes through them in turn, so a
    // sound lost on the way would be missing from then on.
    for (const int lines : {1, 0, 12, 5}) {
        drums.SetLines(lines);
        const PitchMap& map = *drums.Get().GetPitchMap();
        for (const int place : {3, 12}) {
            // Places count from the end of the map, and its middle may move with the number of
            // lines. What has to stay is the distance: if the middle went from 6 to 9, the sound
            // of place 3 would be looked for at 6.
            const int now = place - sounds.GetCentralPosIndex() + map.GetCentralPosIndex();
            // Stops the test here, since the next line reads the first element.
            ASSERT_EQ(map.At(now).size(), 1u) << lines << " lines: as far from the middle";
            EXPECT_EQ(map.At(now)[0].MIDIInputPitch, sounds.At(place)[0].MIDIInputPitch);
        }
    }
}
