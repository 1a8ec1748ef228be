/*
 * Gives definitions their identifiers and stores these after the fields of MusicStyle, but only in
 * formats that have identifiers; for others Read leaves the identifier alone, and a derived class
 * can set it.
 */
#include "score/housestyle/style_with_id.h"

#include "score/housestyle/style_id_stream.h"

void StyleWithId::MakeUserId(int32_t number) {
    const String prefix = IdPrefix();
    if (prefix.IsNotEmpty()) id_ = StyleId(prefix + UserIdSuffix(number));
}

void StyleWithId::MakeDerivedUserId(int32_t number) {
    String prefix = id_.GetCategory();
    // The dot keeps category and suffix apart; without a category the suffix alone is the
    // identifier.
    if (prefix.IsNotEmpty() && prefix.Last() != u'.') prefix += u'.';
    id_ = StyleId(prefix + UserIdSuffix(number));
}

void StyleWithId::Serialize(ScoreOutStream& stream) const {
    MusicStyle::Serialize(stream);
    if (!stream.HasStyleIds()) return;
    stream.Text(u"Id", id_.Text());
    stream.Bool(u"Compulsory", compulsory_);
    stream.SizedSection([] {});
}

void StyleWithId::Read(ScoreInStream& stream) {
    MusicStyle::Read(stream);
    if (!stream.HasStyleIds()) return;

    String id = id_.Text();
    stream.Text(u"Id", id);
    id_ = StyleId(id);
    stream.Bool(u"Compulsory", compulsory_);
    stream.SizedSection([] {});
}
