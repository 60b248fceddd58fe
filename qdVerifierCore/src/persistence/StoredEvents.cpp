/*
 * Saves simulation events and loads them again, through SaveEvent and LoadEvent. An event whose
 * class the files know is archived through its pointer under an exported name. Any other is
 * replaced by a DeleteOrKeepChunksEvent, whose distance tells what it stands for and whose
 * positions can carry the bytes of the real event. Loading looks at the distance and turns the
 * deletion back. The archives remember which deletion belongs to which event, so that an event
 * hidden this way stays one object when it occurs several times.
 */
#include "qdVerifierCore/src/persistence/StoredEvents.h"

#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/chunks/AddMaterialEvent.h"
#include "qdVerifierCore/src/chunks/ChunkIdsEvent.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredContour.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"
#include "qdVerifierCore/src/persistence/StoredSpindleState.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierCore/src/state/InversionEvent.h"
#include "qdVerifierCore/src/state/MeshBooleanEvent.h"
#include "qdVerifierCore/src/turning/BooleanIntersectRevolvedEvent.h"
#include "qdVerifierCore/src/turning/SpindleEvents.h"

#include <boost/serialization/base_object.hpp>
#include <boost/serialization/export.hpp>
#include <boost/serialization/map.hpp>
#include <boost/serialization/vector.hpp>

#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <span>

/// Events are stored through pointers, each with its own values first.
namespace Verifier
{
namespace
{
/// Files of others can have events for what this engine keeps with the parameters and behaviors of every move.
class RepeatedEvent : public SimulationEvent
{
public:
    // Such events are loaded to get past them in the file; repeating them changes nothing.
    void Apply(const SimulationEventContext&) const override {}
};

class SetToolBehaviorEvent : public RepeatedEvent
{
public:
    // The name matters: an event with a member called value is stored by the general function for
    // such events.
    VerifierUtil::qdvToolBehavior value;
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
    // A class of its own, since a Boost archive can hold class information for an object that a
    // bare number doesn't have.
    auto GetFields() { return std::tie(part); }

    std::uint32_t part;
};

struct StoredMoveStamp
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        // The part goes through a local object and back. The stamp itself is a copy made by the
        // caller, so writing to it leaves a saved event untouched.
        StoredPart part{stamp.part};
        SerializeAll(archive, stamp.move, part, stamp.isMarked, stamp.keepsMarks);
        stamp.part = part.part;
        // Checked on saving as well as on loading. Both ends of the range of moves are allowed,
        // and parts run from 1 to 4.
        CheckStored(stamp.move >= qdvVertexData::kNoMove && stamp.move <= qdvVertexData::kLastMove && part.part >= 1 &&
                    part.part <= 4);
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
    // The check comes before the cast, so a 3 from a file never becomes a value of the
    // enumeration.
    CheckStored(value >= 0 && value <= 2);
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
    // Only version 0 of the base has this flag. Events still store their base in version 1,
    // because its version is found there.
    bool unused = false;
    if (version < 1)
        archive& unused;
}

/// For events that have no values of their own.
template <class Archive, std::derived_from<SimulationEvent> Event>
void serialize(Archive& archive, Event& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, DeleteOrKeepChunksEvent& event, unsigned int)
{
    // These are references into the event, so loading the positions and the distance fills it
    // directly. Only the selection takes a detour, as the file has a flag for it.
    auto& [positions, distance, selection] = event.value;
    // This state and the number below hold places in the format: defaults are written, and what is
    // read is dropped.
    StoredSpindleState unusedSpindle;
    std::int32_t unused = 0;
    bool keeps = selection == ChunkSelection::AllOthers;
    SerializeAll(archive, unusedSpindle, unused, positions, distance, keeps, base_object<SimulationEvent>(event));
    Adopt<Archive>(selection, keeps ? ChunkSelection::AllOthers : ChunkSelection::These);
}

// An event with a value fits the function for events without values, too, but the further
// requirement makes this one the better match. Functions that name their event type come before
// both.
template <class Archive, std::derived_from<SimulationEvent> Event>
requires std::is_member_object_pointer_v<decltype(&Event::value)>
void serialize(Archive& archive, Event& event, unsigned int)
{
    // Enumerations take the checked way as a 32-bit number. Other values need a serialize function
    // of their own.
    if constexpr (std::is_enum_v<decltype(event.value)>)
        SerializeChoice(archive, event.value);
    else
        archive& event.value;
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, RepeatedTools& tools, unsigned int)
{
    // The names stand for the members in the order of their declaration. customIds is not among
    // them; Hide writes it behind the whole event.
    auto& [firstTool, toolCount, firstMove, step, times, earlierTools] = tools;
    SerializeAll(archive, firstTool, toolCount, firstMove, step, times, earlierTools);
}

template <class Archive>
void serialize(Archive& archive, SpindleStateEvent& event, unsigned int)
{
    StoredSpindleState stored(event.value);
    SerializeAll(archive, stored, base_object<SimulationEvent>(event));
    // Saving stops at the copy in stored, so the event is only read.
    if constexpr (Archive::is_loading::value)
        stored.RestoreTo(event.value);
}

template <class Archive>
void serialize(Archive& archive, BooleanIntersectRevolvedEvent& event, unsigned int)
{
    auto& [profile, axis, stamp] = event.value;
    // Holds a copy of the stamp, which goes back into the event through Adopt, on loading only.
    StoredMoveStamp stored{stamp};
    archive& profile;
    SerializeChoice(archive, axis);
    SerializeAll(archive, stored, base_object<SimulationEvent>(event));
    Adopt<Archive>(stamp, stored.stamp);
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
    // A workpiece needs the verifier's own archives. The casts rely on this event never being put
    // into another kind of archive.
    if constexpr (Archive::is_saving::value)
        SaveWorkpiece(static_cast<qdVerifierBOArchive&>(archive), event.value);
    else
        event.value = LoadWorkpiece(static_cast<qdVerifierBIArchive&>(archive));
}

template <class Archive>
void serialize(Archive& archive, MeshBooleanEvent& event, unsigned int)
{
    auto& [mesh, how] = event.value;
    // The file knows two ways only: true for Unite, and false, which loads as Subtract.
    bool unites = how == MeshBoolean::Unite;
    SerializeAll(archive, mesh, unites, base_object<SimulationEvent>(event));
    Adopt<Archive>(how, unites ? MeshBoolean::Unite : MeshBoolean::Subtract);
}
} // namespace boost::serialization

