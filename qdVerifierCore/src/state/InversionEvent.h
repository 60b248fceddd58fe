/*
 * Repeats an inversion of the stock when moves are simulated again, which needs an extended
 * workpiece and the whole stock at once.
 */
#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/InvertStock.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
/// Material and air were exchanged within the stock's box.
class InversionEvent : public SimulationEvent
{
public:
    // Air becomes material, so no smaller space is given.
    Box GetAddedSpace() const override { return kEverywhere; }
    void Apply(const SimulationEventContext& context) const override
    {
        InvertStock(RequireExtended(context.workpiece, "Height fields can't be inverted!"));
    }
    bool CanChangeParts() const override { return false; }
};
} // namespace Verifier
