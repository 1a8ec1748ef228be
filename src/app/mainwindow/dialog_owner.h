#pragma once

class GuiWindow;
class NotAgainMessages;
class String;

// The main window, as those know it who tell or ask the user something over it.
class DialogOwner {
public:
    virtual void ShowMessage(const String& text) = 0;
    virtual bool AskYesNo(const String& question) const = 0;
    virtual NotAgainMessages& GetNotAgainMessages() = 0;
    virtual GuiWindow& GetDialogParent() = 0;

protected:
    ~DialogOwner() = default;
};
