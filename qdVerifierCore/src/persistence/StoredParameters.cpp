#include "qdVerifierCore/src/persistence/StoredParameters.h"

#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <boost/serialization/utility.hpp>
#include <boost/serialization/vector.hpp>

namespace Verifier
{
namespace
{
using Mode = VerifierUtil::WorkpieceDrawModes;

constexpr std::uint32_t kFirstVersionWithDrawMode = 913;

/// The draw modes whose colours are kept, in the order of the file.
constexpr std::array<Mode, 7> kStoredSchemes{VerifierUtil::WDM_TOOL, VerifierUtil::WDM_OPERATION,
    VerifierUtil::WDM_DEVIATION, VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH, VerifierUtil::WDM_HEIGHT_CHANGE,
    VerifierUtil::WDM_ORIENTATION_CHANGE, VerifierUtil::WDM_CHUNKS};

struct StoredColorScheme
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        std::vector<std::pair<float, qdvColorData>> pairs;
        for (const qdvColorScheme::Stop& stop : stops)
            pairs.emplace_back(stop.value, stop.color);
        archive& pairs;
        stops.clear();
        for (const auto& [value, color] : pairs)
            stops.push_back({value, color});
        if (version == 0)
            SkipOldRange(archive);
    }

    template <class Archive>
    static void SkipOldRange(Archive& archive)
    {
        bool flag = false;
        float value = 0;
        SerializeAll(archive, flag, value, value, value);
    }

    StoredParameters::ColorStops stops;
};

/// How the surface of the stock is coloured.
struct StoredVisualizer
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        auto colorMode = static_cast<std::int32_t>(parameters.drawMode);
        bool firstFlag = false;
        float transparency = 0.8f;
        bool secondFlag = true;
        archive& colorMode;
        for (StoredParameters::ColorStops& stops : parameters.colorStops)
        {
            StoredColorScheme scheme{stops};
            archive& scheme;
            stops = scheme.stops;
        }
        SerializeAll(archive, parameters.surfaceColor, firstFlag, transparency, parameters.collisionColor, secondFlag,
            parameters.parameters.m_meshQuality);
    }

    StoredParameters& parameters;
};

struct StoredDrawMode
{
    auto GetFields() { return std::tie(mode); }

    Mode mode;
};
} // namespace

StoredParameters::StoredParameters(const qdvParameters& from, const qdvView& view)
    : parameters(from),
      drawsCustomTools(view.drawsCustomTools),
      customToolPosition(view.customToolPosition),
      customTool(
          view.customTool ? misc::MakeAutoPointer<StoredTool>(*view.customTool) : misc::qdAutoPointer<StoredTool>()),
      surfaceColor(view.visualizer.defaultColor),
      collisionColor(view.visualizer.collisionColor),
      drawMode(view.visualizer.drawMode)
{
    for (std::size_t i = 0; i < kStoredSchemes.size(); ++i)
        colorStops[i] = view.visualizer.GetColorScheme(kStoredSchemes[i]).GetStops();
}

void StoredParameters::RestoreTo(qdvParameters& target, qdvView& view) const
{
    const misc::qdAutoPointer<qdvTool> tool = customTool ? customTool->Restore() : misc::qdAutoPointer<qdvTool>();
    target = parameters;
    view.drawsCustomTools = drawsCustomTools;
    view.customToolPosition = customToolPosition;
    view.customTool = tool;
    view.visualizer.defaultColor = surfaceColor;
    view.visualizer.collisionColor = collisionColor;
    view.visualizer.drawMode = drawMode;
    for (std::size_t i = 0; i < kStoredSchemes.size(); ++i)
        view.visualizer.GetColorScheme(kStoredSchemes[i]).SetStops(colorStops[i]);
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredColorScheme, 1)
BOOST_CLASS_VERSION(Verifier::StoredParameters, 8)

