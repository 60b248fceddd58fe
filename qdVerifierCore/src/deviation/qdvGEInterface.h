#pragma once

#include "qdVerifierCore/src/deviation/DistanceFunctor.h"
#include "qdVerifierCore/src/deviation/StockDeviations.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <memory>
#include <optional>

namespace Verifier
{
/// Compares the stock with the targets: where too much is gone, and where too much is left.
///
/// Every point of the stock keeps its deviation, so after a cut only new points are measured. The lists of gouges and
/// excesses are kept as well, until something changes that they depend on, and where the stock stays as it is, what
/// they consist of stays, too.
class qdvGEInterface
{
public:
    using Targets = std::vector<VerifierUtil::TargetData>;
    using Reports = std::vector<VerifierUtil::GougeReport>;
    using Settings = VerifierUtil::GougeExcessSettings;

    /// The moves, which gouges name, must outlive the object.
    explicit qdvGEInterface(const qdvSimulationList& simulation) : m_simulation(simulation) {}

    /// Throws for a target without a sound mesh. With `pullDown`, only what can be seen of the targets from above
    /// counts for a height field.
    void SetTargets(const Targets& targets, bool pullDown, bool hasSeparateBodies);
    void CopyTargets(const qdvGEInterface& source); ///< with their settings
    void ClearTargets();
    const Targets& GetTargets() const { return m_targets; }
    bool PullsTargetsDown() const { return m_pullDown; }
    bool HasSeparateBodies() const { return m_hasSeparateBodies; }

    /// All targets without an id, else that one; ids that don't exist are left alone.
    void SetTargetColor(float red, float green, float blue, float alpha, std::optional<int> id);

    // All throw when there is no such target.
    float GetGougeThreshold(int id) const { return GetTarget(id).gougeThreshold; }
    float GetExcessThreshold(int id) const { return GetTarget(id).excessThreshold; }
    void SetGougeThreshold(float threshold, int id);
    void SetExcessThreshold(float threshold, int id);

    /// A changed threshold replaces those of all targets.
    void SetSettings(const Settings& settings);

    void OnStockChanged();

    /// Starts in the background what the first comparison with this stock needs. To be called before points of it are
    /// measured, unless all of it is.
    void PrepareForStock(const qdvWorkpiece& workpiece);

    /// Whether the deviations that the nails of a stock know are from these targets and settings.
    bool HasMeasured(const qdvWorkpiece& workpiece) const;

    /// Another one after each change that shows in the colours of the stock, besides those of the stock itself.
    std::uint64_t GetVersion() const { return m_version; }

    /// Measures what isn't measured yet. Throws `qdAbortedOperationException` when the host stops it.
    void FillStockDeviation(qdvWorkpiece& workpiece, qdKinetraVerifierProgressHandler* progressHandler);
    void FillStockDeviation(qdvWorkpiece& workpiece);

    /// The deviation of one point of the surface, which also gets it; 0 without targets, and on the bottom of height
    /// fields, which isn't measured. The normal is in the frame of the stock.
    float MeasurePoint(const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, qdvVertexData& data);

    const Reports& GetGougeList(qdvWorkpiece& workpiece) { return GetList(true, workpiece); }
    const Reports& GetExcessList(qdvWorkpiece& workpiece) { return GetList(false, workpiece); }

private:
    const VerifierUtil::TargetData& GetTarget(int id) const;
    VerifierUtil::TargetData& GetTarget(int id);
    struct List
    {
        std::optional<Reports> reports;
        ge::DeviatingPoints points; ///< of the stock below, as they were after so many changes
        const qdvWorkpiece* stock = nullptr;
        std::uint64_t changeCount = 0;
    };

    void DropLists();
    const Reports& GetList(bool isGouge, qdvWorkpiece& workpiece);

    const qdvSimulationList& m_simulation;
    Targets m_targets;
    bool m_pullDown = true;
    bool m_hasSeparateBodies = false;
    Settings m_settings;
    std::unique_ptr<ge::DistanceFunctor> m_distances; ///< only with targets
    std::uint64_t m_measurement = 0;                  ///< another one when it would give other deviations
    std::uint64_t m_version = 0;
    List m_gouges;
    List m_excesses;
};
} // namespace Verifier
