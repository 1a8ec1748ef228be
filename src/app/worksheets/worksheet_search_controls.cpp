/*
 * Carries the criteria of a search between the shared choices and the controls of a dialog. Fill
 * shows them, Clicked keeps the controls in line with each other, and Store takes them back; in
 * between, only the controls know what the user changed. A search goes by name or by use, and by
 * use it asks for completion and group, each with "any" or a choice of three boxes.
 */
#include "app/worksheets/worksheet_search_controls.h"

#include "app/worksheets/worksheet_wizard_choices.h"
#include "gui/dialogs/gui_dialog.h"

#include <algorithm>

namespace {

enum Control {
    kName = 1048,
    kCompletionTitle = 1071,
    kGroupTitle = 1074,
    kChosenGroup = 1078,
    kAnyGroup = 1082,
    kByUse = 1085,
    kChosenCompletion = 1087,
    kAnyCompletion = 1089,
    kByName = 1131,
    kNameTitle = 1142,
};

struct Choice {
    int box;
    bool WorksheetUses::*value;
};
// Each table must have three entries. Loops over both see plain pointers, which don't know a
// length, and so count to 3 themselves.
constexpr Choice kCompletion[] = {{10013, &WorksheetUses::atComputer},
                                  {1007, &WorksheetUses::onPaper},
                                  {1049, &WorksheetUses::performed}};
constexpr Choice kGroups[] = {{1010, &WorksheetUses::anySize},
                              {1018, &WorksheetUses::limitedSize},
                              {1052, &WorksheetUses::individual}};

} // namespace

void WorksheetSearchControls::Fill() {
    const WorksheetCriteria& criteria = choices_.criteria;
    dialog_.CheckButton(kByName, choices_.searchesByName);
    dialog_.CheckButton(kByUse, !choices_.searchesByName);
    dialog_.SetControlText(kName, choices_.name);
    dialog_.CheckButton(kAnyCompletion, criteria.anyCompletion);
    dialog_.CheckButton(kChosenCompletion, !criteria.anyCompletion);
    dialog_.CheckButton(kAnyGroup, criteria.anyGroup);
    dialog_.CheckButton(kChosenGroup, !criteria.anyGroup);
    for (const auto& choices : {kCompletion, kGroups})
        for (int i = 0; i < 3; ++i)
            dialog_.CheckButton(choices[i].box, criteria.uses.*choices[i].value);
    // Comes last, because it reads the buttons that were just set.
    Enable();
}

void WorksheetSearchControls::Enable() {
    const bool byName = dialog_.IsButtonChecked(kByName);
    dialog_.EnableControl(kName, byName);
    dialog_.EnableControl(kNameTitle, byName);
    for (const int id : {kCompletionTitle, kAnyCompletion, kChosenCompletion, kGroupTitle,
                         kAnyGroup, kChosenGroup})
        dialog_.EnableControl(id, !byName);
    // A box needs two things: a search by use, and the button that lets the user choose in its own
    // group.
    for (const Choice& choice : kCompletion)
        dialog_.EnableControl(choice.box, !byName && dialog_.IsButtonChecked(kChosenCompletion));
    for (const Choice& choice : kGroups)
        dialog_.EnableControl(choice.box, !byName && dialog_.IsButtonChecked(kChosenGroup));
}

void WorksheetSearchControls::Clicked(int id) {
    // One of each stays chosen.
    for (const auto& choices : {kCompletion, kGroups}) {
        const auto isIt = [&](const Choice& choice) { return choice.box == id; };
        const auto isChecked = [&](const Choice& choice) {
            return dialog_.IsButtonChecked(choice.box);
        };
        // When a click clears the last check of a table, the box is checked again. With none
        // checked, a search that isn't for "any" would match no worksheet.
        if (std::any_of(choices, choices + 3, isIt) && std::none_of(choices, choices + 3, isChecked))
            dialog_.CheckButton(id, true);
    }
    // The range takes in all buttons that switch others on or off, from 1078 to 1131. A new button
    // of that sort needs a number within it.
    if (id >= kChosenGroup && id <= kByName) Enable();
}

void WorksheetSearchControls::Store() {
    WorksheetCriteria& criteria = choices_.criteria;
    choices_.searchesByName = dialog_.IsButtonChecked(kByName);
    const String name = dialog_.GetControlText(kName);
    // Only what stands before the first dot counts, without spaces: "My Scales.v2" is stored as
    // "MyScales". Names that the library makes have no spaces either.
    const int dot = name.FindFirst(u'.');
    choices_.name = (dot < 0 ? name : name.First(dot)).RemoveWhiteSpace();
    criteria.anyCompletion = dialog_.IsButtonChecked(kAnyCompletion);
    criteria.anyGroup = dialog_.IsButtonChecked(kAnyGroup);
    // Boxes are stored even while they are disabled, so the user finds them as they were when he
    // goes back from "any".
    for (const auto& choices : {kCompletion, kGroups})
        for (int i = 0; i < 3; ++i)
            criteria.uses.*choices[i].value = dialog_.IsButtonChecked(choices[i].box);
}
