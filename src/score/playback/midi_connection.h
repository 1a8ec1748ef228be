#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <memory>
#include <vector>

// An output that staves of a score play through. Scores travel between machines, so it names its
// device; which one stands for it here is found out when the score is opened.
class MIDIConnection : public Editable {
public:
    String Name;           // as shown
    String Model;          // the device that it was made for
    String DeviceTypeName; // the set of sounds that the staves' sounds were chosen from
    String EquipmentName;  // the device that it is bound to

    int TypeId() const override { return TypeCode::MIDIConnection; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};

using MIDIConnectionList = std::vector<std::shared_ptr<MIDIConnection>>;
