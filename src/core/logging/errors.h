#pragma once

// Exceptions, messages to the user and the error log.
#include "core/logging/exceptions.h"
#include "core/text/format.h"

// Texts longer than this are cut before they are shown or logged.
inline constexpr int kLongestMessage = 5000;

// Shows a text as it stands in the box "Message", logs it, and answers the box's result.
int ShowMessage(const String& text);
template <typename First, typename... Rest>
int ShowMessage(FormatLiteral format, const First& first, const Rest&... rest) {
    return ShowMessage(FormatText(format, first, rest...));
}
void ShowExceptionMessage(const std::exception& exception);

// These write to the error log; the caller carries on.
void LogError(const String& text, SourcePosition where = SourcePosition::Current());
template <typename... Arguments>
void LogErrorf(FormatLiteral format, const Arguments&... arguments) {
    LogError(FormatText(format, arguments...), format.where);
}
void ReportException(const std::exception& exception,
                     SourcePosition where = SourcePosition::Current());
// The program's own mistake, with which it can go on: nobody but tests ends there.
void LogAssertion(const String& text, SourcePosition where = SourcePosition::Current());
// Writes to the debug log.
void LogText(const String& text);
template <typename... Arguments>
void LogFormatted(FormatLiteral format, const Arguments&... arguments) {
    LogText(FormatText(format, arguments...));
}

// Who shows message boxes and keeps the logs. Before they are set, messages and errors go to the
// standard error output, and a message's result is 1 (OK).
using MessageBoxHook = int (*)(const String& text, const String& caption);
void SetMessageBoxHook(MessageBoxHook hook);
enum class LogKind { Debug, Message, Error, Assertion };
using LogHook = void (*)(LogKind kind, const String& text, SourcePosition where);
void SetLogHook(LogHook hook);
// Called after an assertion was logged.
void SetAssertionHook(void (*hook)());
