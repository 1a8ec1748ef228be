#pragma once

#include "interpreter/vellomar_executable.h"
#include "scripting/script_place.h"

#include <optional>

struct ScriptNames;

// A score as scripts hold it, or a stave, a bar, an item or a note of it, or what is selected. It
// keeps nothing alive: an object that left its score ends the run that asks for it.
class EditableScriptObject : public VellomarExecutable {
public:
    static constexpr int kObjectKind = 10;

    explicit EditableScriptObject(std::shared_ptr<ScriptScore> owner);
    EditableScriptObject(std::shared_ptr<ScriptScore> owner, StaveBase& stave);
    EditableScriptObject(std::shared_ptr<ScriptScore> owner, Bar& bar);
    EditableScriptObject(std::shared_ptr<ScriptScore> owner, const std::shared_ptr<Item>& item,
                         int note = ScriptPlace::kNoNote);
    static std::unique_ptr<EditableScriptObject> OfSelection(std::shared_ptr<ScriptScore> owner);
    static std::unique_ptr<EditableScriptObject> OfRules(std::shared_ptr<ScriptScore> owner);

    // Null for other objects.
    static EditableScriptObject* From(skExecutable* object);

    // Throws a skRuntimeException when it is gone.
    ScriptPlace GetPlace() const;

    int GetObjectKind() const override { return kObjectKind; }
    bool ToBool() const override;
    bool SetAttribute(const String& name, const String& qualifier, const skRValue& value) override;
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool GetArrayMember(const skRValue& index, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
    std::unique_ptr<skExecutableIterator> CreateIterator() override;
    std::unique_ptr<skExecutableIterator> CreateTypedIterator(const String& type) override;

private:
    enum class Kind : uint8_t { Score, Selection, Rules, SystemStave, Stave, Bar, Item };

    const ScriptNames& GetNames(const ScriptPlace& place) const;

    std::shared_ptr<ScriptScore> owner_;
    Kind kind_;
    int note_ = ScriptPlace::kNoNote;
    std::weak_ptr<StaveBase> stave_;
    std::weak_ptr<Bar> bar_;
    std::weak_ptr<Item> item_;
};
