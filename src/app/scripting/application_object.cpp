/*
 * Answers what scripts read, set and call on the program's object. Reads go through a table of
 * getters, and names not found there go to the base class. Setting has an effect on the few view
 * options that SetAttribute compares by name. Calls are offered to one group of methods after
 * another until one accepts. The first group, Methods, works on the state that lasts between
 * calls: the random seed, the start times of the stopwatches and the progress box. The other
 * groups get the window or its current view passed in.
 */
#include "app/scripting/application_object.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "app/plugins/plugin_host.h"
#include "app/scripting/application_methods.h"
#include "app/scripting/component_list_object.h"
#include "app/scripting/plugin_list_object.h"
#include "commands/command.h"
#include "core/system/system_version.h"
#include "gui/application/gui_timer.h"
#include "gui/application/module_version.h"
#include "gui/dialogs/progress_dialog.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_method_table.h"
#include "scripting/file_methods.h"

#include <unordered_map>

namespace {

constexpr int32_t kRandomBits = 0x7fff;

using Arguments = skRValueArray;
using Getter = bool (*)(VellomarMainWindow& window, skRValue& value);

// Options that a command switches.
template <int Command>
bool GetOption(VellomarMainWindow& window, skRValue& value) {
    // The result of FindOption is dereferenced unchecked, so Command has to be one for which
    // Preferences has an option.
    value = *window.GetPreferences().FindOption(Command, false);
    return true;
}

// ToggleOption flips the option, so it is called only when the value differs. Otherwise setting
// true twice would switch it off again.
template <int Command>
void SetOption(VellomarMainWindow& window, const skRValue& value) {
    if (*window.GetPreferences().FindOption(Command, false) != value.ToBool())
        window.ToggleOption(Command);
}

void SetNoteColours(VellomarMainWindow& window, const skRValue& value) {
    const auto& commands = Preferences::kNoteColourCommands;
    const int mode = value.ToInteger();
    // The mode is an index into the commands and shares its numbering with noteColours. Numbers
    // outside the list are ignored, which also keeps the array access below in range.
    const bool isKnown = mode >= 0 && mode < static_cast<int>(std::size(commands));
    if (isKnown && mode != static_cast<int>(window.GetViewOptions().noteColours))
        window.ToggleOption(commands[mode]);
}

// The map is built at the first call and shared by later ones. A Getter is a plain function
// pointer, so the lambdas cannot capture anything and get the window as an argument.
const std::unordered_map<String, Getter>& Getters() {
    static const std::unordered_map<String, Getter> getters = {
        {u"ActiveScore",
         [](VellomarMainWindow& window, skRValue& value) {
             const OpenScore* const score = window.GetCurrentScore();
             // Without a current score the script gets the number 0 instead of an object.
             value = score ? MakeScoreObject(window, score->GetScore()) : skRValue(0);
             return true;
         }},
        {u"ScoreCount",
         [](VellomarMainWindow& window, skRValue& value) {
             value = window.GetScores().Count();
             return true;
         }},
        {u"Playing",
         [](VellomarMainWindow& window, skRValue& value) {
             value = window.GetPlay().IsPlaying();
             return true;
         }},
        {u"ViewHighlights", GetOption<Command::Highlights>},
        {u"ViewNoteVelocities", GetOption<Command::LivePlaybackVelocities>},
        {u"ViewNoteColors",
         [](VellomarMainWindow& window, skRValue& value) {
             value = static_cast<int>(window.GetViewOptions().noteColours);
             return true;
         }},
        {u"DebugBuild",
         [](VellomarMainWindow&, skRValue& value) {
             value = false;
             return true;
         }},
        {u"IsBrisa",
         [](VellomarMainWindow&, skRValue& value) {
             value = false;
             return true;
         }},
        {u"OSVersionString",
         [](VellomarMainWindow&, skRValue& value) {
             value = GetSystemVersionText();
             return true;
         }},
        {u"PathSeparator",
         [](VellomarMainWindow&, skRValue& value) {
             value = u"/"_s;
             return true;
         }},
        {u"ProgramVersion",
         [](VellomarMainWindow&, skRValue& value) {
             value = GetModuleVersion(nullptr).GetNumber();
             return true;
         }},
        {u"Plugins",
         [](VellomarMainWindow& window, skRValue& value) {
             value = skRValue(
                 std::make_unique<PluginListObject>(window.GetPluginHost().GetPluginList()));
             return true;
         }},
        {u"HouseStyles",
         [](VellomarMainWindow&, skRValue& value) {
             value = skRValue(std::make_unique<ComponentListObject>(ComponentKind::HouseStyles));
             return true;
         }},
        {u"ManuscriptPapers",
         [](VellomarMainWindow&, skRValue& value) {
             value =
                 skRValue(std::make_unique<ComponentListObject>(ComponentKind::ManuscriptPaper));
             return true;
         }},
    };
    return getters;
}

} // namespace

