#pragma once

#include "dialogs/filter/filter_page.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_property_sheet.h"

#include <memory>

// What to look for, or what to select: kinds of objects, each with a page of criteria.
class FilterDialog : public GuiPropertySheet, public ListBoxCallback {
public:
    enum class Purpose { Find, Filter };

    // `pages` is empty and outlives the dialog, which fills it.
    FilterDialog(GuiWindow* parent, Purpose purpose, Music& music, PropertySheetPageList& pages,
                 FilterSettings& settings);
    ~FilterDialog() override;

    bool IsReversed() const { return isReversed_; } // what doesn't match is wanted

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;

protected:
    POINT GetPageAreaOrigin() override;

private:
    void OnListSelectionChanged(GuiListBox* list) override;
    void MakePages(PropertySheetPageList& pages);
    void ShowKinds(const FilterSettings& settings);
    void ShowKindPage(int kind);
    void KindClicked(int kind);
    int CountKinds() const;
    void EnableControls();
    void StoreVoices();
    void Reset();
    void Accept(bool isReversed);
    bool IsFinding() const { return purpose_ == Purpose::Find; }

    const Purpose purpose_;
    Music& music_;
    FilterSettings& settings_;
    PropertySheetPageList& list_;
    std::vector<std::unique_ptr<FilterPage>> pages_;
    std::unique_ptr<GuiListBox> kinds_;
    bool isReversed_ = false;
    bool wasReset_ = false;
};
