/*
 * Declares the filter through which a score is exported with the playback preferences it was built
 * with.
 */
#pragma once

#include "document/filters/file_filter.h"
#include "playback/playback_preferences.h"

// Scores as standard MIDI files.
class MIDIExportFilter : public ExportFilter {
public:
    explicit MIDIExportFilter(const PlaybackPreferences& preferences) : preferences_(preferences) {}

    String GetExtension() const override;
    String GetFileType() const override;
    bool Export(const OpenScore& score, const ExportRequest& request) override;
    void GetFileTypes(FileDialogTypeList& types) const override;

private:
    // A copy: later changes to the caller's preferences don't reach it.
    const PlaybackPreferences preferences_;
};
