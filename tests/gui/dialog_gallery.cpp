/*
 * Fills dialog template 1 with control objects and reports user actions as text in control 80.
 * BuildControls creates the controls and their starting values; the handlers below it read the new
 * state, mostly from the control that called, and pass a short text to Tell. The template and
 * pictures come from the library that UseGalleryResources loads, so that has to happen before the
 * dialog is made. RunDialogGallery keeps this order and hands on the answer of the modal loop.
 */
#include "gui/dialog_gallery.h"

#include "core/logging/exceptions.h"
#include "gui/application/gui_framework.h"
#include "gui/controls/custom_slider.h"
#include "gui/controls/font_name_combo_box.h"
#include "gui/controls/font_size_combo_box.h"
#include "gui/controls/gui_check_box.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/gui_push_button.h"
#include "gui/controls/gui_radio_button.h"
#include "gui/controls/gui_scroll_bar.h"
#include "gui/controls/gui_track_bar.h"
#include "gui/controls/hot_key_control.h"
#include "gui/controls/image_static_control.h"
#include "gui/controls/int_edit_control.h"
#include "gui/controls/list_box_callback.h"
#include "gui/controls/list_view_control.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/controls/masked_edit_control.h"
#include "gui/controls/numeric_combo_box.h"
#include "gui/controls/progress_bar_control.h"
#include "gui/controls/slider_callback.h"
#include "gui/controls/spin_helper.h"
#include "gui/controls/tab_control.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/base.h"
#include "platform/dialogs.h"
#include "platform/keys.h"
#include "support/program_folder.h"

#include <cstdlib>
#include <memory>
#include <string>

