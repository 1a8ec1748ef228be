#pragma once

#include <memory>
#include <string>

namespace platform {

// How copies of the program find and reach each other: a lock and a socket in the user's runtime
// folder, or among the settings when there is none, named after an event. The system drops the lock
// when its program ends, however it ends.
class CopyLink {
public:
    // The answer to a question from another copy, given on a thread of its own.
    using Server = std::string (*)(const std::string& question);

    static std::unique_ptr<CopyLink> Open(const std::u16string& name, Server server); // null: taken
    static bool IsOpen(const std::u16string& name);
    // False when nobody answers in time.
    static bool Ask(const std::u16string& name, const std::string& question, std::string& answer,
                    unsigned milliseconds);
    ~CopyLink();
    CopyLink(const CopyLink&) = delete;
    CopyLink& operator=(const CopyLink&) = delete;

private:
    CopyLink(int lock, int listener) : lock_(lock), listener_(listener) {}

    int lock_;
    int listener_;
};

} // namespace platform
