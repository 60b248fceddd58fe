#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace VerifierUtil
{
class qdvInitStockGeometry;
}

namespace cadcam
{
template <class T>
class qd3dBoundingBox;
}

namespace Verifier
{
class qdvEngine;
class qdvExtFieldWorkpiece;
class qdvParameters;
class qdvWorkpiece;

/// Makes what the host defines as its stock the current stock of an engine. Until that is done the engine keeps the one
/// that it has.
class StockCreator
{
public:
    using Workpiece = misc::qdAutoPointer<qdvWorkpiece>;

    explicit StockCreator(qdvEngine& engine);

    /// Starts a new simulation on a new stock. `epsilon` is how near two of its coordinates may be to count as one.
    /// Throws `qdAbortedOperationException` when the host stops it.
    void Create(const VerifierUtil::qdvInitStockGeometry& definition, float epsilon);

    /// The same, but false when the host stops it; the engine then has no stock at all.
    bool TryCreate(const VerifierUtil::qdvInitStockGeometry& definition, float epsilon);

    /// Makes the current stock anew from its definition, with the parameters of now, and runs all moves on it.
    void Recreate();

    /// The definition of a stock again, but only what lies in a box. No move is simulated on it.
    Workpiece CreatePart(const qdvWorkpiece& whole, const cadcam::qd3dBoundingBox<float>& box, float precision) const;

    /// Connects a stock to the engine; also for those that were loaded.
    void SetupWorkpiece(qdvWorkpiece& workpiece) const;

    /// The stock turns as the host has chosen, or about the axis that it is symmetric about.
    void SetupSpindle(qdvExtFieldWorkpiece& stock) const;

    /// A stock without any nails, of the model that the parameters ask for.
    Workpiece CreateWorkpiece() const;
    static Workpiece CreateWorkpieceForRepresentation(VerifierUtil::WorkpieceRepresentations representation);

private:
    Workpiece Build(const VerifierUtil::qdvInitStockGeometry& definition, float epsilon) const;
    void HealIfWanted(qdvExtFieldWorkpiece& stock) const;
    void CheckMemory(const qdvWorkpiece& workpiece, const VerifierUtil::qdvInitStockGeometry& definition) const;

    qdvEngine& m_engine;
    const qdvParameters& m_parameters;
};
} // namespace Verifier
