/*
 * Turns compile errors into text, such as `Run:3:message near "token"`.
 */
#include "interpreter/sk_parse_exception.h"

String skCompileError::Describe() const {
    return methodName + u':' + String(line) + u':' + message + u" near \"" + token + u'"';
}

String skCompileErrorList::Describe() const {
    String text;
    // An empty explanation adds nothing, not even a blank line.
    for (const skCompileError& error : *this)
        text += error.Describe() + u'\n' +
                (error.explanation.IsEmpty() ? String() : error.explanation + u'\n');
    return text;
}
