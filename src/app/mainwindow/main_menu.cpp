#include "app/mainwindow/main_menu.h"

#include "app/commands/command_table.h"
#include "app/commands/vellomar_command_set.h"
#include "app/mainwindow/recent_files.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "view/score_view.h"

namespace {

constexpr int kUndo = 105;
constexpr int kRedo = 106;

constexpr int kFileMenu = 0;
constexpr int kRecentFiles = 2; // in the File menu

// What needs a score.
constexpr int kScoreCommands[] = {
    7,    11,   14,   208,  25,   12,   18,   2831, 2823, 2824, 2825, 2826, 2779, 205,  2764,
    8,    37,   19,   2775, 24,   115,  116,  200,  120,  214,  215,  2777, 5,    1240, 29,
    207,  1736, 105,  106,  119,  118,  359,  112,  1704, 1706, 150,  192,  219,  73,   74,
    75,   77,   76,   78,   213,  158,  163,  212,  142,  1258, 175,  124,  250,  198,  114,
    156,  172,  211,  182,  151,  123,  148,  218,  358,  1707, 193,  194,  177,  184,  1711,
    1737, 357,  125,  247,  1758, 72,   157,  141,  195,  2774, 2815, 20,   1705, 140,  2768,
    2772, 2773, 2766, 2767, 2818, 2819, 2820, 2821, 2780, 185,  186,  206,  179,  162,  1703,
    160,  161,  187,  188,  986,  984,  985,  1757, 164,  165,  113,  171,  2822, 181,  178,
    149,  176,  183,  155,  1712, 1256, 1257, 1255, 153,  152,  1254, 170,  1598, 107,  1759,
    27,   28,   21,   2763, 2765, 2771, 2808, 0,    1,    2,    2809, 2810, 2811, 2812, 2813};

} // namespace

MainMenu::MainMenu(VellomarMainWindow& window)
    : GuiMenu(ResId(170_menu), &window), window_(window) {}

void MainMenu::CheckCommand(int command, bool isOn) {
    const int id = CommandTable::Get().GetId(command);
    if (!HasItem(id)) return;
    if (isOn)
        CheckItem(id);
    else
        UncheckItem(id);
}

void MainMenu::EnableCommand(int command, bool isOn) {
    const int id = CommandTable::Get().GetId(command);
    if (!HasItem(id)) return;
    if (isOn)
        EnableItem(id);
    else
        DisableItem(id);
}

void MainMenu::UpdateCommandStates() {
    const VellomarCommandSet& set = *window_.GetCommandSet();
    const bool hasScore = !window_.GetScores().IsEmpty();
    for (const int command : kScoreCommands)
        EnableCommand(command, hasScore);
    if (!set.IsDefaultSet())
        for (const auto& entry : set.GetEntries())
            if (!entry->IsEnabled()) EnableCommand(entry->GetCommand(), false);
    UpdateEditMenu();
}

void MainMenu::UpdateEditMenu() {
    const ScoreView* const view = window_.GetCurrentView();
    const auto newest = [](const TransactionStack& steps) {
        return steps.Newest() ? &steps.Newest()->GetName() : nullptr;
    };
    const EditHistory* const history = view ? &view->GetMusic().GetHistory() : nullptr;
    SetStepText(kUndo, 4018_text, history ? newest(history->UndoSteps()) : nullptr);
    SetStepText(kRedo, 4019_text, history ? newest(history->RedoSteps()) : nullptr);
}

void MainMenu::SetStepText(int command, int textId, const String* step) {
    const int id = CommandTable::Get().GetId(command);
    if (!HasItem(id)) return;
    String text = ResId(textId).GetString();
    if (step) text += u' ' + *step;
    SetItemText(id, text);
    ShowAcceleratorText(id, window_.GetCommandSet()->GetShortcutMap());
    EnableCommand(command, step != nullptr);
}

void MainMenu::UpdateRecentFiles(const RecentFiles& files) {
    GuiMenu* const fileMenu = GetSubMenuAt(kFileMenu, true);
    GuiMenu* const recent = fileMenu ? fileMenu->GetSubMenuAt(kRecentFiles) : nullptr;
    if (!recent) return;
    files.FillMenu(*recent);
    if (files.Count() > 0)
        fileMenu->EnableItemAt(kRecentFiles);
    else
        fileMenu->DisableItemAt(kRecentFiles);
}
