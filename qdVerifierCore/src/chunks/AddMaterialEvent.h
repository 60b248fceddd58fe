#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// The material of another stock was added. Both are of the extended model.
class AddMaterialEvent : public SimulationEvent
{
public:
    using Material = misc::qdAutoPointer<qdvWorkpiece>;

    /// The material mustn't change any more.
    explicit AddMaterialEvent(Material material = {});
    ~AddMaterialEvent() override;

    Material& GetMaterial() { return m_material; }

    /// Whether it adds exactly that, whatever the chunks are called.
    bool Adds(const qdvExtFieldWorkpiece& material) const;

    /// Throws for a height field.
    void Apply(const SimulationEventContext& context) const override;
    bool CanChangeParts() const override { return false; }

private:
    Material m_material;
};
} // namespace Verifier