// The names are what files contain in place of the C++ types. Changing one makes existing files
// unreadable, while a class may be renamed freely if its name here stays. Hidden events need one,
// too, because their own small archive also stores them through a pointer.
BOOST_CLASS_EXPORT_GUID(Verifier::ToolChangeEvent, "qdvToolMoveSimulationList::ToolChangeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::DeleteOrKeepChunksEvent, "qdvToolMoveSimulationList::DeleteOrKeepChunksEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::ResetTurningSpindleModeEvent, "qdvToolMoveSimulationList::ResetTurningSpindleModeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetTurningSpindleModeEvent, "qdvToolMoveSimulationList::SetTurningSpindleModeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetTurningRotaryAxisEvent, "qdvToolMoveSimulationList::SetTurningRotaryAxisEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::BooleanIntersectRevolvedEvent, "qdvToolMoveSimulationList::BooleanIntersectRevolvedEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::AddMaterialEvent, "qdvToolMoveSimulationList::AddMaterialEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::ChunkIdsEvent, "qdvToolMoveSimulationList::ChunkIdsEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::MeshBooleanEvent, "qdvToolMoveSimulationList::MeshBooleanEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::InversionEvent, "qdvToolMoveSimulationList::InversionEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::RepeatedToolsInFile, "qdvToolMoveSimulationList::RepeatedToolsInFile")
BOOST_CLASS_EXPORT_GUID(Verifier::SpindleStateEvent, "qdvToolMoveSimulationList::SpindleStateEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetToolBehaviorEvent, "qdvToolMoveSimulationList::SetToolBehaviorEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::SetWirePlaneInterpolationEvent, "qdvToolMoveSimulationList::SetWirePlaneInterpolationEvent")

namespace Verifier
{
namespace
{
using Places = std::vector<cadcam::qdTPoint3d<float>>;

/// Files have classes for some events only. The others hide in deletions that reach no stock: their places hold the
/// bytes of an archive of the event's own, after the count of them.
class HiddenBytes
{
public:
    // Deletions are recognized by comparing distances for equality. Small whole numbers keep their
    // exact value as floats.
    static constexpr float kDistance = -1;
    static constexpr float kNewerDistance = -2;

