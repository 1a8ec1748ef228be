/*
 * Lists the channels in a table, one row each, and edits a copy of the channel data that the
 * caller can read through GetChannels. BuildControls makes the columns and rows; the table then
 * fetches its texts through GetTableCellText, so a change in channels_ needs no more than a
 * repaint. Clicks in the first column and the buttons for all or none write to channels_ at once,
 * while the check box for chords is read in Accept.
 */
#include "dialogs/midi/xf_import_channels_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "score/instruments/default_instrument.h"
#include "texts/midi_options.h"

#include <algorithm>

namespace {

enum Control { kAll = 3, kJapaneseChords = 120, kNone = 1005 };
constexpr int kTable = 100; // made here
enum Column { kIsWanted = 1054, kChannel = 1055, kUse = 1056, kInstrument = 1057 };

// The table reports a column by its position in this array, and the Column value is looked up from
// there, so the order here can change without touching the code for the cells.
constexpr struct {
    int title;
    Column column;
    int width;
} kColumns[] = {{Texts::OpenColumn, kIsWanted, 60},
                {Texts::ChannelColumn, kChannel, 60},
                {Texts::UseColumn, kUse, 120},
                {Texts::InstrumentColumn, kInstrument, 120}};

} // namespace

XFImportChannelsDialog::XFImportChannelsDialog(GuiWindow* parent, const XFChannels& channels)
    : GuiDialog(ResId(1221_dialog), parent), channels_(channels) {}

void XFImportChannelsDialog::BuildControls() {
    constexpr int margin = 10;
    constexpr int below = 90;
    RECT area;
    GetClientRect(GetHandle(), &area);
    table_ = std::make_unique<TableViewControl>(this, this, kTable, margin, margin,
                                                area.right - 2 * margin, area.bottom - below);
    for (int i = 0; const auto& column : kColumns) {
        // Both calls must name the same column, so i goes up only in the second.
        table_->InsertColumn(i, TableViewControl::kNotEditable, ResId(column.title), column.column);
        table_->SetColumnWidth(i++, column.width);
    }
    for (int channel = 0; channel < XFChannels::kCount; ++channel)
        table_->AddRow(channel);
    CheckButton(kJapaneseChords, channels_.hasJapaneseChords);
    CentreOnParent();
}

// "Melody/Right hand"
String XFImportChannelsDialog::GetUse(int channel) const {
    const bool isMelody = std::ranges::find(channels_.melody, channel) != channels_.melody.end();
    String use = isMelody ? ResId(Texts::Melody).GetString() : String();
    // A channel with several uses gets them in the order of these calls, with a slash only where
    // something already stands before it. A channel with none gets an empty text.
    const auto add = [&](int hand, int text) {
        if (channel != hand) return;
        if (use.IsNotEmpty()) use += u"/";
        use += ResId(text).GetString();
    };
    add(channels_.rightHand, Texts::RightHand);
    add(channels_.leftHand, Texts::LeftHand);
    return use;
}

void XFImportChannelsDialog::GetTableCellText(intptr_t row, int column, String& text) {
    const int channel = static_cast<int>(row);
    const auto index = static_cast<size_t>(channel);
    const DefaultInstrument* const instrument = channels_.instruments[index];
    const int value = kColumns[column].column;
    // Without an instrument the channel reads as left out, whatever its flag says.
    if (value == kIsWanted)
        text = ResId(channels_.areWanted[index] && instrument ? Texts::ChannelIsOpened
                                                              : Texts::ChannelIsLeftOut);
    // Channels count from 0 in the data and from 1 on the screen: row 9 shows 10.
    if (value == kChannel) text = String(channel + 1);
    if (value == kUse) text = GetUse(channel);
    if (value != kInstrument || !instrument) return;
    text = instrument->GetDialogName().Trimmed();
    if (text.IsEmpty()) text = ResId(Texts::UnnamedInstrument);
}

void XFImportChannelsDialog::TableCellClicked(TableViewControl*, int column, int row) {
    // The tests for negative numbers must come first, since column is then used as an index.
    if (column < 0 || row < 0 || kColumns[column].column != kIsWanted) return;
    bool& isWanted = channels_.areWanted[static_cast<size_t>(row)];
    isWanted = !isWanted;
    InvalidateRect(table_->GetHandle(), nullptr, true);
}

void XFImportChannelsDialog::WantAll(bool areWanted) {
    channels_.areWanted.fill(areWanted);
    InvalidateRect(table_->GetHandle(), nullptr, true);
}

bool XFImportChannelsDialog::OnCommand(int id, int code, HWND control) {
    // The comparison is true for kAll and false for kNone, so one call serves both buttons.
    if (id == kAll || id == kNone) WantAll(id == kAll);
    return GuiDialog::OnCommand(id, code, control);
}

void XFImportChannelsDialog::Accept() {
    channels_.hasJapaneseChords = IsButtonChecked(kJapaneseChords);
    EndModal(true);
}
