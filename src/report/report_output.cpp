/*
 * Holds what the report tool shares: settings, clock, files and messages. ReportMessage formats a
 * line and, as the settings have it, shows it and gives it to a LogFile, which opens its file
 * through ReporterFallbackDumpFile. That function reports its failures with ReportMessage, so the
 * two can call each other. Names and lines take their time from g_time, which stands still until
 * ReportClock::Update is called.
 */
#include "report/report_output.h"

#include "core/files/disk_folder.h"
#include "core/settings/registry.h"
#include "core/text/os_text.h"
#include "platform/dialogs.h"

#include <cstdarg>
#include <cstdio>
#include <ctime>

#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr String kSettings = u"Software\\Vellomar Software\\VellomarDiagnostics\\CrashHandler\\"_s;
constexpr size_t kLongestMessage = 1024;

timespec TakeTime() {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    return now;
}

// Set at the start, so that messages before the first Update have a time too.
timespec g_time = TakeTime();

// Made with the first line.
class LogFile {
public:
    ~LogFile() {
        if (file_ >= 0) close(file_);
    }

    void Write(const std::string& line) {
        // Opening the log can fail and report that, which leads back here; without the flag this
        // would go on without end.
        if (isWriting_) return; // about the log file itself
        isWriting_ = true;
        if (file_ < 0) file_ = ReporterFallbackDumpFile(ReportFileKind::Log);
        if (file_ >= 0 && write(file_, line.data(), line.size()) < 0) {
            close(file_); // the next line may find room elsewhere
            file_ = -1;
        }
        isWriting_ = false;
    }

private:
    int file_ = -1;
    bool isWriting_ = false;
};

struct Output {
    bool isShown;
    bool isLogged;
    const char* stamp;
    const WChar* caption;
};

const Output& GetOutput(MessageKind kind) {
    // In the order of MessageKind, which is the index. Read with the first message and then kept,
    // so later changes of the settings don't count. Reading a setting must not report anything, as
    // that would come back here before the array is made.
    static const Output outputs[] = {
        {GetCrashHandlerSetting(u"ReportErrors", 0) != 0,
         GetCrashHandlerSetting(u"LogErrors", 1) != 0, "Error ", u"Report Tool Error"},
        {GetCrashHandlerSetting(u"ReportMessages", 0) != 0,
         GetCrashHandlerSetting(u"LogMessages", 1) != 0, "Log   ", u"Report Tool Log Message"}};
    return outputs[static_cast<int>(kind)];
}

} // namespace

bool ReadCrashHandlerSetting(const char16_t* name, uint32_t& value) {
    RegistryValue stored;
    // A value of another type counts as missing.
    if (!Registry::Of(RegistryRoot::LocalMachine).ReadValue(kSettings, name, stored) ||
        stored.type != RegistryValue::Type::Number)
        return false;
    value = stored.number;
    return true;
}

uint32_t GetCrashHandlerSetting(const char16_t* name, uint32_t fallback) {
    // The parameter is this function's own copy: a stored number replaces it, else it is returned
    // as it came.
    ReadCrashHandlerSetting(name, fallback);
    return fallback;
}

void ReportClock::Update() {
    g_time = TakeTime();
}

std::string ReportClock::Format(const char* pattern) {
    char text[64];
    tm local{};
    localtime_r(&g_time.tv_sec, &local);
    const size_t length = strftime(text, sizeof text, pattern, &local);
    // Goes on at the zero that strftime wrote; 45'678'901 ns become 045.
    snprintf(text + length, sizeof text - length, "%03ld", g_time.tv_nsec / 1'000'000);
    return text;
}

int CreateReportFile(const std::string& path) {
    // O_EXCL refuses a name that exists, be it a file or a link, so the old one goes first. If
    // another takes the name in between, open fails.
    unlink(path.c_str());
    return open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
}

int ReporterFallbackDumpFile(ReportFileKind kind, std::string* path) {
    // In the order of ReportFileKind, which is the index.
    constexpr const char* kPatterns[][2] = {{"Report Log ", ".txt"},
                                            {"Report Error ", ".dmp"},
                                            {"Report Warning ", ".dmp"},
                                            {"Report Info ", ".dmp"}};
    const auto& [start, end] = kPatterns[static_cast<int>(kind)];
    const std::string name = start + ReportClock::Format("%Y_%m_%d %H_%M_%S_") + end;
    const OsText temporary(DiskFolder::GetTemporaryFolder().GetPath());
    std::string tried;
    // The empty folder is the current one. The caller's path is set only when a file was made.
    for (const std::string& folder : {std::string(), std::string(temporary.Chars()) + "/"}) {
        tried = folder + name;
        const int file = CreateReportFile(tried);
        if (file < 0) continue;
        if (path) *path = tried;
        return file;
    }
    ReportMessage(MessageKind::Error, "ERROR: Could not create crash dump file %s", tried.c_str());
    return -1;
}

void ReportMessage(MessageKind kind, const char* format, ...) {
    const Output& output = GetOutput(kind);
    if (!output.isShown && !output.isLogged) return;
    char text[kLongestMessage];
    va_list values;
    va_start(values, format);
    // Cuts off what goes beyond 1023 characters.
    vsnprintf(text, sizeof text, format, values);
    va_end(values);

    if (output.isShown) MessageBox(nullptr, OsText::ToString(text).Chars(), output.caption, MB_OK);
    static LogFile log;
    if (output.isLogged)
        log.Write(output.stamp + ReportClock::Format("%H:%M:%S.") + ": " + text + "\r\n");
}
