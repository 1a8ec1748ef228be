#pragma once

class ListViewControl;

class ListViewControlCallback {
public:
    virtual void OnListViewSelectionChanged(ListViewControl*) {}
    virtual void OnListViewDoubleClicked(ListViewControl*) {}
    virtual void OnListViewSideArrow(ListViewControl*) {} // the left or right key was released

protected:
    ~ListViewControlCallback() = default;
};
