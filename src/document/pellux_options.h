#pragma once

#include "core/text/string_list.h"
#include "core/tree/tree_node.h"
#include "score/editable.h"

#include <memory>

// The tree of data that travels with a score: what the score viewer on web pages is told about it,
// and what has no other place in its file. Properties are kept by name, so that those of later
// versions survive.
class PelluxOptions : public Editable {
public:
    static constexpr const WChar* kScoreGuid = u"ScoreGUID";
    static constexpr const WChar* kJapaneseLyrics = u"HasJapaneseLyrics";
    static constexpr const WChar* kJapaneseText = u"HasJapaneseText";
    static constexpr const WChar* kGuideTracksSet = u"GuideTrackInfoSet";
    static constexpr const WChar* kUseGuideTracks = u"UseGuideTracks";
    static constexpr const WChar* kMelodyStave = u"MelodyStave"; // -1: none
    static constexpr const WChar* kLeftHandStave = u"LeftHandStave";
    static constexpr const WChar* kRightHandStave = u"RightHandStave";
    // How much of the music goes into files for keyboards.
    static constexpr const WChar* kExportRangeMode = u"ExportRangeMode";
    static constexpr const WChar* kExportBar = u"ExportBar";
    static constexpr const WChar* kExportTime = u"ExportTime";
    static constexpr const WChar* kExportEntries = u"ExportEntries";

    int TypeId() const override { return TypeCode::TreeNode; }

    bool GetFlag(const WChar* name) const { return data_.GetBool(name); }
    void SetFlag(const WChar* name, bool on);
    int32_t GetStave(const WChar* name) const { return data_.GetInt(name, -1); }
    void SetStave(const WChar* name, int32_t stave);
    int32_t GetNumber(const WChar* name) const { return data_.GetInt(name); }
    void SetNumber(const WChar* name, int32_t value) { SetStave(name, value); }
    StringList GetInstruments() const; // that readers may choose from, by name
    void SetInstruments(const StringList& names);
    const TreeNode* Find(const WChar* name) const { return data_.FindChild(name); }
    void Set(std::unique_ptr<TreeNode> property) { data_.SetChild(std::move(property)); }
    void Remove(const WChar* name) { data_.DeleteChild(data_.FindChild(name)); }
    bool Equals(const PelluxOptions& other) const { return data_ == other.data_; }
    String GetScoreGuid() const { return data_.GetString(kScoreGuid); }
    // Gives the score a new identifier, and answers it.
    String InitScoreGUID();

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    TreeNode data_;
};
