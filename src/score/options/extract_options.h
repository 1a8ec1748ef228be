/*
 * Holds the settings for writing parts to their own files, and the values they start with.
 * Serialize and Read pass through the same private list of fields.
 */
#pragma once

#include "core/text/text.h"
#include "score/editable.h"

// How the parts of a score are written to files of their own.
class ExtractOptions : public Editable {
public:
    // The initial values matter for old files too: Read restores them first, and a field that the
    // file's version lacks stays at its value here.
    bool NameOnStaves = false;
    bool NameTopLeft1stPage = true;
    bool NameCentreOtherPages = true;
    bool Transpose = true;
    bool ResetSpacing = true;
    bool SaveToDirectory = true;
    String Directory; // not stored with the score
    int32_t Format = 0;
    bool PageToSystemBreak = true;
    bool DeleteSystemBreak = true;
    bool DeleteOtherBreaks = true;
    bool ChangeStaveHeight = true;
    float NewStaveHeightmm = 7;
    bool ChangePageSize = false;
    // Page sizes and margins are in millimetres; the initial page is an upright A4.
    float NewPageWidthmm = 210;
    float NewPageHeightmm = 297;
    float NewPageLeftmm = 15;
    float NewPageRightmm = 15;
    float NewPageTopmm = 15;
    float NewPageBottommm = 15;
    int16_t RehearsalMarkSize = 90;
    int32_t FilenameFormat = 0;
    bool OneBarMultirestsInParts = false;
    bool LandscapePage = false;
    bool ResetSystemText = true;
    bool ResetRehearsalMarks = true;
    bool UseAutoPageBreaks = true;

    int TypeId() const override { return TypeCode::ExtractOptions; }
    void Serialize(ScoreOutStream& stream) const override;
    // Replaces the whole object, including Directory, which is not in the stream.
    void Read(ScoreInStream& stream);

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};
