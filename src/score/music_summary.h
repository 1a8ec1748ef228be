#pragma once

#include "core/text/text.h"
#include "score/editable.h"
#include "score/parts/part_map.h"

#include <array>

class EditContext;

// What a score says about itself beside its music: title, composer and the rest, and the names of
// its dynamic parts. Parts can have values of their own.
class MusicSummary : public Editable {
public:
    enum Field : int {
        Title,
        Composer,
        Arranger,
        Lyricist,
        MoreInfo,
        Artist,
        Copyright,
        Publisher,
        PartName,
        FieldCount
    };

    MusicSummary();
    int TypeId() const override { return TypeCode::MusicSummary; }

    const String& Get(Field field, const PartSelection& part) const {
        return texts_[field].Get(part);
    }
    void Set(Field field, const String& text, const EditContext& edit);
    // The program made the part's name up from its instruments.
    bool GetPartNameIsDefault(const PartSelection& part) const {
        return partNameIsDefault_.Get(part);
    }
    void SetPartNameIsDefault(bool on, const EditContext& edit);

    // Texts of a score name the fields by wildcards: "\$Title\". False for an unknown name.
    bool GetFieldByName(const String& name, const PartSelection& part, String& text) const;
    static String GetFieldWildcard(Field field);
    // Rises with every change in any score: for texts that were made with the values.
    static uint32_t GetChangeCount() { return changeCount_; }

    // For teachers' worksheets. Nothing is recorded.
    struct Worksheet {
        String name;
        bool isDatafile = false;
        String description;
        String difficultyLevel;
        bool studentsAtComputer = false;
        bool studentsOnPaper = true;
        bool studentsPerform = false;
        bool teacherInvolved = false;
        bool teacherNeedsProgram = false;
        int32_t timeToComplete = 0;
        bool anySize = true;
        bool individual = false;
        bool limitedGroupSize = false;
        int32_t numQuestions = 1;
        int32_t type = 0;
        bool hasSourceBox = false;
        bool hasAnswerScore = true;
    };
    Worksheet worksheet;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    static uint32_t changeCount_;

    std::array<PartMap<String>, FieldCount> texts_;
    PartMap<bool> partNameIsDefault_{true};
};
