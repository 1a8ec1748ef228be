/*
 * Reads and writes the options for extracting parts through one list of fields, so that both
 * directions keep the same order. The version checks in that list decide which fields a stream
 * has.
 */
#include "score/options/extract_options.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

// The order of the calls is the order in the file. Self is const when writing and changeable when
// reading.
template <typename Stream, typename Self>
void ExtractOptions::Fields(Stream& stream, Self& self) {
    stream.Bool(u"NameOnStaves", self.NameOnStaves);
    stream.Bool(u"NameTopLeft1stPage", self.NameTopLeft1stPage);
    stream.Bool(u"NameCentreOtherPages", self.NameCentreOtherPages);
    stream.Bool(u"Transpose", self.Transpose);
    stream.Bool(u"ResetSpacing", self.ResetSpacing);
    stream.Bool(u"SaveToDirectory", self.SaveToDirectory);
    stream.Int32(u"Format", self.Format);
    stream.Bool(u"PageToSystemBreak", self.PageToSystemBreak);
    stream.Bool(u"DeleteSystemBreak", self.DeleteSystemBreak);
    stream.Bool(u"DeleteOtherBreaks", self.DeleteOtherBreaks);
    stream.Bool(u"ChangeStaveHeight", self.ChangeStaveHeight);
    stream.Float(u"NewStaveHeightmm", self.NewStaveHeightmm);
    stream.Bool(u"ChangePageSize", self.ChangePageSize);
    stream.Float(u"NewPageWidthmm", self.NewPageWidthmm);
    stream.Float(u"NewPageHeightmm", self.NewPageHeightmm);
    // The check applies to both directions: a stream of an earlier version neither gives nor gets
    // the margins.
    if (stream.IsFrom(0, 6)) {
        stream.Float(u"NewPageLeftmm", self.NewPageLeftmm);
        stream.Float(u"NewPageRightmm", self.NewPageRightmm);
        stream.Float(u"NewPageTopmm", self.NewPageTopmm);
        stream.Float(u"NewPageBottommm", self.NewPageBottommm);
    }
    stream.Int16(u"RehearsalMarkSize", self.RehearsalMarkSize);
    if (stream.IsFrom(1, 0)) stream.Int32(u"FilenameFormat", self.FilenameFormat);
    // Later additions stand in this section, in the order of the versions that brought them.
    stream.SizedSection([&] {
        if (stream.IsFrom(1, 11))
            stream.Bool(u"OneBarMultirestsInParts", self.OneBarMultirestsInParts);
        // A file of version 7.3, for example, has this field but not the two resets below, which
        // keep their initial values.
        if (stream.IsFrom(7, 2)) stream.Bool(u"LandscapePage", self.LandscapePage);
        if (stream.IsFrom(7, 4)) {
            stream.Bool(u"ResetSystemText", self.ResetSystemText);
            stream.Bool(u"ResetRehearsalMarks", self.ResetRehearsalMarks);
        }
        if (stream.IsFrom(8, 27)) stream.Bool(u"UseAutoPageBreaks", self.UseAutoPageBreaks);
    });
}

void ExtractOptions::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

// Goes back to the initial values first, so that fields missing from an older file do not keep
// what was set before. This resets Directory as well, which no file brings back.
void ExtractOptions::Read(ScoreInStream& stream) {
    *this = ExtractOptions();
    Fields(stream, *this);
}
