/*
 * Maps commands to web addresses held in the text resources and tells which commands have none.
 * GetAddress is the single place that looks them up; GetMissing asks it for every command in the
 * table, and IsMissing searches that result. An empty string stands for a missing page throughout.
 */
#include "app/mainwindow/makers_pages.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/system/program_version.h"
#include "texts/web_addresses.h"

#include <algorithm>
#include <iterator>
#include <string>

namespace {

struct Page {
    int command;
    int address;
};
constexpr Page kPages[] = {
    {Command::WebSite, Texts::AddressOfWebSite},
    {Command::HelpCentre, Texts::AddressOfHelpCentre},
    {Command::TutorialsOnTheWeb, Texts::AddressOfTutorials},
    {Command::OnlineSupport, Texts::AddressOfSupport},
    {Command::TeachersResources, Texts::AddressForTeachers},
    {Command::ShareScoresOnline, Texts::AddressOfSharing},
    {Command::SaveAsWebPage, Texts::AddressOfSharedScores},
    {Command::News, Texts::AddressOfNews},
    {Command::OrderOnline, Texts::AddressOfShop},
    {Command::CheckForUpdates, Texts::AddressOfUpdates},
};

// The page reads its values from the end.
String Reversed(std::string value) {
    // Turns the characters round: 6203 becomes 3026, and windows becomes swodniw.
    std::ranges::reverse(value);
    return String(value.c_str());
}

String GetUpdateQuery() {
    return u"?version=" + Reversed(std::to_string(ProgramVersion::Number)) + u"&platform=" +
           Reversed("windows");
}

} // namespace

String MakersPages::GetAddress(int command) {
    const Page* const page = std::ranges::find(kPages, command, &Page::command);
    // A command outside the table gets an empty address but does not appear in GetMissing.
    if (page == std::end(kPages)) return String();
    const String address = ResId(page->address).GetString();
    // The query is left off an empty address: with it, the string would no longer be empty and the
    // page would not count as missing.
    const bool hasQuery = command == Command::CheckForUpdates && address.IsNotEmpty();
    return hasQuery ? address + GetUpdateQuery() : address;
}

std::vector<int> MakersPages::GetMissing() {
    std::vector<int> commands;
    for (const Page& page : kPages)
        if (GetAddress(page.command).IsEmpty()) commands.push_back(page.command);
    return commands;
}

bool MakersPages::IsMissing(int command) {
    const std::vector<int> missing = GetMissing();
    return std::ranges::find(missing, command) != missing.end();
}