// Those that keep something between the calls.
struct ApplicationObject::Methods {
    using Table = skMethodTable<ApplicationObject&>;

    static bool RandomNumber(ApplicationObject& self, const Arguments&, skRValue& result) {
        constexpr uint32_t factor = 13821;
        // The last number times the factor, cut to its lowest 15 bits: from 1 come 13821 and then
        // 15369. The product is taken unsigned, where overflow wraps, because signed overflow is
        // undefined.
        self.randomSeed_ =
            static_cast<int32_t>(static_cast<uint32_t>(self.randomSeed_) * factor) & kRandomBits;
        result = self.randomSeed_;
        return true;
    }
    static bool RandomSeedTime(ApplicationObject& self, const Arguments&, skRValue&) {
        self.randomSeed_ = SeedOfTheClock();
        return true;
    }
    static bool RandomSeed(ApplicationObject& self, const Arguments& arguments, skRValue&) {
        // Stored whole, though only the lowest 15 bits affect what RandomNumber makes of it: 1 and
        // 32769 start the same series.
        self.randomSeed_ = arguments[0].ToInteger();
        return true;
    }

    // Stopwatches count from 1.
    static bool ResetStopWatch(ApplicationObject& self, const Arguments& arguments, skRValue&) {
        constexpr int most = 1000000;
        const int number = arguments[0].ToInteger();
        // The vector grows to the number asked for, so the upper limit bounds the memory that one
        // call can take.
        if (number < 1 || number > most) return false;
        const auto index = static_cast<size_t>(number - 1);
        // Stopwatches skipped over by this growth hold 0, as if started when the clock stood at 0.
        if (index >= self.stopwatches_.size()) self.stopwatches_.resize(index + 1);
        self.stopwatches_[index] = PreciseTime();
        return true;
    }
    template <uint32_t Milliseconds>
    static bool GetElapsed(ApplicationObject& self, const Arguments& arguments, skRValue& result) {
        const int number = arguments[0].ToInteger();
        if (number < 1 || number > static_cast<int>(self.stopwatches_.size())) return false;
        // The unsigned difference stays right when the clock wraps: started at 0xFFFFFFF0 and read
        // at 0x10, it gives 32.
        const uint32_t elapsed = PreciseTime() - self.stopwatches_[static_cast<size_t>(number - 1)];
        // Fractions are cut off, so 1999 milliseconds are 1 second.
        result = static_cast<int32_t>(elapsed / Milliseconds);
        return true;
    }

    static bool CreateProgress(ApplicationObject& self, const Arguments& arguments, skRValue&) {
        // There is one progress box at a time. A second request succeeds, but the box keeps its
        // first title and range.
        if (self.progress_) return true;
        self.progress_ = std::make_unique<ProgressDialog>(&self.window_, arguments[0].ToString(),
                                                          ProgressDialog::Cancelling::AtOnce);
        self.progress_->SetRange(arguments[1].ToInteger(), arguments[2].ToInteger());
        return true;
    }
    static bool DestroyProgress(ApplicationObject& self, const Arguments&, skRValue&) {
        self.progress_.reset();
        return true;
    }
    static bool UpdateProgress(ApplicationObject& self, const Arguments& arguments,
                               skRValue& result) {
        // Without a box the result is left untouched and the call still succeeds.
        if (self.progress_)
            result = self.progress_->SetPositionAndMessage(arguments[0].ToInteger(),
                                                           arguments[1].ToString());
        return true;
    }

