/*
 * Holds what a running script needs around it: where messages go, how errors are raised, and how
 * far the stack may grow. Errors carry the method name and line that are current when they are
 * thrown.
 */
#include "interpreter/sk_interpreter_context.h"

#include "core/logging/errors.h"
#include "interpreter/sk_runtime_exception.h"

#include <pthread.h>

namespace {

// Left for what the objects of a script do.
constexpr uintptr_t kStackReserve = 2 << 20;

// Stacks grow downwards and the reported address is their lower end, so the limit lies above it. A
// stack of 8 MB keeps 2 MB free, one of 1 MB keeps half. If nothing can be learned, 0 lies below
// every frame.
uintptr_t LowestFrame() {
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes)) return 0;
    void* end = nullptr;
    size_t size = 0;
    pthread_attr_getstack(&attributes, &end, &size);
    pthread_attr_destroy(&attributes);
    return reinterpret_cast<uintptr_t>(end) + (size > 2 * kStackReserve ? kStackReserve : size / 2);
}

} // namespace

void skStatementStepper::ShowMessage(const String& text) {
    ::ShowMessage(text);
}

void skInterpreterContext::ShowMessage(const String& text) const {
    if (stepper)
        stepper->ShowMessage(text);
    else
        ::ShowMessage(text);
}

void skInterpreterContext::TraceHere(const String& text) const {
    Trace(methodName + u':' + String(line) + u": " + text + u'\n');
}

void skInterpreterContext::RaiseError(const String& message) const {
    throw skRuntimeException(line, message, methodName);
}

void skInterpreterContext::RaiseTooManyCalls() const {
    RaiseError(u"Too many nested calls\n"_s);
}

void skInterpreterContext::MeasureStack() {
    // Worked out once for each thread; later calls only copy it.
    thread_local const uintptr_t lowest = LowestFrame();
    lowestFrame = lowest;
}
