#pragma once

#include "components/vellomar_component_manager.h"

class ChordName;
class GuitarFrame;
class GuitarFrameList;
class HouseStyle;
class StaveType;

// A file of chord diagrams. Users have libraries of their own; the default one comes with the
// editor and is never changed. Names may carry the mark of the user's components.
class ChordDiagramLibrary {
public:
    ChordDiagramLibrary();
    ~ChordDiagramLibrary();

    static String GetDefaultName();
    const String& GetName() const { return name_; }
    void SetName(const String& name);
    bool IsDefault() const { return name_.EqualsNoCase(GetDefaultName()); }

    // All but the default one, as lists show them.
    std::vector<String> ListLibraries() const;
    bool Exists(const String& name) const;

    // False when there is none that can be read: it is empty then.
    bool Load(const String& name);
    void LoadDefault() { Load(GetDefaultName()); }
    bool Save();
    // Gives it a name that no other library has, as saving would not.
    void MakeNameUnique();
    // False when it stays. The caller has asked the user.
    bool Delete(const String& name);

    void Add(const GuitarFrame& diagram); // each once
    void Remove(const GuitarFrame& diagram);

    enum class Respell { No, Yes };
    // The diagrams of a chord for the strings of a stave type. With respelling, D sharp finds what
    // is stored for E flat, and an augmented chord by whatever name; the default library holds such
    // chords once.
    void FindDiagrams(const ChordName& chord, StaveType& type, const HouseStyle& house,
                      Respell respell, GuitarFrameList& found) const;

    // Changes whenever any library is saved or deleted: for those who keep one loaded.
    static uint32_t GetChangeCount();

private:
    VellomarComponentManager components_;
    String name_;
    std::unique_ptr<TreeNode> root_; // null while it is empty
};
