#pragma once

#include "score/instruments/default_instrument.h"

#include <memory>
#include <vector>

// The instruments that the program knows, in some order. Searches answer null when they find none.
class DefaultInstrumentList {
public:
    using Entries = std::vector<std::shared_ptr<DefaultInstrument>>;

    int Count() const { return static_cast<int>(entries_.size()); }
    DefaultInstrument& At(int index) const { return *entries_[index]; }
    const Entries& GetEntries() const { return entries_; }
    void Append(std::shared_ptr<DefaultInstrument> entry) { entries_.push_back(std::move(entry)); }
    void Clear() { entries_.clear(); }
    int IndexOf(const DefaultInstrument* entry) const; // 0 when it is not in the list

    // What stands before a colon does not count: "Staff 1:Violin".
    DefaultInstrument* FindByName(const String& name) const;
    DefaultInstrument* FindByCleanName(const String& name) const;
    // Names that earlier versions had.
    DefaultInstrument* FindByOldName(const String& name) const;
    // By any of its names: whole, or else at the end.
    DefaultInstrument* FindBestMatch(const String& name) const;
    // "violin 2" of another program's file.
    DefaultInstrument* FindForImportedName(const String& name, bool useShortNames) const;

    DefaultInstrument* GetFirstOfKind(DefaultInstrument::Kind kind) const;
    DefaultInstrument* GetPercussionForLines(int lines) const;
    DefaultInstrument* GetDefaultForStaveCount(int staves) const;
    // For the entries of staves without a name.
    bool GetUnnamedDialogName(const String& name, String& dialogName) const;

private:
    template <typename Test>
    DefaultInstrument* FindIf(Test test) const;

    Entries entries_;
};

// Every entry in the order of the data, and the entries in the order of scores, family by family.
DefaultInstrumentList& GetDefaultInstruments();
DefaultInstrumentList& GetScoreInstruments();

// Reads the catalogue; the program does it once at its start.
void LoadDefaultInstruments(const TreeNode* root);
// Names in the user's language, for entries that are read afterwards.
void SetUseNativeNames(bool on);
