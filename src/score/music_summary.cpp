/*
 * Holds the texts that describe a score, the names of its parts and its worksheet details, and
 * takes them to and from files. Texts are kept by part and change through Set, which gives each
 * field an id for undo; ApplyUndoValue turns that id back into the field and calls the same
 * setter. Beside a part's name stands a flag that tells whether the name was worked out or chosen.
 * In files the later fields lie in a sized section, from which reading takes those that the file's
 * version has.
 */
#include "score/music_summary.h"

#include "core/resources/res_id.h"
#include "score/bars/changed_bars.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"
#include "texts/score.h"

namespace {

// A field's id is this plus its number, so field 2 has the first id plus 2. The flag for default
// names takes the id right after the last field.
constexpr int32_t kFirstFieldId = TypeCode::MusicSummary * 1000;
constexpr int32_t kPartNameIsDefaultId = kFirstFieldId + MusicSummary::FieldCount;

// Indexed by Field, so the order must be that of the enum. The names also serve in wildcards and,
// apart from PartName, as field names in files, so changing one breaks what is already written.
constexpr const WChar* kFieldNames[] = {u"Title",     u"Composer",  u"Arranger",
                                        u"Lyricist",  u"MoreInfo",  u"Artist",
                                        u"Copyright", u"Publisher", u"PartName"};

constexpr const WChar* kFormerVoices[] = {
    u"DummyStudentVoicesSeen.vc1", u"DummyStudentVoicesSeen.vc2", u"DummyStudentVoicesSeen.vc3",
    u"DummyStudentVoicesSeen.vc4", u"DummyTeacherVoicesSeen.vc1", u"DummyTeacherVoicesSeen.vc2",
    u"DummyTeacherVoicesSeen.vc3", u"DummyTeacherVoicesSeen.vc4"};

// What both directions of the file tell of a worksheet. The first versions have more, which nothing
// uses any more.
template <typename Stream, typename Worksheet>
void WorksheetFields(Stream& stream, Worksheet& worksheet) {
    // True for 13.1 up to, but not including, 13.4. From 13.4 on the worksheet section of the
    // score itself has the instructions, the bars per question and the voices.
    const bool isFirstForm = stream.IsFrom(13, 1) && !stream.IsFrom(13, 4);
    // Places for values without use: reading drops what lands here, and writing gives false, an
    // empty text and 0.
    bool flag = false;
    String text;
    int32_t number = 0;
    // This flag outlives the first form: it is there until 15.1.
    if (stream.IsFrom(13, 1) && !stream.IsFrom(15, 1))
        stream.Bool(u"DummyIsWorksheetOrExercise", flag);
    stream.Text(u"WorksheetName", worksheet.name);
    stream.Bool(u"IsDatafile", worksheet.isDatafile);
    stream.Text(u"WorksheetDescr", worksheet.description);
    if (isFirstForm) {
        stream.Text(u"DummyWorksheetInstr", text);
        stream.Bool(u"DummyHasSourceBox", flag);
        // The number has 32 bits from 13.3 on and 16 bits before, under another name.
        if (stream.IsFrom(13, 3))
            stream.Int32(u"DummyBarsPerQuestion", number);
        else
            stream.Int16(u"BarsPerQuestionDummy", number);
    }
    stream.Text(u"DifficultyLevel", worksheet.difficultyLevel);
    if (isFirstForm)
        for (const WChar* const voice : kFormerVoices)
            stream.Bool(voice, flag);
    stream.Bool(u"StudentCompletionOptionsAtComputer", worksheet.studentsAtComputer);
    stream.Bool(u"StudentCompletionOptionsOnPaper", worksheet.studentsOnPaper);
    stream.Bool(u"StudentCompletionOptionsPerform", worksheet.studentsPerform);
    stream.Bool(u"TeacherOptionsInvolved", worksheet.teacherInvolved);
    stream.Bool(u"TeacherOptionsAccessToVellomar", worksheet.teacherNeedsProgram);
    stream.Int32(u"TimeToComplete", worksheet.timeToComplete);
    if (isFirstForm) stream.Bool(u"DummyIsWorksheet", flag);
    stream.Bool(u"AnySize", worksheet.anySize);
    stream.Bool(u"Individual", worksheet.individual);
    stream.Bool(u"LimitedGroupSize", worksheet.limitedGroupSize);
}

} // namespace

// One count for all summaries together, raised by Set.
uint32_t MusicSummary::changeCount_ = 0;

MusicSummary::MusicSummary() {
    texts_[PartName] = PartMap(String(ResId(Texts::FullScore)));
}

