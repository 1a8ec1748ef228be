/*
 * Lets a dialog edit the default positions of text styles, line styles and other object types
 * through one interface. Each item copies its values when it is made, the setters change only that
 * copy, and Apply alone touches the score. Dropping the items without calling Apply therefore
 * discards the edits.
 */
#pragma once

#include "core/text/text.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/options/position_steps.h"

class HouseStyle;

// Something whose new objects have an ordinary place, with a copy of its values that is edited.
class DefaultPositionItem {
public:
    // Items are owned and deleted through pointers to this base.
    virtual ~DefaultPositionItem() = default;

    virtual String GetName() const = 0;
    virtual int GetTypeCode() const = 0; // of the objects whose steps it shows
    virtual EditableTypeOptions GetPosition() const = 0;
    // Replaces the whole position, so to change one value a caller gets the position, alters it
    // and sets it again.
    virtual void SetPosition(const EditableTypeOptions& position) = 0;
    // Null for items that are not text styles; callers have to check this or know the kind of
    // item.
    virtual TextStyle* GetTextStyle() { return nullptr; }
    virtual LineStyle* GetLineStyle() { return nullptr; }
    // Nothing when the copy is as the score has it. What was placed before stays, and counts as
    // unmoved.
    virtual void Apply(Music& music, const EditContext& edit) = 0;
};

class TextStylePositionItem : public DefaultPositionItem {
public:
    explicit TextStylePositionItem(const TextStyle& style) : copy_(style) {}

    String GetName() const override { return copy_.GetName(); }
    int GetTypeCode() const override;
    EditableTypeOptions GetPosition() const override { return copy_.GetDefaultPosition(); }
    void SetPosition(const EditableTypeOptions& position) override {
        copy_.SetDefaultPosition(position);
    }
    // Points into the item's own copy, so changes made through it also wait for Apply, and the
    // pointer is valid only as long as the item.
    TextStyle* GetTextStyle() override { return &copy_; }
    void Apply(Music& music, const EditContext& edit) override;

private:
    TextStyle copy_;
};

class LineStylePositionItem : public DefaultPositionItem {
public:
    explicit LineStylePositionItem(const LineStyle& style) : copy_(style) {}

    String GetName() const override { return copy_.GetName(); }
    int GetTypeCode() const override { return TypeCode::Line; }
    EditableTypeOptions GetPosition() const override { return copy_.TypeOptions; }
    // The offset of the right end is not part of TypeOptions and is edited through GetLineStyle.
    void SetPosition(const EditableTypeOptions& position) override { copy_.TypeOptions = position; }
    LineStyle* GetLineStyle() override { return &copy_; }
    void Apply(Music& music, const EditContext& edit) override;

private:
    LineStyle copy_;
};

// All objects of one type.
class EditablePositionItem : public DefaultPositionItem {
public:
    // The name is only for display; the type code is what Apply uses to find the position in the
    // rules.
    EditablePositionItem(int typeCode, String name, const EditableTypeOptions& position)
        : typeCode_(typeCode), name_(std::move(name)), position_(position) {}

    String GetName() const override { return name_; }
    int GetTypeCode() const override { return typeCode_; }
    EditableTypeOptions GetPosition() const override { return position_; }
    void SetPosition(const EditableTypeOptions& position) override { position_ = position; }
    void Apply(Music& music, const EditContext& edit) override;

private:
    const int typeCode_;
    const String name_;
    EditableTypeOptions position_;
};
