/*
 * Adds a file to the desktop's XML list of recently used files, or renews its times if it is
 * listed already. The list is handled as plain text: read whole, changed at one place and written
 * back whole. Everything outside that place is kept byte for byte, since other programs share the
 * list.
 */
#include "app/files/desktop_recent_files.h"

#include "core/files/disk_file.h"
#include "core/files/file_operations.h"
#include "core/files/standard_folders.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/text_buffer.h"
#include "texts/document.h"

#include <ctime>
#include <string>

namespace {

const std::string kListEnd = "</xbel>";
const std::string kEmptyList =
    "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
    "<xbel version=\"1.0\"\n"
    "      xmlns:bookmark=\"http://www.freedesktop.org/standards/desktop-bookmarks\"\n"
    "      xmlns:mime=\"http://www.freedesktop.org/standards/shared-mime-info\"\n"
    ">\n" +
    kListEnd + "\n";

std::string GetTimeNow() {
    const time_t now = time(nullptr);
    tm utc;
    char text[32];
    // The time is in UTC, as the Z says. It takes 20 characters and a terminator, and strftime
    // returns the length without the latter.
    return {text, strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", gmtime_r(&now, &utc))};
}

// The address is also the key by which an entry is found again, so a change in its escaping would
// lead to second entries for files already listed.
std::string GetAddress(const DiskFile& file) {
    const Utf8Buffer url(TextRef(file.GetUrl()));
    std::string address;
    for (const char unit : url)
        address += unit == '&' ? "&amp;" : unit == '\'' ? "&apos;" : std::string(1, unit);
    return address;
}

// The start is a tag without its closing bracket, to which the times are added here.
std::string MakeEntry(const std::string& start, const std::string& time, bool isScore) {
    const std::string type = isScore ? "application/x-vellomar-score" : "application/octet-stream";
    return "  " + start + " added=\"" + time + "\" modified=\"" + time + "\" visited=\"" + time +
           "\">\n"
           "    <info>\n"
           "      <metadata owner=\"http://freedesktop.org\">\n"
           "        <mime:mime-type type=\"" +
           type +
           "\"/>\n"
           "        <bookmark:applications>\n"
           "          <bookmark:application name=\"Vellomar\" exec=\"&apos;vellomar %u&apos;\""
           " modified=\"" +
           time +
           "\" count=\"1\"/>\n"
           "        </bookmark:applications>\n"
           "      </metadata>\n"
           "    </info>\n"
           "  </bookmark>\n";
}

void SetAttribute(std::string& tag, const std::string& name, const std::string& value) {
    // The leading space keeps the search from matching the end of a longer attribute name. A tag
    // without the attribute stays as it is.
    const std::string start = " " + name + "=\"";
    const size_t at = tag.find(start);
    if (at == tag.npos) return;
    const size_t from = at + start.size();
    tag.replace(from, tag.find('"', from) - from, value);
}

} // namespace

// Other programs write there too: what they say of their files, and of this one, stays.
void AddToDesktopRecentFiles(const DiskFile& file) {
    const String path = UserDataFolder() + u"/recently-used.xbel";
    TextBuffer bytes;
    if (!ReadFileBytes(path, bytes) && DiskFile(path).Exists()) return; // all in it would be lost
    // A list that is missing or empty begins with this frame.
    std::string list = kEmptyList;
    if (bytes.Length() > 0) list = {bytes.Chars(), bytes.Length()};
    const size_t end = list.rfind(kListEnd);
    if (end == list.npos) return; // nobody knows what that is

    const std::string time = GetTimeNow();
    // The closing quote belongs to the search: without it, an address would also match a longer
    // one that begins with it.
    const std::string start = "<bookmark href=\"" + GetAddress(file) + "\"";
    const size_t known = list.find(start);
    if (known == list.npos) {
        const bool isScore =
            file.GetExtension().EqualsNoCase(ResId(Texts::ScoreExtension).GetString());
        list.insert(end, MakeEntry(start, time, isScore));
    } else {
        // Only the opening tag is cut out, so the times of the applications inside the entry stay,
        // as does the time when it was added.
        const size_t length = list.find('>', known) - known;
        std::string tag = list.substr(known, length);
        SetAttribute(tag, "modified", time);
        SetAttribute(tag, "visited", time);
        list.replace(known, length, tag);
    }
    ReplaceFileContents(path, list.data(), list.size());
}
