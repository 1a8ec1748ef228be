#pragma once

#include <exception>

#include "core/source_position.h"
#include "core/text/utf16_string.h"

// Ends what is going on, without an error to report. Base of all the program's exceptions, so catch
// the others first.
class InterruptException : public std::exception {
public:
    explicit InterruptException(int code = 0) : code_(code) {}
    int GetCode() const { return code_; }
    const char* what() const noexcept override { return "Interrupted"; }

private:
    int code_;
};

// An error with a message for the user. It remembers where it was thrown.
class Exception : public InterruptException {
public:
    explicit Exception(const String& message, int code = 0,
                       SourcePosition where = SourcePosition::Current());
    // The message is a text of the resource library.
    explicit Exception(const ResId& message, int code = 0,
                       SourcePosition where = SourcePosition::Current());
    Exception(const Exception& other);
    Exception& operator=(const Exception& other);
    ~Exception() override;

    const String& GetMessage() const { return message_; }
    SourcePosition GetPosition() const { return where_; }
    // The message in the system's code page.
    const char* what() const noexcept override;

private:
    String message_;
    SourcePosition where_;
    mutable char* what_ = nullptr; // made when asked for
};

// Thrown when memory runs out. Needs no memory itself.
class OutOfMemoryException : public Exception {
public:
    explicit OutOfMemoryException(SourcePosition where = SourcePosition::Current());
    const char* what() const noexcept override { return "Out of memory"; }
};
// Makes operator new throw OutOfMemoryException.
void InstallOutOfMemoryHandler();

class FileOpenWriteFailedException : public Exception {
public:
    using Exception::Exception;
};

class FileSaveFailedException : public Exception {
public:
    using Exception::Exception;
};

class CommonDialogException : public Exception {
public:
    using Exception::Exception;
};

// Thrown by the score model.
class MusicException : public Exception {
public:
    using Exception::Exception;
};
