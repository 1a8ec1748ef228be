/*
 * Cuts texts to kLongestMessage and passes them to replaceable hooks, one that keeps the logs and
 * one that shows boxes. Exceptions are turned into text first and then take the same path. Both
 * hooks start out as functions of this file that print to standard error.
 */
#include "core/logging/errors.h"

#include <cstdio>

#include "core/text/text_buffer.h"

namespace {

void PrintToStandardError(const String& text) {
    const Utf8Buffer bytes{TextRef(text)};
    fprintf(stderr, "%s\n", bytes.Chars());
}

int PrintMessage(const String& text, const String&) {
    constexpr int kOk = 1;
    PrintToStandardError(text);
    return kOk;
}

void PrintLog(LogKind kind, const String& text, SourcePosition) {
    // Messages are left out because PrintMessage already prints them by default.
    if (kind == LogKind::Error || kind == LogKind::Assertion) PrintToStandardError(text);
}

// Not null at any time, as the setter puts PrintMessage back for null; callers need no check.
MessageBoxHook g_showBox = PrintMessage;
LogHook g_log = PrintLog;
// Unlike the other two hooks, this one may be null.
void (*g_afterAssertion)() = nullptr;

void Log(LogKind kind, const String& text, SourcePosition where) {
    g_log(kind, text.First(kLongestMessage), where);
}

} // namespace

void SetMessageBoxHook(MessageBoxHook hook) {
    g_showBox = hook ? hook : PrintMessage;
}
void SetLogHook(LogHook hook) {
    g_log = hook ? hook : PrintLog;
}

void SetAssertionHook(void (*hook)()) {
    g_afterAssertion = hook;
}

int ShowMessage(const String& text) {
    // Logged first, so the record is there even while a box waits for the user.
    Log(LogKind::Message, text, {});
    return g_showBox(text.First(kLongestMessage), u"Message"_s);
}

void ShowExceptionMessage(const std::exception& exception) {
    ShowMessage(String(exception.what(), -1));
}

void LogError(const String& text, SourcePosition where) {
    Log(LogKind::Error, text, where);
}

void ReportException(const std::exception& exception, SourcePosition where) {
    LogError(String(exception.what(), -1), where);
}

void LogAssertion(const String& text, SourcePosition where) {
    Log(LogKind::Assertion, text, where);
    if (g_afterAssertion) g_afterAssertion();
}

void LogText(const String& text) {
    Log(LogKind::Debug, text, {});
}
