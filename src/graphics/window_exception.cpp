/*
 * Turns the last system error into the text of an exception, which is either thrown or only
 * reported.
 */
#include "graphics/window_exception.h"

#include "core/logging/errors.h"
#include "platform/base.h"

namespace {

String WithSystemText(const String& message, DWORD error) {
    if (error == 0) return message;
    // Zeroed, so that the text stays empty when the system has none for this error.
    WChar text[256] = {};
    FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0,
                  text, 256, nullptr);
    return message + u" " + text;
}

} // namespace

WindowException::WindowException(const String& message, SourcePosition where)
    : Exception(WithSystemText(message, GetLastError()), static_cast<int>(GetLastError()), where) {
    ShowMessage(GetMessage());
}

void ReportWindowFailure(const String& message, SourcePosition where) {
    // Making the exception already shows the message, so only the log entry is left to do.
    LogError(WindowException(message, where).GetMessage(), where);
}
