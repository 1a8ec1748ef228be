#pragma once

#include "interpreter/vellomar_executable.h"

#include <memory>
#include <vector>

class HitPointList;
class ScriptScore;

// The hit points of a score's video, as scripts see them: in the order of their times, which are
// milliseconds here.
class HitPointListObject : public VellomarExecutable {
public:
    explicit HitPointListObject(std::shared_ptr<ScriptScore> owner);

    // Bar and position, as last worked out: when the object was made, or the time of a point set.
    struct Location {
        int bar = 0;
        int position = 0;
    };
    Location GetLocation(int index) const;
    void UpdateLocations();

    const HitPointList& GetPoints() const;
    void SetPoints(const HitPointList& points) const;

    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool GetArrayMember(const skRValue& index, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
    std::unique_ptr<skExecutableIterator> CreateIterator() override;

private:
    const std::shared_ptr<ScriptScore> owner_;
    std::vector<Location> locations_;
};
