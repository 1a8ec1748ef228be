#pragma once

#include "view/tools/tool.h"

#include <vector>

class Bar;
class Music;
class Note;
class NoteRest;
class Stave;
class StaveState;

// Enters notes and rests: where the user clicks, at the height of the click, with the value, voice,
// accidental and marks that the keypad shows. Notes that are typed take their settings from it too.
class NoteRestTool : public Tool {
public:
    NoteRestTool(const PartSelection& part, ToolOwner& owner, const Score& score);
    NoteRestTool(const NoteRestTool& other) = default;
    std::unique_ptr<Tool> Clone() const override { return std::make_unique<NoteRestTool>(*this); }
    // Null while another tool is chosen, or none.
    static NoteRestTool* GetChosen(const ToolOwner& owner);

    // Voice and note value of something that is selected.
    void StartFrom(const Item& item);

    Cursor* GetCursor() override;
    String GetPrompt(const Score* score) const override;
    bool StaysActive() const override;
    bool UsesNoteInputFocus() const override { return true; }
    bool IsNoteInputTool() const override { return true; }

    void OnScoreClick(const ToolClick& click, ToolResult& result) override;
    std::optional<FoundPlace> FindPlace(const ToolClick& click) const override;
    void Place(const ToolTarget& target, ToolResult& result) override;

    std::shared_ptr<Item> CreateItem() override;
    std::shared_ptr<Item> GetPreviewItem() override;
    void ResetForPart(const PartSelection& part) override;

    ItemCreateSpec GetSpec(int id) const override;
    void ApplySpec(const ItemCreateSpec& value) override;

    const NoteRest& GetModel() const;
    // What the keypad asks for.
    enum class Input { Note, Rest, BarRest };
    Input GetInput() const;
    static constexpr int kAccidentalOfKey = 6;
    void LeaveBarRests();
    int GetAccidental() const; // in quarter tones, or kAccidentalOfKey; 5 and -5: shown

    // What a click there would enter. Null: nothing.
    std::shared_ptr<Item> MakePreview(const FoundPlace& place, const StaveState& state) const;
    // A chord of one note, with everything that the keypad shows. Accidentals and ties are used up.
    std::shared_ptr<NoteRest> MakeChord(const Note& note, const StaveState& state);
    // Puts a rest into the stave, which ends with the bar at the latest, or one for the whole bar,
    // and selects it.
    void EnterRest(Stave& stave, const BarPlace& place, const EditContext& edit);
    void EnterBarRest(Stave& stave, int bar, const EditContext& edit);

    // How many tied chords a note is that was typed with the tool: nobody sees it in the music.
    void RememberTyped(const NoteRest& last, int pieces);
    std::optional<int> FindTypedPieces(const NoteRest& last) const;

private:
    bool FillsBar(const Music& music, const FoundPlace& place) const;
    void Snap(const ToolClick& click, FoundPlace& place) const;
    bool FreeString(const Bar& bar, int16_t position, int string, const EditContext& edit) const;
    void PlaceNote(const ToolTarget& target, Stave& stave, const NoteRest* under,
                   const EditContext& edit);
    void ApplyToBarRest(const ItemCreateSpec& value);
    void ApplyShortNotes(bool on);

    bool entersBarRests_ = false;
    bool showsAccidental_ = false; // a sharp or flat that the key has already
    bool clicked_ = false;
    ItemCreateSpec savedDuration_; // while grace notes are entered
    struct Typed {
        std::weak_ptr<const Item> last;
        int pieces;
    };
    std::vector<Typed> typed_;
};
