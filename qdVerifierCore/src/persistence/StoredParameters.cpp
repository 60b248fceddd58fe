/*
 * Carries the host's settings between a live engine and an archive, with a StoredParameters object
 * in between. Saving fills it from the parameters and the view and writes it out. Loading reads
 * over an object that already holds the present state, so a field that a file lacks keeps its
 * present value unless the code sets another, and RestoreTo then hands the result back. One
 * serialize function serves both directions, so the order of its fields is the file format and the
 * version tells which of them are there.
 */
#include "qdVerifierCore/src/persistence/StoredParameters.h"

#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <boost/serialization/utility.hpp>
#include <boost/serialization/vector.hpp>

#include <cmath>

namespace Verifier
{
namespace
{
using Mode = VerifierUtil::WorkpieceDrawModes;

// Archives below this have no separate draw mode record. Reading one from them would take bytes
// that belong to whatever follows.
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
        // Version 0 has a flag and three numbers after the stops. They are read into throwaway
        // variables just to bring the archive to the next field.
        bool unusedFlag = false;
        float unusedLimit = 0;
        SerializeAll(archive, pairs, When(version == 0, unusedFlag, unusedLimit, unusedLimit, unusedLimit));
        stops.clear();
        for (const auto& [value, color] : pairs)
            if (!std::isnan(value)) // which has no place among the others
                stops.push_back({value, color});
    }

    StoredParameters::ColorStops stops;
};

