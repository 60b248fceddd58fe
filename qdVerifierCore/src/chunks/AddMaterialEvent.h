#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// The material of another stock was added, which mustn't change any more. Both are of the extended model.
class AddMaterialEvent : public EventWith<misc::qdAutoPointer<qdvWorkpiece>>
{
public:
    using EventWith::EventWith;

    /// Whether it adds exactly that, whatever the chunks are called.
    bool Adds(const qdvExtFieldWorkpiece& material) const;

    Box GetAddedSpace() const override { return kEverywhere; }

    /// Throws for a height field.
    void Apply(const SimulationEventContext& context) const override;
    bool CanChangeParts() const override { return false; }
};
} // namespace Verifier
