/*
 * Stores tool moves together with the traces they follow, and still reads the layouts of earlier
 * versions. Most traces are copied into local values, passed through the archive and, when
 * loading, built anew from them, so one function serves both directions. A move owns its trace
 * through a base pointer, which is why every kind of trace needs a registered cast and an exported
 * name. Saving and loading a move are separate functions whose order of fields must agree.
 */
#include "qdVerifierCore/src/persistence/StoredMoves.h"

#include "qdVerifierCore/src/persistence/StoredValues.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"

#include <boost/serialization/base_object.hpp>
#include <boost/serialization/export.hpp>

#include <algorithm>

namespace Verifier
{
namespace
{
using Frame = qdvToolTrace::Frame;
using Vector = qdvToolTrace::Vector;

using StoredTrace = StoredBase<qdvToolTrace>;

struct StoredLinearTrace
{
    auto GetFields() { return std::tie(base); }

    StoredTrace base;
};

struct StoredHelixTrace
{
    // Takes the common helix base, so both kinds of helix can use it. When saving, the copies hold
    // the values to write; when loading, they are overwritten.
    explicit StoredHelixTrace(const qdvHelixToolTrace& trace)
        : start(trace.GetStartPosition()), center(trace.GetCenter()), normal(trace.GetNormal())
    {
    }

    auto GetFields() { return std::tie(base, start, center, normal); }

    StoredTrace base;
    Frame start;
    Vector center;
    Vector normal;
};

/// Lets pointers to the base be stored and loaded.
template <class Trace>
void RegisterTrace()
{
    boost::serialization::void_cast_register<Trace, qdvToolTrace>();
}

template <class Archive>
void CheckFinite(std::initializer_list<float> values)
{
    // Values are examined only when loading; a single NaN or infinity rejects the file.
    if (Archive::is_loading::value && !std::ranges::all_of(values, [](float value) { return std::isfinite(value); }))
        ThrowUnknownFormat();
}
} // namespace
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::qdvAdditionalMoveParameters, 1)
BOOST_CLASS_VERSION(Verifier::qdvTwoPointHelixToolTrace, 1)
BOOST_CLASS_VERSION(Verifier::qdvThreadToolTrace, 2)
BOOST_CLASS_VERSION(Verifier::qdvOldThreadToolTrace, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvGeneralLinearToolTrace& trace, unsigned int)
{
    SerializeKind<qdvToolTrace, StoredLinearTrace>(archive, trace, trace.GetStartPosition(), trace.GetEndPosition());
}

template <class Archive>
void serialize(Archive& archive, qdvRevolvedLinearToolTrace& trace, unsigned int)
{
    // Each point goes with its axis, the start pair before the end pair.
    SerializeKind<qdvToolTrace, StoredLinearTrace>(
        archive, trace, trace.GetStartPoint(), trace.GetStartAxis(), trace.GetEndPoint(), trace.GetEndAxis());
}

template <class Archive>
void serialize(Archive& archive, qdvTwoPointHelixToolTrace& trace, unsigned int version)
{
    RegisterTrace<qdvTwoPointHelixToolTrace>();
    StoredHelixTrace base(trace);
    Frame end = trace.GetEndPosition();
    // From version 1 on, the common helix part is one object followed by the end. Version 0 has
    // the same values singly, with the end between start and center.
    SerializeAll(archive, When(version >= 1, base, end),
        When(version < 1, base.base, base.start, end, base.center, base.normal));
    if (Archive::is_loading::value)
        trace = {base.start, base.center, base.normal, end};
}

template <class Archive>
void serialize(Archive& archive, qdvSweepHelixToolTrace& trace, unsigned int)
{
    RegisterTrace<qdvSweepHelixToolTrace>();
    StoredHelixTrace base(trace);
    float sweepAngle = trace.GetSweepAngle();
    float height = trace.GetHeight();
    float radiusChange = trace.GetRadiusChange();
    SerializeAll(archive, base, sweepAngle, height, radiusChange);
    // Comes before the trace is rebuilt, so that no helix is made from such numbers.
    CheckFinite<Archive>({sweepAngle, height, radiusChange});
    if (Archive::is_loading::value)
        trace = {base.start, base.center, base.normal, sweepAngle, height, radiusChange};
}

template <class Archive>
void serialize(Archive& archive, qdvThreadToolTrace& trace, unsigned int version)
{
    RegisterTrace<qdvThreadToolTrace>();
    qdvThreadToolTrace::Data data = trace.GetData();
    // Files hold the angles as floats, so they go through these copies and are put back into data
    // after loading.
    auto startAngle = static_cast<float>(data.startSpindleAngle);
    auto endAngle = static_cast<float>(data.endSpindleAngle);
    if (version >= 2)
    {
        StoredTrace base;
        SerializeAll(archive, base, data.machineStart, data.stockStart, data.machineEnd, data.stockEnd,
            data.spindleAxis, data.hasSpindleAngles, startAngle, endAngle);
    }
    else // there were only the ends relative to the stock
    {
        // Saving uses the current version, so this branch only loads. The machine frames are not
        // in such files and keep the values that the trace had.
        qdvGeneralLinearToolTrace ends;
        SerializeAll(archive, ends, data.spindleAxis, When(version >= 1, data.hasSpindleAngles));
        // Needs a call of its own: the flag must have been read before it can decide whether
        // angles follow. In version 0 the flag is not stored and keeps its value from the trace.
        SerializeAll(archive, When(data.hasSpindleAngles, startAngle, endAngle));
        data.stockStart = ends.GetStartPosition();
        data.stockEnd = ends.GetEndPosition();
    }
    CheckFinite<Archive>({startAngle, endAngle});
    if (!Archive::is_loading::value)
        return;
    data.startSpindleAngle = startAngle;
    data.endSpindleAngle = endAngle;
    trace = qdvThreadToolTrace(data);
}