/// How the surface of the stock is coloured.
struct StoredVisualizer
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        // The mode is written here, but a loaded number goes nowhere: drawMode comes back through
        // LoadDrawMode.
        auto colorMode = static_cast<std::int32_t>(parameters.drawMode);
        // These three only hold their places in the record. Saving writes the fixed values,
        // loading drops what it reads.
        bool firstFlag = false;
        float transparency = 0.8f;
        bool secondFlag = true;
        archive& colorMode;
        // The file has no key beside a scheme, so its position alone ties it to a draw mode.
        // Reordering kStoredSchemes would give old files the wrong colours.
        for (StoredParameters::ColorStops& stops : parameters.colorStops)
        {
            StoredColorScheme scheme{stops};
            archive& scheme;
            // The scheme worked on a copy of the stops, so what it has read must be brought back.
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

// A view without a custom tool gives a null pointer here, and RestoreTo turns that into a view
// without one again.
StoredParameters::StoredParameters(const qdvParameters& from, const qdvView& view)
    : parameters(from),
      nextStock(from.m_stocks.GetNext()),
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
    // Restored before anything is assigned, so if this throws, the target and the view are still
    // as they were.
    const misc::qdAutoPointer<qdvTool> tool = customTool ? customTool->Restore() : misc::qdAutoPointer<qdvTool>();
    target = parameters;
    // The file's model and precision were read into nextStock and not into parameters.m_stocks, so
    // the assignment above alone would bring back the choice from before loading.
    target.m_stocks.Set(&StockForm::model, nextStock.model);
    target.m_stocks.Set(&StockForm::precision, nextStock.precision);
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

// Boost stores these numbers with the classes and passes them to the serialize functions. Whoever
// adds or drops a field must raise the number and keep a branch for the files before it.
BOOST_CLASS_VERSION(Verifier::StoredColorScheme, 1)
BOOST_CLASS_VERSION(Verifier::StoredParameters, 8)

namespace boost::serialization
{
using namespace Verifier;

/// What came one after the other with newer versions. The parameters keep what a file doesn't tell, apart from values
/// that belong to the stock in it.
template <class Archive>
void SerializeLaterParameters(Archive& archive, StoredParameters& stored, unsigned int version)
{
    // Each flag has its own bit: both set give 3, precision alone gives 2, and reading 2 back
    // clears keepsStockModel and sets keepsStockPrecision.
    constexpr std::uint32_t kKeepsModel = 1;
    constexpr std::uint32_t kKeepsPrecision = 2;
    qdvParameters& p = stored.parameters;
    bool unusedFlag = false;
    std::uint32_t kept = // older readers skip it, and older files have 0
        (stored.keepsStockModel ? kKeepsModel : 0) | (stored.keepsStockPrecision ? kKeepsPrecision : 0);
    // Fields that would otherwise keep the host's present value get a fixed one when the file is
    // too old to have them. A file of version 6 brings its own m_stopOnCollision, but gets a
    // threshold of 45 and counts of 0.
    if (version < 6)
        p.m_stopOnCollision = false;
    if (version < 7)
        p.m_climbAndConventionalThreshold = 45;
    if (version < 8)
        p.m_loadedStockToolCount = p.m_loadedStockMoveCount = 0;
    SerializeAll(archive, When(version >= 1, unusedFlag, misc::AsLong(kept)),
        When(version >= 4, p.m_experimentalSettings), When(version >= 5, stored.nextStock.additiveBox),
        When(version >= 6, p.m_stopOnCollision), When(version >= 7, p.m_climbAndConventionalThreshold),
        When(version >= 8, p.m_loadedStockToolCount, p.m_loadedStockMoveCount));
    stored.keepsStockModel = kept & kKeepsModel;
    stored.keepsStockPrecision = kept & kKeepsPrecision;
}

template <class Archive>
void serialize(Archive& archive, StoredParameters& stored, unsigned int version)
{
    qdvParameters& p = stored.parameters;
    // Bound as flute, shaft, arbor, holder, whereas the file has the shaft last. The names keep
    // the two orders apart.
    auto& [fluteColor, shaftColor, arborColor, holderColor] = p.m_toolColors;
    VerifierUtil::qdvCollisionColorMode& colorMode = p.m_collisionColorMode;
    VerifierUtil::qdvToolBehavior& behavior = p.m_toolBehavior;
    bool unusedFlag = false;
    // The conditions for colorMode and behavior exclude each other in pairs, so one form of each
    // is read. Older files have just two fields of colorMode and four of behavior; the rest stay
    // as they are.
    SerializeAll(archive, When(version >= 2, colorMode),
        When(version < 2, colorMode.m_projectedCollisionColor, colorMode.m_markCollidingElementsOnly),
        p.m_forceWatertightTriangulation, When(version < 4, unusedFlag), p.m_checkStock, When(version >= 3, behavior),
        When(version < 3, behavior.Flute, behavior.Shaft, behavior.Arbor, behavior.Holder), p.m_turningRotaryAxis,
        p.m_turningSpindleMode, stored.nextStock.precision, p.m_collisionTolerance);
    // No count is written, so the number of these tolerances is part of the format.
    for (float& tolerance : p.m_partCollisionTolerances)
        archive& tolerance;
    SerializeAll(archive, p.m_rapidCollisionTolerance, p.m_rapidAccelerationTolerance, p.m_cuttingTolerance,
        p.m_initialStockTolerance, p.m_targetsVisible, p.m_toolVisible, p.m_workpieceVisible, p.m_measurementVisible,
        p.m_targetColor, p.m_spareColor, fluteColor, arborColor, holderColor, shaftColor, stored.drawsCustomTools,
        stored.customToolPosition, stored.customTool);

    // Saving writes true. A file with false has no visualizer record, and the colours then stay as
    // they are.
    bool hasVisualizer = true;
    archive& hasVisualizer;
    if (hasVisualizer)
    {
        StoredVisualizer visualizer{stored};
        archive& visualizer;
    }
    SerializeAll(
        archive, stored.nextStock.model, p.m_floatingPointExceptionsRequested, p.m_floatingPointExceptionsActive);
    SerializeLaterParameters(archive, stored, version);
}
} // namespace boost::serialization

namespace Verifier
{
void SaveParameters(qdVerifierBOArchive& archive, const StoredParameters& parameters)
{
    // Joined with what is there, since the simulation list may have set the flag already and a
    // plain assignment could clear it.
    archive.savesAddedMaterial |= parameters.parameters.m_toolBehavior.AddsMaterial();
    archive << parameters;
}

void LoadParameters(qdVerifierBIArchive& archive, StoredParameters& parameters)
{
    archive >> parameters;
    // The axis is a value from the file like the others, so it is checked before a caller can go
    // on with it.
    CheckAxis(parameters.parameters.m_turningRotaryAxis);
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
    // Starts from the present mode and is assigned only after the read has succeeded.
    StoredDrawMode drawMode{parameters.drawMode};
    archive >> drawMode;
    parameters.drawMode = drawMode.mode;
}
} // namespace Verifier
