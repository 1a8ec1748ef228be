#pragma once

#include "core/text/utf16_string.h"
#include "graphics/gui_color.h"
#include "gui/key_code.h"
#include "layout/place_finder.h"
#include "score/items/item_create_spec.h"
#include "score/parts/part_selection.h"

#include <cstdint>
#include <memory>

class Cursor;
class EditContext;
class Editable;
class Item;
class Music;
class Score;
class ToolOwner;
struct BarPlace;
struct ScoreRect;

// A press of the mouse on a page of a view.
struct ToolClick {
    PartSelection part; // that the view shows
    Score& score;
    const Page& page;
    int pageIndex;
    int x; // on the page
    int y;
    int button; // a MouseButton
    KeyCode keys;
};

// Where a tool puts what it creates: under a click, or at the selection.
struct ToolTarget {
    PartSelection part;
    Score& score;
    FoundPlace place;
    uint8_t voices = kAllVoices;
    bool isClick = false;
};

// What a click created or met: a drag that follows at once moves it.
struct ToolResult {
    const Editable* item = nullptr;
    int itemPart = 0;
    bool mayMoveSideways = true;
};

// An editing mode of the views: the arrow, note input, or a tool that places one kind of object.
// The main window keeps the current one; the views ask it what clicks, keys and the keypad mean.
class Tool {
public:
    virtual ~Tool();
    virtual std::unique_ptr<Tool> Clone() const = 0;

    int GetCommand() const { return command_; } // the command that chooses the tool; -2: none
    const String& GetName() const { return name_; }
    // Null when it serves any score.
    const Score* GetScore() const { return score_; }
    // Its style is gone: it must not be used.
    bool IsInvalid() const { return isInvalid_; }

    // The one that it keeps, made when first asked for.
    virtual Cursor* GetCursor();
    // For the status bar; the score may be null.
    virtual String GetPrompt(const Score* score) const;

    // Clicks.
    virtual bool WorksDuringPlayback() const { return false; }
    virtual bool TakesAllButtons() const { return false; } // not only the left one
    virtual bool StaysActive() const { return false; }     // after a click
    virtual bool StaysWithModifier() const { return false; }
    virtual bool UsesNoteInputFocus() const { return false; }
    // Letters that are typed before the click are meant for its text.
    virtual bool AwaitsTyping() const { return false; }
    virtual void OnScoreClick(const ToolClick&, ToolResult&) {}
    virtual std::optional<FoundPlace> FindPlace(const ToolClick&) const { return std::nullopt; }
    virtual void Place(const ToolTarget&, ToolResult&) {}
    // At the selection: it goes to where the selected note begins.
    virtual bool BelongsToNote() const { return false; }

    // Tools that take a rectangle. One of them keeps it on the page.
    virtual bool IsRectangleTool() const { return false; }
    virtual bool ShowsGraphicRectangle() const { return false; }
    virtual GuiColor GetFeedbackColour() const { return 0x909090; }
    virtual void OnRectangle(const ScoreRect&) {}

    // What it would place; null for tools that place nothing.
    virtual std::shared_ptr<Item> CreateItem() { return nullptr; }
    virtual std::shared_ptr<Item> GetPreviewItem() { return nullptr; }
    virtual void ResetForPart(const PartSelection&) {} // another part is shown

    virtual bool IsArrowTool() const { return false; }
    virtual bool IsNoteInputTool() const { return false; }

    // The keypad and the properties window show and set what the tool will create.
    virtual ItemTypeSet GetAcceptedKinds() const;
    virtual ItemCreateSpec GetSpec(int id) const;
    virtual void ApplySpec(const ItemCreateSpec& value);
    uint8_t GetVoiceMask() const;

protected:
    Tool(const PartSelection& part, ToolOwner& owner, int command, const Score* score,
         const String& name);
    Tool(const Tool& other);
    Tool& operator=(const Tool&) = delete;

    ToolOwner& GetOwner() const { return owner_; }
    void SetInvalid() { isInvalid_ = true; }
    void KeepCursor(std::unique_ptr<Cursor> cursor);
    Cursor* GetKeptCursor() const { return cursor_.get(); }

    // The model of what the tool creates. Its properties are those of the tool.
    Item* GetPrototype() const { return prototype_.get(); }
    void SetPrototype(std::shared_ptr<Item> prototype) { prototype_ = std::move(prototype); }

    // The voice of the selection, else the one that was chosen last.
    void TakeVoiceFromSelection(const PartSelection& part);
    void ShowMessage(int textId) const;

private:
    void UpdateVoiceCursor();

    std::shared_ptr<Item> prototype_;
    std::unique_ptr<Cursor> cursor_;
    ToolOwner& owner_;
    const Score* score_;
    int command_;
    uint8_t voices_ = 1;
    bool isInvalid_ = false;
    String name_;
};

// After the selected note, where something placed at the selection goes.
BarPlace PlaceAfterSelectedNote(Music& music, const BarPlace& place, const EditContext& edit);