void MusicSummary::Set(Field field, const String& text, const EditContext& edit) {
    // Raised even if the text turns out to be the same, so a new count does not prove a new text.
    ++changeCount_;
    PartMap<String>& map = texts_[field];
    // A part that has no name yet starts from an empty one. Otherwise the comparison below, and
    // undo, would take the full score's name for its old value. Its flag starts as true, which
    // lets MusicParts work out the name.
    if (field == PartName && !map.HasOverride(edit.part)) {
        map.Override(edit.part) = String();
        partNameIsDefault_.Override(edit.part) = true;
    }
    if (!ChangesPartValue(map, text, edit)) return;
    StorePartValue(*this, map, text, kFirstFieldId + field, BarEditContext(edit, 0));
    edit.Changes().RedrawAllStaves(); // texts show it
    if (field == PartName) edit.Changes().SetPartNameChanged(true);
}

void MusicSummary::SetPartNameIsDefault(bool on, const EditContext& edit) {
    // The same value again makes no undo step.
    if (!ChangesPartValue(partNameIsDefault_, on, edit)) return;
    // Nothing is drawn again, as the flag itself does not show on the page.
    StorePartValue(*this, partNameIsDefault_, on, kPartNameIsDefaultId, BarEditContext(edit, 0),
                   DrawAgain::Nothing);
}

bool MusicSummary::GetFieldByName(const String& name, const PartSelection& part,
                                  String& text) const {
    // The name must match exactly. For an unknown one the answer is false and the caller's text
    // stays untouched.
    for (int field = 0; field < FieldCount; ++field) {
        if (name != kFieldNames[field]) continue;
        text = Get(static_cast<Field>(field), part);
        return true;
    }
    return false;
}

String MusicSummary::GetFieldWildcard(Field field) {
    // For the title this gives \$Title\, the same form as the name texts that MusicParts adds.
    return u"\\$" + String(kFieldNames[field]) + u"\\";
}

void MusicSummary::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    // The flag's id lies just past the fields, so it is dealt with first. The range check then
    // keeps the cast below within the fields, and other ids go to the base class.
    if (id == kPartNameIsDefaultId) return SetPartNameIsDefault(value.AsBool(), context);
    if (id >= kFirstFieldId && id < kPartNameIsDefaultId)
        return Set(static_cast<Field>(id - kFirstFieldId), value.AsText(), context);
    Editable::ApplyUndoValue(id, value, context);
}

void MusicSummary::Serialize(ScoreOutStream& stream) const {
    for (Field field : {Title, Composer, Arranger, Lyricist, MoreInfo})
        stream.PerPart(kFieldNames[field], texts_[field]);
    stream.SizedSection([&] {
        for (Field field : {Artist, Copyright, Publisher})
            stream.PerPart(kFieldNames[field], texts_[field]);
        WorksheetFields(stream, worksheet);
        stream.Int32(u"NumQuestions", worksheet.numQuestions);
        // The file calls the part name by another name than the field table does, and Read has to
        // ask for the same one.
        stream.PerPart(u"VirtualPartName", texts_[PartName]);
        stream.Int32(u"WorksheetType", worksheet.type);
        stream.Bool(u"HasSourceBox", worksheet.hasSourceBox);
        stream.Bool(u"HasAnswerScore", worksheet.hasAnswerScore);
        stream.PerPart(u"PartNameIsDefault", partNameIsDefault_);
    });
}

void MusicSummary::Read(ScoreInStream& stream) {
    for (Field field : {Title, Composer, Arranger, Lyricist, MoreInfo})
        stream.PerPart(kFieldNames[field], texts_[field]);
    stream.SizedSection([&] {
        // Returning leaves the section, not Read itself. Fields that an older file lacks keep
        // their present values.
        if (!stream.IsFrom(2, 1)) return;
        stream.PerPart(u"Artist", texts_[Artist]);
        stream.PerPart(u"Copyright", texts_[Copyright]);
        if (stream.IsFrom(10, 26)) stream.PerPart(u"Publisher", texts_[Publisher]);
        if (!stream.IsFrom(13, 1)) return;
        WorksheetFields(stream, worksheet);
        if (stream.IsFrom(14, 1)) stream.Int32(u"NumQuestions", worksheet.numQuestions);
        // Each field has its own first version: a 15.1 file has the number of questions and the
        // part names, but not yet the worksheet type.
        if (stream.IsFrom(15, 1)) stream.PerPart(u"VirtualPartName", texts_[PartName]);
        if (stream.IsFrom(15, 2)) stream.Int32(u"WorksheetType", worksheet.type);
        if (stream.IsFrom(26, 2)) stream.Bool(u"HasSourceBox", worksheet.hasSourceBox);
        if (stream.IsFrom(26, 5)) stream.Bool(u"HasAnswerScore", worksheet.hasAnswerScore);
        if (stream.IsFrom(26, 10)) stream.PerPart(u"PartNameIsDefault", partNameIsDefault_);
    });
}
