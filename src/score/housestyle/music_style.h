#pragma once

#include "core/text/text.h"
#include "score/editable.h"

class StyleMapper;

// The base of every definition of the house style: it has a name that users see, and knows how many
// objects of the score use it. Copies start unused; assignment leaves the uses as they are.
class MusicStyle : public Editable {
public:
    MusicStyle() = default;
    explicit MusicStyle(const String& name) : name_(name) {}
    MusicStyle(const MusicStyle& other) : Editable(other), name_(other.name_) {}
    MusicStyle& operator=(const MusicStyle& other) {
        name_ = other.name_;
        return *this;
    }

    const String& GetName() const { return name_; }
    void SetName(const String& name) { name_ = name; }

    virtual bool IsInUse() const { return uses_ > 0; }
    int32_t UseCount() const { return uses_; }
    // For StyleRef.
    void AddUse() { ++uses_; }
    void DropUse() { --uses_; }

    // A definition that comes from another score refers to the new one's from now on.
    virtual void RemapStyles(const StyleMapper&) {}

    void Serialize(ScoreOutStream& stream) const override;
    virtual void Read(ScoreInStream& stream);

private:
    String name_;
    int32_t uses_ = 0;
};
