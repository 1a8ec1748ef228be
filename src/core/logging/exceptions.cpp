/*
 * Carries a message and the place of the throw. The message becomes bytes only at the first call
 * of what(), which keeps them in what_ until the object is assigned to or destroyed.
 */
#include "core/logging/exceptions.h"

#include <new>

#include "core/resources/res_id.h"
#include "core/text/text_buffer.h"

Exception::Exception(const String& message, int code, SourcePosition where)
    : InterruptException(code), message_(message), where_(where) {}

Exception::Exception(const ResId& message, int code, SourcePosition where)
    : Exception(String(message), code, where) {}

// what_ stays null in the copy, so that two objects never delete the same buffer.
Exception::Exception(const Exception& other)
    : InterruptException(other), message_(other.message_), where_(other.where_) {}

Exception& Exception::operator=(const Exception& other) {
    InterruptException::operator=(other);
    message_ = other.message_;
    where_ = other.where_;
    // The kept bytes belong to the old message.
    delete[] what_;
    what_ = nullptr;
    return *this;
}

Exception::~Exception() {
    delete[] what_;
}

const char* Exception::what() const noexcept {
    if (what_) return what_;
    // An exception that left this noexcept function would end the program.
    try {
        const Utf8Buffer text{TextRef(message_)};
        what_ = new char[text.Length() + 1];
        // The extra byte is the closing zero.
        memcpy(what_, text.Chars(), text.Length() + 1);
        return what_;
    } catch (const std::exception&) {
        return "";
    }
}

OutOfMemoryException::OutOfMemoryException(SourcePosition where)
    : Exception(u"Out of memory"_s, 0, where) {}

void InstallOutOfMemoryHandler() {
    std::set_new_handler([] { throw OutOfMemoryException(); });
}