namespace boost::serialization
{
using namespace Verifier;

/// What came one after the other with newer versions. The parameters keep what a file doesn't tell, apart from values
/// that belong to the stock in it.
template <class Archive>
void SerializeLaterParameters(Archive& archive, qdvParameters& p, unsigned int version)
{
    bool unusedFlag = false;
    std::uint32_t unusedNumber = 0;
    if (version >= 1)
        SerializeAll(archive, unusedFlag, misc::AsLong(unusedNumber));
    if (version >= 4)
        archive& p.m_experimentalSettings;
    if (version >= 5)
        archive& p.m_additiveBox;
    if (version >= 6)
        archive& p.m_stopOnCollision;
    else
        p.m_stopOnCollision = false;
    if (version >= 7)
        archive& p.m_climbAndConventionalThreshold;
    else
        p.m_climbAndConventionalThreshold = 45;
    if (version >= 8)
        SerializeAll(archive, p.m_loadedStockToolCount, p.m_loadedStockMoveCount);
    else
        p.m_loadedStockToolCount = p.m_loadedStockMoveCount = 0;
}

template <class Archive>
void SerializeBehavior(Archive& archive, VerifierUtil::qdvToolBehavior& behavior, unsigned int version)
{
    if (version >= 3)
        archive& behavior;
    else
        SerializeAll(archive, behavior.Flute, behavior.Shaft, behavior.Arbor, behavior.Holder);
}

template <class Archive>
void serialize(Archive& archive, StoredParameters& stored, unsigned int version)
{
    qdvParameters& p = stored.parameters;
    bool unusedFlag = false;
    if (version >= 2)
        archive& p.m_collisionColorMode;
    else
        SerializeAll(archive, p.m_collisionColorMode.m_projectedCollisionColor,
            p.m_collisionColorMode.m_markCollidingElementsOnly);
    archive& p.m_forceWatertightTriangulation;
    if (version < 4)
        archive& unusedFlag;
    archive& p.m_checkStock;
    SerializeBehavior(archive, p.m_toolBehavior, version);
    SerializeAll(archive, p.m_turningRotaryAxis, p.m_turningSpindleMode, p.m_precision, p.m_collisionTolerance);
    for (float& tolerance : p.m_partCollisionTolerances)
        archive& tolerance;
    SerializeAll(archive, p.m_rapidCollisionTolerance, p.m_rapidAccelerationTolerance, p.m_cuttingTolerance,
        p.m_initialStockTolerance, p.m_targetsVisible, p.m_toolVisible, p.m_workpieceVisible, p.m_measurementVisible,
        p.m_targetColor, p.m_spareColor, p.m_fluteColor, p.m_arborColor, p.m_holderColor, p.m_shaftColor,
        stored.drawsCustomTools, stored.customToolPosition, stored.customTool);

    bool hasVisualizer = true;
    archive& hasVisualizer;
    if (hasVisualizer)
    {
        StoredVisualizer visualizer{stored};
        archive& visualizer;
    }
    SerializeAll(archive, p.m_dataModel, p.m_floatingPointExceptionsRequested, p.m_floatingPointExceptionsActive);
    SerializeLaterParameters(archive, p, version);
}
} // namespace boost::serialization

namespace Verifier
{
void SaveParameters(qdVerifierBOArchive& archive, const StoredParameters& parameters)
{
    archive.savesAddedMaterial |= parameters.parameters.m_toolBehavior.AddsMaterial();
    archive << parameters;
}

void LoadParameters(qdVerifierBIArchive& archive, StoredParameters& parameters)
{
    archive >> parameters;
}

void SaveDrawMode(qdVerifierBOArchive& archive, const StoredParameters& parameters)
{
    const StoredDrawMode drawMode{parameters.drawMode};
    archive << drawMode;
}

void LoadDrawMode(qdVerifierBIArchive& archive, StoredParameters& parameters)
{
    if (archive.GetVersion() < kFirstVersionWithDrawMode)
        return;
    StoredDrawMode drawMode{parameters.drawMode};
    archive >> drawMode;
    parameters.drawMode = drawMode.mode;
}
} // namespace Verifier
