#include "qdVerifierCore/src/persistence/StoredEvents.h"

#include "qdVerifierCore/src/chunks/AddMaterialEvent.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredContour.h"
#include "qdVerifierCore/src/persistence/StoredSpindleState.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierCore/src/state/ToolChangeEvent.h"
#include "qdVerifierCore/src/state/UnrepeatedEvent.h"
#include "qdVerifierCore/src/turning/BooleanIntersectRevolvedEvent.h"
#include "qdVerifierCore/src/turning/ResetTurningSpindleModeEvent.h"
#include "qdVerifierCore/src/turning/SetTurningRotaryAxisEvent.h"
#include "qdVerifierCore/src/turning/SetTurningSpindleModeEvent.h"

#include <boost/serialization/base_object.hpp>
#include <boost/serialization/export.hpp>
#include <boost/serialization/vector.hpp>

/// Events are stored through pointers, each with its own values first.
namespace Verifier
{
namespace
{
/// Files of others can have events for what this engine keeps with the parameters and behaviors of every move.
class RepeatedEvent : public SimulationEvent
{
public:
    void Apply(const SimulationEventContext&) const override {}
};

class SetToolBehaviorEvent : public RepeatedEvent
{
public:
    VerifierUtil::qdvToolBehavior behavior;
};

class SetWirePlaneInterpolationEvent : public RepeatedEvent
{
public:
    cadcam::qdTPoint3d<float> normal;
    float lower = 0;
    float upper = 0;
};

/// The part of a tool, as an object of its own.
struct StoredPart
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& part;
    }

    std::uint32_t part;
};

struct StoredMoveStamp
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        StoredPart part{stamp.part};
        SerializeAll(archive, stamp.move, part, stamp.isMarked, stamp.keepsMarks);
        stamp.part = part.part;
        if (stamp.move < qdvVertexData::kNoMove || stamp.move > qdvVertexData::kLastMove || part.part < 1 ||
            part.part > 4)
            ThrowUnknownFormat();
    }

    qdvMoveConstantVertexData stamp;
};

/// Sets what was loaded. Events that are saved stay untouched: the refinement may read them at the same time.
template <class Archive, class Value>
void Adopt(Value& target, const Value& loaded)
{
    if constexpr (Archive::is_loading::value)
        target = loaded;
}

/// One of three values.
template <class Archive, class Choice>
void SerializeChoice(Archive& archive, Choice& choice)
{
    auto value = static_cast<std::int32_t>(choice);
    archive& value;
    if (value < 0 || value > 2)
        ThrowUnknownFormat();
    Adopt<Archive>(choice, static_cast<Choice>(value));
}
} // namespace
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::SimulationEvent, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, SimulationEvent&, unsigned int version)
{
    bool unused = false;
    if (version < 1)
        archive& unused;
}

template <class Archive>
void serialize(Archive& archive, ToolChangeEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, DeleteOrKeepChunksEvent& event, unsigned int)
{
    auto& [positions, distance, selection] = event.GetPlaces();
    StoredSpindleState unusedSpindle;
    std::int32_t unused = 0;
    bool keeps = selection == ChunkSelection::AllOthers;
    SerializeAll(archive, unusedSpindle, unused, positions, distance, keeps, base_object<SimulationEvent>(event));
    Adopt<Archive>(selection, keeps ? ChunkSelection::AllOthers : ChunkSelection::These);
}

template <class Archive>
void serialize(Archive& archive, ResetTurningSpindleModeEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, SetTurningSpindleModeEvent& event, unsigned int)
{
    SerializeChoice(archive, event.GetMode());
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, SetTurningRotaryAxisEvent& event, unsigned int)
{
    SerializeChoice(archive, event.GetAxis());
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, BooleanIntersectRevolvedEvent& event, unsigned int)
{
    auto& [profile, axis, stamp] = event.GetSolid();
    StoredMoveStamp stored{stamp};
    archive& profile;
    SerializeChoice(archive, axis);
    SerializeAll(archive, stored, base_object<SimulationEvent>(event));
    Adopt<Archive>(stamp, stored.stamp);
}

template <class Archive>
void serialize(Archive& archive, SetToolBehaviorEvent& event, unsigned int)
{
    SerializeAll(archive, event.behavior, base_object<SimulationEvent>(event));
}

template <class Archive>
void serialize(Archive& archive, SetWirePlaneInterpolationEvent& event, unsigned int)
{
    SerializeAll(archive, event.normal, event.lower, event.upper, base_object<SimulationEvent>(event));
}

template <class Archive>
void serialize(Archive& archive, AddMaterialEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
    if constexpr (Archive::is_saving::value)
        SaveWorkpiece(static_cast<qdVerifierBOArchive&>(archive), event.GetMaterial());
    else
        event.GetMaterial() = LoadWorkpiece(static_cast<qdVerifierBIArchive&>(archive));
}
} // namespace boost::serialization

BOOST_CLASS_EXPORT_GUID(Verifier::ToolChangeEvent, "qdvToolMoveSimulationList::ToolChangeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::DeleteOrKeepChunksEvent, "qdvToolMoveSimulationList::DeleteOrKeepChunksEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::ResetTurningSpindleModeEvent, "qdvToolMoveSimulationList::ResetTurningSpindleModeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetTurningSpindleModeEvent, "qdvToolMoveSimulationList::SetTurningSpindleModeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetTurningRotaryAxisEvent, "qdvToolMoveSimulationList::SetTurningRotaryAxisEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::BooleanIntersectRevolvedEvent, "qdvToolMoveSimulationList::BooleanIntersectRevolvedEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::AddMaterialEvent, "qdvToolMoveSimulationList::AddMaterialEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetToolBehaviorEvent, "qdvToolMoveSimulationList::SetToolBehaviorEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::SetWirePlaneInterpolationEvent, "qdvToolMoveSimulationList::SetWirePlaneInterpolationEvent")

namespace Verifier
{
/// Files have no events that aren't repeated. There they are deletions of no chunks, which every reader can repeat.
void SaveEvent(qdVerifierBOArchive& archive, const SimulationEventPointer& event)
{
    static const SimulationEventPointer unrepeated = misc::MakeAutoPointer<DeleteOrKeepChunksEvent>();
    archive << (dynamic_cast<const UnrepeatedEvent*>(event.Get()) ? unrepeated : event);
}

SimulationEventPointer LoadEvent(qdVerifierBIArchive& archive)
{
    SimulationEventPointer event;
    archive >> event;
    if (auto* const deletion = dynamic_cast<DeleteOrKeepChunksEvent*>(event.Get());
        deletion && deletion->GetPlaces().positions.empty() && deletion->GetPlaces().selection == ChunkSelection::These)
        return misc::MakeAutoPointer<UnrepeatedEvent>();
    return event;
}
} // namespace Verifier
