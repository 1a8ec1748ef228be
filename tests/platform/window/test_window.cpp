/*
 * Makes a real window and records the messages that reach it, so that tests can ask afterwards
 * what came and in which order. Procedure finds the object through a pointer in the window's extra
 * bytes and calls Receive, which records the message, offers it to the virtual Handle and lets
 * Default answer when Handle declines. Drive empties the message queue after each command, so the
 * effects of one are in place before the next.
 */
#include "platform/window/test_window.h"

#include "platform/display/control_commands.h"

#include <gtest/gtest.h>

#include <algorithm>

TestWindow::TestWindow(DWORD style, HWND parent, RECT place, UINT classStyle, DWORD exStyle) {
    std::u16string name = u"TestWindow";
    name += static_cast<WCHAR>(u'0' + classStyle);
    WNDCLASS record{};
    record.style = classStyle;
    record.lpfnWndProc = Procedure;
    record.cbWndExtra = sizeof(LONG_PTR);
    record.lpszClassName = name.c_str();
    // The class style is part of the name: style 0 gives TestWindow0, and a second window of that
    // style finds the class and skips registering.
    if (!GetClassInfo(nullptr, name.c_str(), &record)) RegisterClass(&record);
    window_ = CreateWindowEx(exStyle, name.c_str(), u"Test", style, place.left, place.top,
                             place.right - place.left, place.bottom - place.top, parent, nullptr,
                             nullptr, this);
}

TestWindow::~TestWindow() {
    if (!IsWindow(window_)) return;
    // Messages sent during destruction must not reach this object, whose derived part is already
    // gone. With the pointer cleared they go to DefWindowProc, unrecorded.
    SetWindowLong(window_, 0, 0);
    DestroyWindow(window_);
}

int TestWindow::Count(UINT wanted) const {
    return static_cast<int>(std::count_if(messages.begin(), messages.end(),
                                          [=](auto& m) { return m.message == wanted; }));
}

const TestWindow::Message* TestWindow::First(UINT wanted) const {
    auto found = std::find_if(messages.begin(), messages.end(),
                              [=](auto& one) { return one.message == wanted; });
    return found == messages.end() ? nullptr : &*found;
}

std::vector<UINT> TestWindow::Only(std::vector<UINT> wanted) const {
    std::vector<UINT> found;
    for (const Message& one : messages)
        if (std::count(wanted.begin(), wanted.end(), one.message)) found.push_back(one.message);
    return found;
}

LRESULT TestWindow::Default(UINT message, WPARAM wParam, LPARAM lParam) {
    return DefWindowProc(window_, message, wParam, lParam);
}

LRESULT TestWindow::Receive(UINT message, WPARAM wParam, LPARAM lParam) {
    // Recorded before handling, so messages sent by the handler stand after the one that caused
    // them.
    messages.push_back({message, wParam, lParam});
    LRESULT result = 0;
    return Handle(message, wParam, lParam, result) ? result : Default(message, wParam, lParam);
}

LRESULT TestWindow::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        auto* self =
            static_cast<TestWindow*>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams);
        // Set here because messages are handled before CreateWindowEx returns. The base
        // constructor is still running then, so overrides of Handle do not see the creation
        // messages.
        self->window_ = window;
        SetWindowLong(window, 0, reinterpret_cast<LONG_PTR>(self));
    }
    auto* self = reinterpret_cast<TestWindow*>(GetWindowLong(window, 0));
    return self ? self->Receive(message, wParam, lParam)
                : DefWindowProc(window, message, wParam, lParam);
}

void PumpMessages() {
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

void Drive(std::initializer_list<const char*> commands) {
    for (const char* command : commands) {
        std::string answer = platform::RunCommand(command);
        EXPECT_EQ(answer.substr(answer.size() - 3), "ok\n") << command;
        PumpMessages();
    }
}
