#pragma once

// The numeric keypad has five pages: what its buttons do depends on the page that is shown.
class KeypadPages {
public:
    static constexpr int kPages = 5;
    static constexpr int kButtons = 18; // in the order of the commands Keypad0 to KeypadRightButton

    int GetPage() const { return page_; }
    void SetPage(int page); // any other number is ignored
    void ShowNextPage() { page_ = (page_ + 1) % kPages; }
    int GetCommand(int button) const { return GetCommand(page_, button); }
    static int GetCommand(int page, int button); // Command::None: the button is empty

private:
    int page_ = 0;
};
