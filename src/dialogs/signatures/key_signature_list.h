#pragma once

#include "dialogs/controls/style_list_control.h"
#include "gui/controls/list_view_control_callback.h"

// The keys from none to seven sharps, or to seven flats, with their names. The first of the flats
// is the open key, which is none at all.
class KeySigListControl : public StyleListControl {
public:
    static constexpr int kNoChoice = 8;
    // The names stand beside the keys, or, in narrow lists with high rows, above them.
    enum class Layout : bool { Usual, Large };

    KeySigListControl(EventWindow* dialog, ListViewControlCallback* callback, int id, Music& music,
                      bool isSharps, Layout layout = Layout::Usual);

    int GetChosenSharps() const; // flats are negative
    void SetMajor(bool isMajor);

private:
    void DrawEntry(MusicPainter& painter, int row, int width, int height) override;

    bool isSharps_;
    const Layout layout_;
    bool isMajor_ = true;
};

// The choice of a key in two lists. Only one of them has a selection.
class KeysignatureDialogsBase : public ListViewControlCallback {
public:
    int GetSharps() const { return sharps_; }
    bool IsOpenKey() const { return isOpenKey_; }
    bool IsMajor() const { return isMajor_; }

    void OnListViewSelectionChanged(ListViewControl* list) override;
    // The other list takes over, in the same row.
    void OnListViewSideArrow(ListViewControl* list) override;

protected:
    KeysignatureDialogsBase();
    ~KeysignatureDialogsBase();

    void MakeLists(EventWindow* dialog, int sharpsId, int flatsId, Music& music,
                   KeySigListControl::Layout layout = KeySigListControl::Layout::Usual);
    // Also for the next time.
    void SetMajor(bool isMajor);
    bool HasChoice() const { return sharps_ != KeySigListControl::kNoChoice; }

private:
    KeySigListControl& Other(const ListViewControl* list) const;
    void ReadChoice();

    std::unique_ptr<KeySigListControl> sharpKeys_;
    std::unique_ptr<KeySigListControl> flatKeys_;
    bool isOpenKey_ = false;
    bool isMajor_;
    bool isChoosing_ = false;
    int sharps_ = 0;
};
