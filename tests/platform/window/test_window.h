#pragma once

#include "platform/window.h"

#include <initializer_list>
#include <string>
#include <vector>

// A window whose messages a test records.
class TestWindow {
public:
    struct Message {
        UINT message;
        WPARAM wParam;
        LPARAM lParam;
    };

    // Where nothing else is said: a pop-up of 200 x 100 at (10, 20).
    explicit TestWindow(DWORD style = 0x90000000, HWND parent = nullptr,
                        RECT place = {10, 20, 210, 120}, UINT classStyle = 0, DWORD exStyle = 0);
    virtual ~TestWindow();
    TestWindow(const TestWindow&) = delete;
    TestWindow& operator=(const TestWindow&) = delete;

    HWND Handle() const { return window_; }
    operator HWND() const { return window_; }
    void Forget() { messages.clear(); }
    int Count(UINT message) const;
    const Message* First(UINT message) const; // null for none
    std::vector<UINT> Only(std::vector<UINT> wanted) const; // in the order of their coming

    std::vector<Message> messages;

protected:
    // Answers true when `result` is the answer, else the default procedure runs.
    virtual bool Handle(UINT, WPARAM, LPARAM, LRESULT&) { return false; }
    virtual LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT Receive(UINT message, WPARAM wParam, LPARAM lParam);

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    HWND window_ = nullptr;
};

// Runs the message loop until nothing is left to do; timers that are not due stay.
void PumpMessages();
// Runs commands as the control socket takes them, with the messages that follow from each.
void Drive(std::initializer_list<const char*> commands);
