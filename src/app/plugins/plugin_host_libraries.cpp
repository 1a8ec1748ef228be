// What plug-ins in C ask of the main window.

#include "app/files/import_dialogs.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/plugins/plugin_host.h"
#include "core/text/text_buffer.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/status_bar.h"
#include "gui/toolbar/gui_toolbar.h"
#include "plugins/scanned_instrument_record.h"
#include "score/instruments/default_instrument.h"

#include <algorithm>
#include <cstring>

namespace {

// Ends behind a whole letter when the text is too long.
void CopyName(const String& text, char (&field)[ScannedInstrumentRecord::kNameSize]) {
    // Bytes of the form 10xxxxxx continue a letter in UTF-8. If the first byte that no longer fits
    // is one of them, the cut moves back to where the letter starts. With "ü", C3 BC, and room for
    // C3 only, length steps back from BC to C3, and the letter is left out whole.
    const Utf8Buffer bytes(text);
    size_t length = std::min(bytes.Length(), sizeof field - 1);
    while (length > 0 && (bytes.Chars()[length] & 0xC0) == 0x80)
        --length;
    // Clears the whole field, so the name is terminated and nothing of a longer former name
    // remains behind it.
    std::memset(field, 0, sizeof field);
    std::memcpy(field, bytes.Chars(), length);
}

} // namespace

void PluginHost::PluginWindowDestroyed() {
    if (window_.IsMinimized()) return;
    const RECT client = window_.GetClientRectangle();
    // Reports the size that the window already has, so that the frame is laid out again without
    // the window that has gone.
    window_.OnSize(client.right, client.bottom);
    window_.Redraw(client, false);
}

GuiToolbar* PluginHost::GetPluginToolbar() {
    return dynamic_cast<GuiToolbar*>(window_.GetToolbar());
}

HWND PluginHost::GetMainWindowHandle() const {
    return window_.GetHandle();
}

HWND PluginHost::GetMDIClientHandle() const {
    return window_.GetClient()->GetHandle();
}

void PluginHost::SetStatusText(const String& text) {
    constexpr int pane = 1; // the first is for help
    if (StatusBar* const bar = window_.GetStatusBar()) bar->SetText(pane, text);
}

void PluginHost::AddResultsMessage(const String& score, const String& stave, int kind, int bar,
                                   int beat, const String& message) {
    windows_.AddResult(score, stave, kind, bar, beat, message);
}

// Libraries keep the program busy: nothing else paints it.
void PluginHost::UpdateResults() {
    windows_.UpdateResults();
}

void PluginHost::UpdateProgress() {
    // Lets the user press the stop button while a library is working and no script statement is
    // stepped. Outside a run there is no watch, and nothing happens.
    if (watch_) watch_->LetUserAct();
}

bool PluginHost::OpenScoreFile(const DiskFile& file, bool isTemporary) {
    return isTemporary ? window_.OpenUnsavedCopy(file) != nullptr : window_.OpenFile(file, true);
}

std::unique_ptr<ProgressDialog> PluginHost::CreateProgressDialog(const String& title) {
    return std::make_unique<ProgressDialog>(&window_, title, ProgressDialog::Cancelling::AtOnce);
}

bool PluginHost::ChooseTransposingInstruments(ScannedInstrumentRecord* records, int count) {
    std::vector<String> staves;
    for (int i = 0; i < count; ++i) {
        const char* const name = records[i].name;
        // The name may fill its field without a terminator, so the search for its end stops at the
        // size of the field.
        staves.push_back(
            String::FromUtf8(name, static_cast<int>(strnlen(name, sizeof records[i].name))));
    }
    const std::vector<const DefaultInstrument*> chosen =
        ImportDialogs(window_, window_.GetPreferences().updates).ChooseInstruments(staves);
    // There may be fewer instruments than staves, or more. With five records and three
    // instruments, records 0 to 2 are filled and the last two stay as they were.
    const size_t filled = std::min(chosen.size(), staves.size());
    for (size_t i = 0; i < filled; ++i) {
        const DefaultInstrument& instrument = *chosen[i];
        ScannedInstrumentRecord& record = records[i];
        CopyName(instrument.GetPlainFullName(), record.instrument);
        record.partDiatonic = instrument.partDiat;
        record.partChromatic = instrument.partChrom2;
        record.scoreDiatonic = instrument.scoreDiat;
        record.scoreChromatic = instrument.scoreChrom2;
        record.program = instrument.program;
    }
    // False means that nothing was chosen and no record was changed.
    return !chosen.empty();
}