    static Places ToPlaces(std::span<const std::uint8_t> bytes)
    {
        // Gives byte i of the whole sequence: six bytes with the count, the lowest first, then the
        // event's bytes, then zeros up to the end of the last place.
        const auto get = [bytes](std::size_t i) -> std::size_t
        {
            if (i < kBytesOfPlace)
                return bytes.size() >> (8 * i) & 255;
            return i - kBytesOfPlace < bytes.size() ? bytes[i - kBytesOfPlace] : 0;
        };
        // One place for the count and as many as the bytes fill, rounded up. Four bytes need 1 +
        // (4 + 5) / 6 = 2 places, and the last two bytes of the second one are zeros.
        Places places(1 + (bytes.size() + kBytesOfPlace - 1) / kBytesOfPlace);
        // Each coordinate carries two bytes. The bytes 3 and 1 make the word 3 + 256 * 1 = 259 and
        // the coordinate 2^30 + 128 * 259 = 1073774976.
        for (std::size_t i = 0; i < 3 * places.size(); ++i)
            places[i / 3][i % 3] = kFirst + kStep * static_cast<float>(get(2 * i) + 256 * get(2 * i + 1));
        return places;
    }

    static std::vector<std::uint8_t> FromPlaces(const Places& places)
    {
        std::vector<std::uint8_t> bytes;
        for (const auto& place : places)
            for (const float coordinate : {place.x, place.y, place.z})
            {
                constexpr float kEnd = 65536;
                const float word = (coordinate - kFirst) / kStep;
                // Keeps the casts below in range and the upper byte below 256. A NaN fails both
                // comparisons and is refused, too.
                CheckStored(word >= 0 && word < kEnd);
                bytes.push_back(static_cast<std::uint32_t>(word) & 255);
                bytes.push_back(static_cast<std::uint32_t>(word) >> 8);
            }
        std::size_t count = 0;
        // Reads the count from its highest byte down. With no places at all, at() throws.
        for (std::size_t i = kBytesOfPlace; i-- > 0;)
            count = 256 * count + bytes.at(i);
        // The loop above has shown that there are at least six bytes, so the difference can't wrap
        // around. The count must not reach beyond the bytes that are there.
        CheckStored(count <= bytes.size() - kBytesOfPlace);
        return {bytes.begin() + kBytesOfPlace, bytes.begin() + kBytesOfPlace + static_cast<std::ptrdiff_t>(count)};
    }

private:
    static constexpr std::size_t kBytesOfPlace = 6;
    // From 2^30 to 2^31 floats are 128 apart, which is just kStep. The largest word, 65535, gives
    // 2^30 + 8388480, still in that range, so each word survives exactly.
    static constexpr float kFirst = 1 << 30; // far from every stock, in steps that a float can tell apart
    static constexpr float kStep = 1 << 7;
};

// Distances of deletions that stand for other events.
constexpr float kUnknownMoves = 1;
// Must differ from the two distances of HiddenBytes, as the places here hold the plain bytes of a
// volume and no archive.
constexpr float kFinishedCuts = -3;

/// Whether older versions refuse a file with this event hidden as the others are. With another distance, they repeat it
/// as the deletion of nothing.
bool IsNewer(const SimulationEvent& event)
{
    // A type named here is also hidden by HasClassInFiles, and gets kNewerDistance in Hide.
    return dynamic_cast<const SpindleStateEvent*>(&event) || dynamic_cast<const RepeatedToolsInFile*>(&event);
}

bool HasClassInFiles(const SimulationEvent& event)
{
    // Whatever isn't named counts as known to the files. A new kind of event that they have no
    // class for must be added here or in IsNewer, or SaveEvent archives it directly.
    return !dynamic_cast<const AddMaterialEvent*>(&event) && !dynamic_cast<const MeshBooleanEvent*>(&event) &&
           !dynamic_cast<const InversionEvent*>(&event) && !dynamic_cast<const ChunkIdsEvent*>(&event) &&
           !dynamic_cast<const CutsFinishedEvent*>(&event) && !IsNewer(event);
}

SimulationEventPointer Hide(const SimulationEventPointer& event)
{
    // A finished cut needs no archive: the four bytes of its volume fill two places together with
    // their count.
    if (const auto* const finishedCuts = dynamic_cast<const CutsFinishedEvent*>(event.Get()))
    {
        const auto volume = std::bit_cast<std::array<std::uint8_t, sizeof(float)>>(finishedCuts->untoldVolume);
        return misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(
            NamedChunks{HiddenBytes::ToPlaces(volume), kFinishedCuts, ChunkSelection::These});
    }
    // The event gets a complete archive of its own in memory, which Unhide can open without
    // knowing anything of the outer one.
    misc::qdMemoryIOStream stream;
    qdVerifierBOArchive archive(stream);
    archive << event;
    // The ids are written only if there are some. Unhide notices them by the bytes that are left
    // behind the event.
    if (const auto* const tools = dynamic_cast<const RepeatedToolsInFile*>(event.Get());
        tools && !tools->value.customIds.empty())
        archive << tools->value.customIds; // older versions don't read so far
    const std::span bytes(static_cast<const std::uint8_t*>(stream.GetData()), stream.GetSize());
    const float distance = IsNewer(*event) ? HiddenBytes::kNewerDistance : HiddenBytes::kDistance;
    return misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(
        NamedChunks{HiddenBytes::ToPlaces(bytes), distance, ChunkSelection::These});
}

/// Of finished cuts; older files tell none.
float UnhideVolume(const Places& places)
{
    const std::vector<std::uint8_t> bytes = HiddenBytes::FromPlaces(places);
    float volume = 0;
    // Any other number of bytes leaves the volume at 0.
    if (bytes.size() == sizeof volume)
        std::memcpy(&volume, bytes.data(), sizeof volume);
    CheckStored(std::isfinite(volume));
    return volume;
}

SimulationEventPointer Unhide(const Places& places)
{
    std::vector<std::uint8_t> bytes = HiddenBytes::FromPlaces(places);
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    qdVerifierBIArchive archive(stream);
    SimulationEventPointer event;
    archive >> event;
    // Bytes left over behind repeated tools are their ids. Without them, customIds stays as the
    // event was loaded.
    if (auto* const tools = dynamic_cast<RepeatedToolsInFile*>(event.Get());
        tools && stream.GetPosition() < stream.GetSize())
        archive >> tools->value.customIds;
    return event;
}
} // namespace

/// Events that aren't repeated are deletions of no chunks, which every reader can repeat. The distance tells of moves
/// that nobody knows. For finished cuts there is a deletion beside every stock: older versions repeat it, too, and then
/// do all delayed cuts before.
void SaveEvent(qdVerifierBOArchive& archive, const SimulationEventPointer& event)
{
    // Static, so that an archive meets the same object each time. Boost tracks objects by their
    // address when they are saved through pointers, and can refer to the first one instead of
    // writing another.
    static const SimulationEventPointer unrepeated = misc::MakeAutoPointer<DeleteOrKeepChunksEvent>();
    static const SimulationEventPointer unknownMoves =
        misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(NamedChunks{{}, kUnknownMoves, ChunkSelection::These});
    // This comes first because HasClassInFiles would take these events for known ones. An event of
    // unknown moves is an unrepeated one as well, hence the second cast inside.
    if (dynamic_cast<const UnrepeatedEvent*>(event.Get()))
        archive << (dynamic_cast<const UnknownMovesEvent*>(event.Get()) ? unknownMoves : unrepeated);
    else if (HasClassInFiles(*event))
        archive << event;
    else
    {
        // Found by the address of the event, so the event has to live as long as the archive. The
        // map also keeps the deletion alive: if it were freed, another one could get its address,
        // and Boost would take it for the one already saved.
        SimulationEventPointer& standIn = archive.standIns[event.Get()];
        if (!standIn)
            standIn = Hide(event);
        archive << standIn;
    }
}

SimulationEventPointer LoadEvent(qdVerifierBIArchive& archive)
{
    SimulationEventPointer event;
    archive >> event;
    auto* const deletion = dynamic_cast<DeleteOrKeepChunksEvent*>(event.Get());
    if (!deletion || deletion->value.selection != ChunkSelection::These)
        return event;
    // Has to come before the next test, which takes a deletion without positions for an unrepeated
    // event whatever its distance is.
    if (deletion->value.positions.empty() && deletion->value.distance == kUnknownMoves)
        return misc::MakeAutoPointer<UnknownMovesEvent>();
    if (deletion->value.positions.empty())
        return misc::MakeAutoPointer<UnrepeatedEvent>();
    // These places hold a volume and must not reach Unhide, which would open them as an archive.
    if (deletion->value.distance == kFinishedCuts)
        return misc::MakeAutoPointer<CutsFinishedEvent>(UnhideVolume(deletion->value.positions));
    // A real deletion, with positions and a distance of its own, such as 0.5.
    if (deletion->value.distance != HiddenBytes::kDistance && deletion->value.distance != HiddenBytes::kNewerDistance)
        return event;
    // If the archive yields the same deletion again, the event unpacked the first time is
    // returned, so events shared on saving are shared after loading, too.
    SimulationEventPointer& hidden = archive.hiddenEvents[deletion];
    if (!hidden)
        hidden = Unhide(deletion->value.positions);
    return hidden;
}
} // namespace Verifier
