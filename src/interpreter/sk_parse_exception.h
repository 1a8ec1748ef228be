#pragma once

#include "core/logging/exceptions.h"

#include <vector>

// Where a method's text stops making sense.
struct skCompileError {
    int line; // from 0
    String methodName;
    String token; // the last word, number or text before it; empty behind a sign
    String message;
    String explanation; // a sentence for people; may be empty

    String Describe() const; // without the explanation
};

class skCompileErrorList : public std::vector<skCompileError> {
public:
    String Describe() const; // a line each, and one for its explanation
};

// The errors of a text that could not be compiled.
class skParseException : public Exception, public skCompileErrorList {
public:
    explicit skParseException(const skCompileErrorList& errors)
        : Exception(errors.Describe()), skCompileErrorList(errors) {}
};
