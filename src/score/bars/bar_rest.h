#pragma once

#include "score/housestyle/music_symbol.h"
#include "score/notes/rhythm_item.h"

#include <cstdint>

class NoteEngraver;
class StaveType;
struct DrawRequest;

// The rest that fills a whole bar of one voice.
class BarRest : public RhythmItem {
public:
    // Numbers of the house style's symbols.
    static constexpr int16_t kOrdinarySymbol = MusicSymbol::SemibreveRest;
    static constexpr int kPausePart = 1; // of a selection: the pause over it
    static constexpr int kPauseKinds = 3;

    explicit BarRest(int duration = kWholeNote, uint8_t voice = 1);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<BarRest>(*this); }
    int TypeId() const override { return TypeCode::BarRest; }

    bool IsGraceNote() const override { return false; }
    int NoteCount() const override { return 0; }
    int GetDuration() const override { return duration_; }
    void SetDuration(int duration, const BarEditContext& context);

    int16_t GetSymbol() const { return symbol_; }
    // How many bars sound again when it is the sign for that, else 0. Each of the bars that they
    // fill has it. Such a bar never joins a multirest and keeps its stave visible.
    int GetRepeatedBars() const;
    static int16_t FindRepeatSymbol(int bars); // the ordinary one when there is no such sign
    void SetSymbol(int16_t symbol, const BarEditContext& context);
    const PartMap<bool>& CueSize() const { return cueSize_; }
    void SetCueSize(bool on, const BarEditContext& context);
    bool MakesStaveVisible(const PartSelection& part) const;
    void SetMakesStaveVisible(bool on, const BarEditContext& context);
    bool CannotBeInMultirest() const { return cannotBeInMultirest_; }

    bool CountsAsContent(const EditContext& edit) const override { return MakesStaveVisible(edit); }
    bool FollowsBarVisibility() const override { return GetRepeatedBars() == 0; }
    void TakeBarVisibility(bool visible, const BarEditContext& context) override {
        SetMakesStaveVisible(visible, context);
    }
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool, bool hidden,
                            int) const override {
        const bool mayJoin = !cannotBeInMultirest_ && GetRepeatedBars() == 0;
        return hidden || mayJoin ? 2 : 0;
    }
    bool CanShareBarWith(const Item& other) const override;
    bool CanBeAligned() const override { return false; }
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;

    // What the keypad can ask of it (bar_rest_properties.cpp). Durations and dots put a rest of
    // their own in its place.
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

    // Drawing (engraving/bar_rest_drawing.cpp).
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;
    // In the middle of the bar. It makes way for the notes that stand on the stave, if they are
    // given.
    void Draw(const DrawRequest& request, MusicPainter& painter, const Bar& bar,
              const StaveType* type, const NoteEngraver* notes = nullptr) const;
    // The 1 over it that parts can have, as over a multirest. A pause stands there instead.
    void DrawCount(MusicPainter& painter, const StaveState& state) const;
    // Several silent bars as one, between two places of the page.
    struct Multirest {
        int left;
        int right;
        int bars;
        bool isTacet = false;
    };
    // `type`: of the stave where the rest begins.
    void DrawMultirest(const Multirest& rest, MusicPainter& painter, const StaveType* type) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

    void MoveToVoice(uint8_t voice, const BarEditContext& context);

private:
    void ReplaceByRest(int duration, const BarEditContext& context);

    int16_t symbol_ = kOrdinarySymbol;
    int16_t duration_;
    PartMap<bool> makesStaveVisible_;
    PartMap<bool> cueSize_;
    bool cannotBeInMultirest_ = false;
};
