/*
 * Compiles the source of script methods and runs it. RunMethod checks call depth and stack, gets
 * the syntax tree from Compile, and hands it to a skMethodRun together with the shared context.
 * That context carries the current method name and line, which RunMethod sets aside for a nested
 * call and puts back after it.
 */
#include "interpreter/sk_interpreter.h"

#include "interpreter/sk_method_run.h"
#include "interpreter/sk_parser.h"
#include "interpreter/sk_rvalue_array.h"

#include <csignal>

namespace {

constexpr int kDeepestCall = 1000;
constexpr size_t kMostCompiled = 5000; // then all are dropped: typed lines come but once

// Counts a call for as long as it lives. As a destructor does the counting down, the depth is
// right again even when an exception ends the run.
class CallDepth {
public:
    explicit CallDepth(int& depth) : depth_(depth) { ++depth_; }
    ~CallDepth() { --depth_; }
    CallDepth(const CallDepth&) = delete;
    CallDepth& operator=(const CallDepth&) = delete;

private:
    int& depth_;
};

// Without a debugger nobody hears the signal, and the program goes on.
void BreakIntoDebugger() {
    struct sigaction ignore {
    }, before{};
    // Ignored only for the moment of the raise; the former handling is put back right after it.
    ignore.sa_handler = SIG_IGN;
    sigaction(SIGTRAP, &ignore, &before);
    raise(SIGTRAP);
    sigaction(SIGTRAP, &before, nullptr);
}

} // namespace

skInterpreter* skInterpreter::current_ = nullptr;

skInterpreter::skInterpreter() {
    SetGlobal(u"Interpreter"_s, skRValue::Borrow(this));
}

skInterpreter::~skInterpreter() {
    // Another interpreter may have become the current one, and that must stay.
    if (current_ == this) current_ = nullptr;
}

bool skInterpreter::SetAttribute(const String& name, const String&, const skRValue& value) {
    if (name == u"tracing")
        context_.isTracing = value.ToBool();
    else if (name == u"debugBreak")
        BreakIntoDebugger();
    else
        return false;
    return true;
}

std::shared_ptr<const skMethodNode> skInterpreter::Compile(const String& methodName,
                                                           const String& source) {
    // The text alone is the key, so methods with equal source share one tree.
    const auto known = compiled_.find(source);
    if (known != compiled_.end()) return known->second;
    std::shared_ptr<const skMethodNode> method = skParser(methodName, source).Parse();
    // Runs that are under way hold their own reference, so their trees outlive the clearing.
    if (compiled_.size() >= kMostCompiled) compiled_.clear();
    compiled_.emplace(source, method);
    return method;
}

void skInterpreter::RunMethod(const String& fullName, skExecutable* self, const String& source,
                              const skRValueArray& arguments, skRValue& result,
                              std::shared_ptr<const skMethodNode>* compiled) {
    // Only the outermost call measures, as nested ones run on the same stack.
    if (context_.callDepth == 0) context_.MeasureStack();
    // With 1000 calls active, the next one is refused.
    if (context_.callDepth >= kDeepestCall) context_.RaiseTooManyCalls();
    context_.CheckStack();
    // This reference keeps the tree alive during the run, even if a nested call empties the cache.
    std::shared_ptr<const skMethodNode> method = Compile(fullName, source);

    const String outerName = context_.methodName;
    const int outerLine = context_.line;
    context_.methodName = fullName;
    {
        const CallDepth depth(context_.callDepth);
        skMethodRun(context_, *method, self, result).Run(arguments);
    }
    // An error leaves them as they were when it happened.
    context_.methodName = outerName;
    context_.line = outerLine;
    // Reached only when the run ended without an exception.
    if (compiled) *compiled = std::move(method);
}
