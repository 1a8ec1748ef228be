/*
 * Answers for a host with no user behind it: importing goes on, no paper is found, and progress is
 * accepted without being shown.
 */
#include "document/import/import_host.h"

#include "core/progress_callback.h"
#include "document/score.h"

namespace {

// Nobody looks on.
class QuietProgress : public ProgressCallback {
public:
    void SetRange(int, int) override {}
    bool SetPositionAndMessage(int, const String&) override { return true; }
    bool SetPosition(int) override { return true; }
    void SetStages(const std::vector<int>&) override {}
    bool Advance(int) override { return true; }
    void SetMessage(const String&) override {}
};

} // namespace

ImportHost& ImportHost::GetQuiet() {
    // One instance serves each request that names no host, so it must stay without state.
    static ImportHost quiet;
    return quiet;
}

bool ImportHost::AskGoOn(const String&, bool& asksAgain) {
    // One answer does for the rest of the file.
    asksAgain = false;
    return true;
}

std::unique_ptr<Score> ImportHost::LoadPaper(const String&) {
    return nullptr;
}

std::unique_ptr<ProgressCallback> ImportHost::ShowProgress(const String&) {
    return std::make_unique<QuietProgress>();
}
