/*
 * Asks for a name and writes a new shortcut set under it, either a copy of the present set or an
 * empty one. Typing and accepting clean the name with the same MakeFit, so OK is on just when
 * something usable is left. The caller reads the name and the kind of set after DoModal has
 * answered true.
 */
#include "app/preferences/new_command_set_dialog.h"

#include "commands/vellomar_command_set.h"
#include "components/shortcut_sets.h"
#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "core/tree/tree_node.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "texts/audio_export.h"
#include "texts/preferences.h"

namespace {

enum Control { kName = 1002, kCopies = 1003 };

// Nothing is left of a name that a file cannot have.
String MakeFit(String name) {
    MakeLegalFileName(name);
    name = name.Trimmed();
    // The dots are replaced for the test alone: ".." gives an empty name, while "v1.2" keeps its
    // dot.
    return name.Replace(u'.', u' ').Trimmed().IsEmpty() ? String() : name;
}

} // namespace

NewCommandSetDialog::NewCommandSetDialog(GuiWindow* parent, const VellomarCommandSet& current)
    : GuiDialog(ResId(1000_dialog), parent), current_(current) {}

void NewCommandSetDialog::BuildControls() {
    field_ = std::make_unique<EditControl>(this, this, kName);
    field_->SetText(String());
    CheckButton(kCopies, true);
    EnableControl(IDOK, false);
    CentreOnParent();
}

void NewCommandSetDialog::EditChanged(EditControl*) {
    EnableControl(IDOK, MakeFit(field_->GetText()).IsNotEmpty());
}

bool NewCommandSetDialog::Save(const String& name) const {
    VellomarCommandSet set;
    const TreeNode empty(u"Version", 2);
    set.Load(IsButtonChecked(kCopies) ? *current_.ToTreeNode() : empty, HouseStyle(), nullptr);
    set.SetName(name);
    return ShortcutSets().Save(set);
}

void NewCommandSetDialog::Accept() {
    const String name = MakeFit(field_->GetText());
    // Shows the name as it will be saved, before a question or message about it appears.
    field_->SetText(name);
    if (name.IsEmpty()) return;
    if (name.EqualsNoCase(VellomarCommandSet::DefaultSetName()))
        return ShowMessage(ResId(Texts::NameOfStandardSet).GetString());
    const String question = ResId(Texts::ReplaceCommandSet).GetString();
    constexpr UINT kind = MB_YESNO | MB_ICONQUESTION;
    if (ShortcutSets().Exists(name) && ShowMessageBox(GetHandle(), question, kind) != IDYES) return;
    if (!Save(name)) return ShowMessage(String(ResId(Texts::CannotCreate), name));
    // Reached after the file is written, so a failed attempt leaves both results as they were.
    name_ = name;
    isCopy_ = IsButtonChecked(kCopies);
    EndModal(true);
}
