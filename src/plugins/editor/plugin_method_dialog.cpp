#include "plugins/editor/plugin_method_dialog.h"

#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_parse_exception.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/editor/code_field.h"
#include "plugins/editor/method_text.h"
#include "texts/plugin_dialogs.h"

namespace {

enum Control { kName = 100, kParameters = 101, kBody = 102, kCheck = 103 };
constexpr int kMoveToLastPlace = 1000; // posted to the dialog itself

} // namespace

RECT PluginMethodDialog::lastPlace{};

PluginMethodDialog::PluginMethodDialog(EditPluginDialog& owner, TreeNode& members,
                                       const String& name, int line)
    : PluginMemberDialog(ResId(870_dialog), owner, members, name), line_(line) {}

PluginMethodDialog::~PluginMethodDialog() = default;

bool PluginMethodDialog::OnInitDialog() {
    BuildControls();
    body_->SetFocus();
    return false;
}

void PluginMethodDialog::BuildControls() {
    const MethodText text = MethodText::FromStored(GetMember().Value());
    SetControlText(kName, GetMember().Label());
    SetControlText(kParameters, text.parameters);
    body_ = std::make_unique<CodeField>(this, kBody);
    body_->SetText(text.body);
    body_->SelectLine(line_, false);
    shownText_ = ComposeText();

    // Once it shows: a modal dialog is centred before.
    PostMessage(GetHandle(), WM_COMMAND, kMoveToLastPlace, 0);
    layout_.emplace(*this);
    layout_->Add(kParameters, DialogLayout::kGrowsRight);
    layout_->Add(kBody, DialogLayout::kGrowsRight | DialogLayout::kGrowsDown);
    layout_->Add(kCheck, DialogLayout::kMovesDown);
    for (const int button : {IDOK, IDCANCEL})
        layout_->Add(button, DialogLayout::kMovesRight | DialogLayout::kMovesDown);
}

// --- Its place

void PluginMethodDialog::OnSize(int, int) {
    if (layout_) layout_->Arrange();
}

void PluginMethodDialog::OnExitSizeMove() {
    lastPlace = GetScreenRectangle();
}

void PluginMethodDialog::MoveToLastPlace() {
    if (lastPlace.right <= lastPlace.left) return;
    SetSize(lastPlace.right - lastPlace.left, lastPlace.bottom - lastPlace.top);
    MoveWithinWorkArea(lastPlace.left, lastPlace.top);
}

// --- Its text

String PluginMethodDialog::ComposeText() const {
    return MethodText{.parameters = GetControlText(kParameters), .body = body_->GetLines()}
        .ToStored();
}

bool PluginMethodDialog::IsRenamed() const {
    const String name = GetControlText(kName).Trimmed();
    return name.IsNotEmpty() && name != GetMember().Label();
}

bool PluginMethodDialog::IsChanged() const {
    return IsRenamed() || ComposeText() != shownText_;
}

bool PluginMethodDialog::Store() {
    if (!IsChanged() && !IsNew()) return true; // it stays as it was written
    if (IsRenamed()) GetMember().SetLabel(GetControlText(kName).Trimmed());
    shownText_ = ComposeText();
    GetMember().SetValue(shownText_);
    StoreMember();
    return true;
}

bool PluginMethodDialog::ShowMethod(const String& name, int line) {
    if (GetMember().Label() != name) return false;
    SetForegroundWindow(GetHandle());
    body_->SelectLine(line);
    body_->SetFocus();
    return true;
}

bool PluginMethodDialog::OnCommand(int id, int code, HWND control) {
    if (id == kCheck) {
        CheckSyntax();
        return true;
    }
    if (id == kMoveToLastPlace) {
        MoveToLastPlace();
        return true;
    }
    return PluginMemberDialog::OnCommand(id, code, control);
}

void PluginMethodDialog::CheckSyntax() {
    try {
        skInterpreter::GetCurrent()->Compile(GetMember().Label(), ComposeText());
        ShowMessage(ResId(Texts::MethodIsCorrect).GetString());
    } catch (const skParseException& errors) {
        const skCompileError& error = errors.front();
        ShowMessage(error.message + ResId(Texts::AtLine).GetString() + String(error.line) + u"\n(" +
                    error.token + u")" +
                    (error.explanation.IsEmpty() ? String() : u"\n" + error.explanation));
        body_->SelectLine(error.line - 1);
        body_->SetFocus();
    }
}
