#pragma once

#include "components/chord_diagram_library.h"
#include "core/text/utf16_string.h"
#include "score/chords/chord_shape_generator.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

// Offers shapes for chords from where the user wants them (ChordLibrarySettings).
class VlmChordGenerator : public ChordShapeGenerator {
public:
    enum class ScoreFrames { First, Last };
    explicit VlmChordGenerator(const Music& music, ScoreFrames place = ScoreFrames::First);
    ~VlmChordGenerator() override;

    const GuitarFrameList& Generate(const ChordName& chord, StaveType& type) override;
    // Those that the dialogs change: an edited shape takes the place of the one it came from.
    GuitarFrameList& EditResults() { return Results(); }

private:
    void AddScoreFrames(const ChordName& chord, StaveType& type);
    void FindScoreFrames();
    const ChordDiagramLibrary& GetLibrary(std::unique_ptr<ChordDiagramLibrary>& library,
                                          const String& name);

    const ScoreFrames place_;
    std::vector<std::shared_ptr<const GuitarFrame>> scoreFrames_;
    std::optional<uint32_t> scoreChangeCount_; // when they were looked for
    uint32_t libraryChangeCount_ = 0;
    std::unique_ptr<ChordDiagramLibrary> defaultLibrary_;
    std::unique_ptr<ChordDiagramLibrary> library_;
};