namespace {

// Ids of controls in the dialog template. The driven tests address controls by the same numbers,
// partly inside command strings, so a changed id has to be changed there too.
enum Control {
    kName = 11,
    kBars = 13,
    kWidth = 16,
    kDigits = 19,
    kKey = 21,
    kRepeat = 30,
    kThrow = 32,
    kUp = 33,
    kClef = 36,
    kBeats = 37,
    kPoints = 38,
    kFont = 39,
    kKeySignature = 45,
    kInstruments = 50,
    kTable = 51,
    kTabs = 52,
    kVolume = 60,
    kScroll = 61,
    kProgress = 62,
    kBarPicture = 63,
    kHeard = 80,
    kPan = 81,
};

class Gallery : public GuiDialog,
                public EditControlCallback,
                public NumericComboBoxCallback,
                public ListBoxCallback,
                public ListViewControlCallback,
                public SliderCallback,
                public CustomSliderCallback,
                public ScrollbarCallback,
                public TabControlCallback,
                public HotKeyControlCallback {
public:
    Gallery() : GuiDialog(ResId(1)) {}

    void BuildControls() override {
        const EditMask digits(u"0123456789"_s);
        // A copy of the mask that limits the value as well as the characters. Typing 1x000 leaves
        // 100: the x is no digit, and the last 0 would make 1000.
        EditMask upTo100 = digits;
        upTo100.SetRange(1, 100);
        name_ = std::make_unique<EditControl>(this, this, kName);
        // Gets no callback object, so typing here is not told in control 80; a test has to read
        // control 13 itself.
        bars_ = std::make_unique<IntEditControl>(this, nullptr, kBars, 1, 99);
        // The arrows in control 14 step the number in control 13 and stop at its limits: from 98 a
        // click gives 99, and a further click leaves 99.
        barArrows_ = std::make_unique<SpinHelper>(this, 14, kBars, SpinHelper::Steps{1, 99, 0});
        widthArrows_ = std::make_unique<SpinHelper>(this, 17, kWidth, SpinHelper::Steps{0, 9, 10});
        digits_ = std::make_unique<MaskedEditControl>(this, nullptr, kDigits, upTo100);
        key_ = std::make_unique<HotKeyControl>(this, kKey, this);
        key_->SetHotKey(KeyCode('K' | KeyCode::kCtrl));
        repeat_ = std::make_unique<GuiCheckBox>(this, kRepeat);
        throw_ = std::make_unique<GuiPushButton>(this, kThrow);
        // This wrapper lasts for one statement and has no member, since nothing here asks the
        // button again.
        GuiRadioButton(this, kUp).SetChecked(true);

        // The entries end up as Alto, Bass, Treble, whatever order the loop adds them in. So the
        // starting entry is picked by its text and not by an index.
        clef_ = std::make_unique<GuiComboBox>(this, this, kClef);
        for (const WChar* clef : {u"Treble", u"Bass", u"Alto"})
            clef_->AddSorted(clef);
        clef_->SelectString(u"Treble");
        beats_ = std::make_unique<NumericComboBox>(this, this, kBeats, 1, 32);
        points_ = std::make_unique<FontSizeComboBox>(this, this, kPoints, u"0123456789"_s);
        points_->SelectString(u"12");
        font_ = std::make_unique<FontNameComboBox>(this, this, kFont);
        font_->SetSelection(0);
        keySignature_ = std::make_unique<GuiComboBox>(this, this, kKeySignature);

        instruments_ = std::make_unique<GuiListBox>(this, this, kInstruments);
        // Sorted too, so Flute comes second, after Cor anglais. The test that clicks 20 pixels
        // below the top of the list counts on that.
        for (const WChar* instrument : {u"Violin", u"Flute", u"Oboe", u"Cor anglais in F (alto)"})
            instruments_->AddStringSorted(instrument);
        table_ = std::make_unique<ListViewControl>(this, this, kTable);
        table_->SetColumns({{60, u"Stave", ListViewColumn::kLeft}, {20, u"Clef", 1}});
        for (int row = 0; row < 3; ++row) {
            table_->InsertItem(row, row);
            // Rows count from 0 but their texts from 1, so a click on "Stave 2" is told as "row
            // 1".
            table_->SetItemText(row, 0, u"Stave " + String(row + 1));
            // Takes the clefs from the combo box in sorted order: rows 0 to 2 get Alto, Bass and
            // Treble. clef_ must therefore be filled before this loop and have an entry for each
            // row.
            table_->SetItemText(row, 1, clef_->GetItemText(row));
        }
        tabs_ = std::make_unique<TabControl>(this, kTabs);
        tabs_->AddTabs({u"Notes", u"Text", u"Playback"});
        // Set after the tabs were added, so adding them cannot reach OnTabSelected.
        tabs_->SetCallback(this);

        volume_ = std::make_unique<GuiTrackBar>(this, kVolume, this);
        volume_->SetRange(0, 127);
        volume_->SetPosition(90);
        scroll_ = std::make_unique<GuiScrollBar>(this, kScroll, this);
        scroll_->SetRange(0, 100, 10);
        progress_ = std::make_unique<ProgressBarControl>(this, kProgress);
        // Both this limit and the position are above 65535, so they do not fit the 16-bit range
        // message of the common control. The bar stands at 130000 / 200000, or 65 percent.
        progress_->SetRange(0, 200000);
        progress_->SetPosition(130000);
        picture_ = std::make_unique<ImageStaticControl>(this, 410, 254, 120, 16, kBarPicture, 6);
        picture_->SetTexture(ResId(5));
        CustomSlider::Track track;
        track.place = {281, 276, 401, 294};
        track.thumbSize = 9;
        const SliderPictures pictures{ResId(4), {}, ResId(1), ResId(2), ResId(3)};
        pan_ = std::make_unique<CustomSlider>(this, this, kPan, track, 30, pictures, pictures);
        // Draws the thumb to 50 when it comes close. In the drag test a stop near the middle is
        // told as "pan 50", while one further right gives 91.
        pan_->SetSnap(50, 5);
    }

    // A click arrives with code 0. The exception leaves the handler uncaught, which lets a test
    // see that the dialog shows its message and goes on. The value given to EndModal becomes the
    // answer of DoModal.
    bool OnCommand(int id, int code, HWND) override {
        if (id == kThrow && code == 0) throw Exception(u"The dialog is out of tune.");
        if (id == IDOK) EndModal(true);
        if (id == IDCANCEL) EndModal(false);
        return false;
    }

private:
    // Replaces the whole text, so just the latest event can be read; a test has to look after each
    // input.
    void Tell(const String& what) { SetControlText(kHeard, what); }

    void EditChanged(EditControl* edit) override { Tell(u"typed " + edit->GetText()); }
    // Serves several combo boxes, and the text does not say which of them changed.
    void OnComboSelectionChanged(GuiComboBox* combo) override {
        Tell(u"chose " + combo->GetText());
    }
    // Gives the same answer for each text and leaves the number as it came, so this owner adds no
    // rule to the range of 1 to 32 given to the control.
    bool ValidateNumericText(GuiComboBox*, const String&, int&) override { return true; }
    void OnListSelectionChanged(GuiListBox* list) override {
        Tell(u"selected " + list->GetSelectedText());
    }
    void OnListViewSelectionChanged(ListViewControl* table) override {
        Tell(u"row " + String(table->GetSelectedIndex()));
    }
    void OnSliderMoved(GuiTrackBar* bar) override { Tell(u"volume " + String(bar->GetPosition())); }
    void OnSliderValueChanged(CustomSlider* slider) override {
        Tell(u"pan " + String(slider->GetValue()));
    }
    // The bar is moved here for a page down: a click beyond the thumb takes it from 0 to 10. For
    // other codes the position is told as it stands.
    void OnScrollBar(GuiScrollBar* bar, ScrollCode code, int) override {
        if (code == ScrollCode::PageDown) bar->SetPosition(bar->GetPosition() + 10);
        Tell(u"scrolled to " + String(bar->GetPosition()));
    }
    void OnTabSelected(int index) override { Tell(u"tab " + String(index)); }
    LRESULT OnHotKey(HotKeyControl* field, KeyCode key, int) override {
        // Shift, Control and Alt have codes up to VK_MENU and arrive before the key they modify.
        // Skipping them keeps the old setting until a whole combination such as Ctrl+Shift+F5
        // comes. Backspace, Tab and Enter lie below that limit as well.
        if (key.GetKey() > VK_MENU) field->SetHotKey(key);
        Tell(u"key " + field->GetHotKey().ToString());
        return 0;
    }

    // Empty until BuildControls has run. They are destroyed before the GuiDialog base, so the
    // parent they were given outlives them.
    std::unique_ptr<EditControl> name_;
    std::unique_ptr<IntEditControl> bars_;
    std::unique_ptr<SpinHelper> barArrows_, widthArrows_;
    std::unique_ptr<MaskedEditControl> digits_;
    std::unique_ptr<HotKeyControl> key_;
    std::unique_ptr<GuiCheckBox> repeat_;
    std::unique_ptr<GuiPushButton> throw_;
    std::unique_ptr<GuiComboBox> clef_, keySignature_;
    std::unique_ptr<NumericComboBox> beats_;
    std::unique_ptr<FontSizeComboBox> points_;
    std::unique_ptr<FontNameComboBox> font_;
    std::unique_ptr<GuiListBox> instruments_;
    std::unique_ptr<ListViewControl> table_;
    std::unique_ptr<TabControl> tabs_;
    std::unique_ptr<GuiTrackBar> volume_;
    std::unique_ptr<GuiScrollBar> scroll_;
    std::unique_ptr<ProgressBarControl> progress_;
    std::unique_ptr<ImageStaticControl> picture_;
    std::unique_ptr<CustomSlider> pan_;
};

} // namespace

void UseGalleryResources() {
    const std::string archive = ProgramFile("Resources/GuiTest.dll");
    // The static initializer runs the script at the first call, and later calls reuse its status.
    // The paths are relative, so the program has to start in the folder that holds tools and
    // tests. After a nonzero status no library is loaded.
    static const int failure =
        std::system(("tools/pack_resources.py tests/gui/data/resources " + archive).c_str());
    if (!failure) UseResourceLibrary(LoadLibrary(String::FromUtf8(archive.c_str()).Chars()));
}

bool RunDialogGallery() {
    StartGuiFramework();
    UseGalleryResources();
    String::SetAppName(u"Sample");
    return Gallery().DoModal();
}