template <class Archive>
void serialize(Archive& archive, qdvOldThreadToolTrace& trace, unsigned int version)
{
    RegisterTrace<qdvOldThreadToolTrace>();
    StoredTrace base;
    Frame start = trace.GetOldStartFrame();
    Frame end = trace.GetOldEndFrame();
    float pitch = trace.GetPitch();
    float offset = trace.GetOffset();
    bool hasMarks = trace.HasMarks();
    VerifierUtil::StockSpindleAxis axis = trace.GetData().spindleAxis;
    if (version >= 1)
    {
        // Loads the thread part straight into the trace, which makes the axis copied above
        // outdated; it is therefore fetched again.
        SerializeAll(archive, base_object<qdvThreadToolTrace>(trace), start, end, pitch, offset, hasMarks);
        axis = trace.GetData().spindleAxis;
    }
    else
        SerializeAll(archive, base, start, end, pitch, offset, axis);
    CheckFinite<Archive>({pitch, offset});
    // Replaces the whole trace, including the thread part just loaded, of which only the axis is
    // carried over. Files of version 0 leave hasMarks as the trace had it.
    if (Archive::is_loading::value)
        trace = {start, end, pitch, offset, axis, hasMarks};
}

template <class Archive>
void serialize(Archive& archive, qdvAdditionalMoveParameters& parameters, unsigned int version)
{
    SerializeAll(archive, parameters.moveNumber, parameters.moveId, parameters.description, parameters.cutToolIndex,
        parameters.operation, parameters.isRapid,
        When(version >= 1, parameters.hasAutomaticTurning, parameters.isTurning));
}

void serialize(misc::qdBOBoostArchive& archive, qdvToolMove& move, unsigned int)
{
    // Saved through a pointer to the base, so that the file records which kind of trace it is.
    const qdvToolTrace* const trace = &move.GetTrace();
    const std::uint32_t state = move.GetState();
    // This is the order that loading expects from version 4 on: trace, parameters, removed volume,
    // state.
    archive << trace << move.GetParameters() << static_cast<float>(move.GetRemovedVolume()) << misc::AsLong(state);
}

/// Whether the move was simulated. The oldest moves don't tell, and are.
std::uint32_t LoadMoveState(misc::qdBIBoostArchive& archive, unsigned int version)
{
    std::uint32_t state = 1;
    if (version >= 3)
        archive >> misc::AsLong(state);
    else if (version == 2)
    {
        std::int32_t stateFromMinusOne = 0;
        archive >> stateFromMinusOne;
        // Version 2 counted from -1, so -1, 0 and 1 become 0, 1 and 2. Any other number, such as
        // 5, becomes 0.
        state = stateFromMinusOne >= -1 && stateFromMinusOne <= 1 ? stateFromMinusOne + 1 : 0;
    }
    return state;
}

void serialize(misc::qdBIBoostArchive& archive, qdvToolMove& move, unsigned int version)
{
    // The move takes over the trace; a null pointer is rejected before that.
    auto trace = static_cast<qdVerifierBIArchive&>(archive).LoadUnique<qdvToolTrace>();
    CheckStored(trace != nullptr);
    move.SetTrace(std::move(trace));

    qdvAdditionalMoveParameters parameters;
    archive >> parameters;
    CheckStored(parameters.moveNumber >= 0);
    if (version >= 4)
    {
        float removedVolume = 0;
        archive >> removedVolume;
        move.SetRemovedVolume(removedVolume);
        // A negative volume thus marks a move whose volume is not tracked. Moves before version 4
        // have no volume and keep the default of the parameters.
        parameters.EnableVolumeTracking(removedVolume >= 0); // what still waits counts, too
    }
    // Has to follow the block above, which still changes the parameters.
    move.SetParameters(parameters);
    move.SetState(LoadMoveState(archive, version));
}
} // namespace boost::serialization

// Three of these names differ from their classes. In particular, "qdvThreadToolTrace" in a file
// means qdvOldThreadToolTrace, while the class qdvThreadToolTrace is stored as
// "qdvGrindingThreadToolTrace". Matching them to the class names would load existing files as the
// wrong kind of trace.
BOOST_CLASS_EXPORT_GUID(Verifier::qdvAdditionalMoveParameters, "qdvAdditionalMoveParameters") // so files number them
BOOST_CLASS_EXPORT_GUID(Verifier::qdvGeneralLinearToolTrace, "qdvGeneralLinearToolTrace")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvRevolvedLinearToolTrace, "qdvRevolvedLinearToolTrace")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvTwoPointHelixToolTrace, "qdvHelixToolTrace")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvSweepHelixToolTrace, "qdvSweepHelixToolTrace")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvThreadToolTrace, "qdvGrindingThreadToolTrace")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvOldThreadToolTrace, "qdvThreadToolTrace")