    static bool Debug(ApplicationObject&, const Arguments& arguments, skRValue&) {
        skInterpreter::GetCurrent()->Trace(arguments[0].ToString());
        return true;
    }

    // The clock counts milliseconds, so the seed changes every 10 of them. The mask keeps it
    // between 0 and 32767.
    static int32_t SeedOfTheClock() {
        return static_cast<int32_t>(PreciseTime() / 10) & kRandomBits;
    }
    static const Table& GetTable() {
        constexpr int any = Table::kAnyNumber;
        // The two numbers are the fewest and the most arguments a name accepts. The methods read
        // arguments by index without checking the count, so the lower number has to cover those
        // they use.
        static const Table table = {
            {u"RandomNumber", {0, 0, RandomNumber}},
            {u"RandomSeedTime", {0, any, RandomSeedTime}},
            {u"RandomSeed", {1, 1, RandomSeed}},
            {u"ResetStopWatch", {1, 1, ResetStopWatch}},
            {u"GetElapsedSeconds", {1, 1, GetElapsed<1000>}},
            {u"GetElapsedCentiSeconds", {1, 1, GetElapsed<10>}},
            {u"GetElapsedMilliSeconds", {1, 1, GetElapsed<1>}},
            {u"CreateProgressDialog", {3, 3, CreateProgress}},
            {u"DestroyProgressDialog", {0, any, DestroyProgress}},
            {u"UpdateProgressDialog", {2, 2, UpdateProgress}},
            {u"Debug", {1, 1, Debug}},
        };
        return table;
    }
};

ApplicationObject::ApplicationObject(VellomarMainWindow& window)
    : window_(window), randomSeed_(Methods::SeedOfTheClock()) {}

// Defined here, where ProgressDialog is a complete type. The header only declares it, and
// unique_ptr cannot delete an incomplete type.
ApplicationObject::~ApplicationObject() = default;

// The random seed and the stopwatches outlast a failed run.
void ApplicationObject::RunFailed() {
    progress_.reset();
}

bool ApplicationObject::GetAttribute(const String& name, const String& qualifier, skRValue& value) {
    const auto getter = Getters().find(name);
    if (getter == Getters().end()) return skExecutable::GetAttribute(name, qualifier, value);
    return getter->second(window_, value);
}

// Answers false, so that a name without an object in front becomes a variable of the script too.
bool ApplicationObject::SetAttribute(const String& name, const String&, const skRValue& value) {
    if (name == u"ViewHighlights")
        SetOption<Command::Highlights>(window_, value);
    else if (name == u"ViewNoteVelocities")
        SetOption<Command::LivePlaybackVelocities>(window_, value);
    else if (name == u"ViewNoteColors")
        SetNoteColours(window_, value);
    return false;
}

bool ApplicationObject::CallMethod(const String& name, const skRValueArray& arguments,
                                   skRValue& result) {
    // CallFileMethod gets this to ask before it changes a file. Emptying one is judged by
    // MayReplace, other changes by MayWrite.
    const auto mayWrite = [this](const DiskFile& file, FileChange change) {
        const ScoreSaver& saver = window_.GetSaver();
        return change == FileChange::Emptied ? saver.MayReplace(file) : saver.MayWrite(file);
    };
    // The first to answer true ends the search. False also stands for a known name that cannot be
    // carried out now, so such a call still passes through the later groups to the base class.
    return Methods::GetTable().Call(name, *this, arguments, result) ||
           CallScoreMethod(name, window_, arguments, result) ||
           CallViewMethod(name, window_.GetCurrentView(), arguments, result) ||
           CallDialogMethod(name, window_, arguments, result) ||
           CallWindowMethod(name, window_, arguments, result) ||
           CallColourMethod(name, window_, arguments, result) ||
           CallFileMethod(name, arguments, result, mayWrite) ||
           skExecutable::CallMethod(name, arguments, result);
}
