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
/// Makes stocks of what hosts define. All throw `qdAbortedOperationException` when the host stops them.
class StockCreator
{
public:
    using Workpiece = misc::qdAutoPointer<qdvWorkpiece>;

    /// The progress handler may be null; the stocks keep it.
    StockCreator(const qdvParameters& parameters, qdKinetraVerifierProgressHandler* progressHandler)
        : m_parameters(parameters), m_progressHandler(progressHandler)
    {
    }

    /// `epsilon` is how near two of its coordinates may be to count as one.
    Workpiece Create(const VerifierUtil::qdvInitStockGeometry& definition, float epsilon) const;

    /// The definition of a stock again, but only what lies in a box.
    Workpiece CreatePart(const qdvWorkpiece& whole, const geom::TAlignedBox3<float>& box, float precision) const;

    /// Lets a stock that was loaded be as if it had been made here.
    void SetupWorkpiece(qdvWorkpiece& workpiece) const;

    /// The stock turns as the host has chosen, or about the axis that it is symmetric about.
    void SetupSpindle(qdvWorkpiece& stock) const;

private:
    static Workpiece CreateEmpty(VerifierUtil::WorkpieceRepresentations representation);
    void CheckMemory(
        const qdvWorkpiece& workpiece, const VerifierUtil::qdvInitStockGeometry& definition, float precision) const;

    const qdvParameters& m_parameters;
    qdKinetraVerifierProgressHandler* const m_progressHandler;
};
} // namespace Verifier
