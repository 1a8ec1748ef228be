#pragma once

#include "score/housestyle/music_style.h"
#include "score/housestyle/style_id.h"

// A definition that the rest of the score, and the program, refer to by an identifier.
class StyleWithId : public MusicStyle {
public:
    StyleWithId() = default;
    StyleWithId(const StyleId& id, const String& name) : MusicStyle(name), id_(id) {}

    const StyleId& GetId() const { return id_; }
    void SetId(const StyleId& id) { id_ = id; }
    // The program needs the entry: it cannot be deleted, and scores without it get it.
    bool IsCompulsory() const { return compulsory_; }
    void SetCompulsory(bool on) { compulsory_ = on; }

    // The start of the identifiers of users' entries of this kind; empty for kinds without them.
    virtual String IdPrefix() const { return String(); }
    // Gives the entry an identifier of its own kind.
    virtual void MakeUserId(int32_t number);
    // The same, derived from the identifier that the entry was copied with.
    void MakeDerivedUserId(int32_t number);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    StyleId id_;
    bool compulsory_ = false;
};
