#pragma once

class ListViewControl;

class ListViewControlCallback {
public:
    virtual void OnListViewSelectionChanged(ListViewControl*) {}
    virtual void OnListViewDoubleClicked(ListViewControl*) {}
    virtual void OnListViewCustomEvent(ListViewControl*) {} // only special lists send it

protected:
    ~ListViewControlCallback() = default;
};
