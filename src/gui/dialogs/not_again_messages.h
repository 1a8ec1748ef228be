#pragma once

#include "core/text/text.h"
#include "core/tree/tree_node.h"
#include "gui/managed_window.h"

#include <optional>

class GuiWindow;

// Messages and questions that the user can have enough of. The choices are kept in the preferences.
// A message goes by its key, which is the text itself when none is given.
class NotAgainMessages {
public:
    explicit NotAgainMessages(GuiWindow& owner) : owner_(owner) {}

    void Load(const TreeNode& preferences);
    void Store(TreeNode& preferences) const;

    void ShowNotAgainMessage(const String& text, const String& key = {});
    // A No is asked again each time, unless it is remembered too.
    bool AskYesNoNotAgain(const String& question, const String& key = {}, bool remembersNo = false);
    // Nothing once the user has had enough of the question, whatever the answer was.
    std::optional<ManagedWindow::Answer> AskUntilSilenced(const String& question);
    bool IsAnswerRemembered(const String& key) const { return answers_.FindChild(key) != nullptr; }

    void ResetNotAgainMessages(); // all are shown again
    bool HasNotAgainSettings() const { return messages_.ChildCount() + answers_.ChildCount() > 0; }

private:
    GuiWindow& owner_;
    TreeNode messages_{u"NotAgainMessages"}; // a child for each that is not shown any more
    TreeNode answers_{u"YesNoNotAgainMessages"};
};
