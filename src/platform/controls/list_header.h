#pragma once

#include <string>
#include <vector>

#include "platform/controls/control.h"

namespace platform {

enum class TextPlace : uint8_t;

struct ListColumn {
    std::u16string title;
    int width = 50;
    int format = 0; // an LVCFMT_ value
    int subItem = 0;

    TextPlace Place() const;
};

// SysHeader32: the titles above a list view, which owns the columns.
class ListHeader : public Control {
public:
    // What the user does with the titles.
    class Owner {
    public:
        virtual const std::vector<ListColumn>& Columns() const = 0;
        virtual void Resize(int column, int width) = 0;
        virtual void ClickTitle(int column) = 0;

    protected:
        ~Owner() = default;
    };

    void SetOwner(Owner* owner) { owner_ = owner; }
    void Refresh() { Redraw(); }
    int PreferredHeight() const;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    static constexpr int kNone = -1;

    int LeftOf(int column) const;
    int ColumnAt(int x) const;  // kNone behind the last
    int DividerAt(int x) const; // the column to the left of a divider near x
    bool Tell(int code, int column);
    void Press(int x);
    void Drag(int x);
    void Release(int x);
    void PaintTitle(HDC dc, const ListColumn& column, const RECT& place, bool isPressed) const;

    Owner* owner_ = nullptr;
    int sized_ = kNone;
    int pressed_ = kNone;
    bool isMoving_ = false; // HDN_BEGINDRAG was told
    int pressX_ = 0;
    int pressWidth_ = 0;
};

} // namespace platform
