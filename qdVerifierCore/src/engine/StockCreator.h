#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier::geom
{
template <class T>
struct TAlignedBox3;
}

namespace Verifier
{
/// Creates stocks from the host's definitions. All functions throw `qdAbortedOperationException` if the host stops
/// them.
class StockCreator
{
public:
    using Workpiece = misc::qdAutoPointer<qdvWorkpiece>;

    /// The progress handler may be null. The new stocks keep a pointer to it.
    StockCreator(const qdvParameters& parameters, qdKinetraVerifierProgressHandler* progressHandler)
        : m_parameters(parameters), m_progressHandler(progressHandler)
    {
    }

    /// Coordinates of the stock that are closer than `epsilon` count as equal.
    Workpiece Create(const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition, float epsilon) const;

    /// Creates the part of another stock's initial state that lies in a box.
    Workpiece CreatePart(const qdvWorkpiece& whole, const geom::TAlignedBox3<float>& box, float precision) const;

    /// Prepares a loaded stock like one that was created here.
    void SetupWorkpiece(qdvWorkpiece& workpiece) const;

    /// Sets the spindle as the host has chosen, or about the stock's axis of symmetry.
    void SetupSpindle(qdvWorkpiece& stock) const;

private:
    static Workpiece CreateEmpty(VerifierUtil::WorkpieceRepresentations representation);
    static void CheckMemory(
        const qdvWorkpiece& workpiece, const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition);

    const qdvParameters& m_parameters;
    qdKinetraVerifierProgressHandler* const m_progressHandler;
};
} // namespace Verifier
