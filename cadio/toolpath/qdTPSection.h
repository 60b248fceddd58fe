#pragma once

#include "cadio/toolpath/qdMovesAccessor.h"
#include "cadio/toolpath/qdTPSectionFit.h"

#include <cstdint>
#include <map>
#include <variant>

namespace cadcam
{
class qdTPContour;
class qdTPLink;

/// Any moves.
class qdTPPolyLineFit : public qdTPSectionFit
{
public:
    qdTPPolyLineFit() = default;
    explicit qdTPPolyLineFit(Moves moves) : qdTPSectionFit(std::move(moves)) {}

    void AcceptVisitor(qdTPSFitVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdTPSectionFit> DeepCopy() const override
    {
        return misc::MakeAutoPointer<qdTPPolyLineFit>(CopyMoves());
    }
};

/// Is told which kind of section it has come to.
using qdTPSectionVisitor = misc::Visitor<const qdTPLink, const qdTPContour>;

/// Moves without a break. What is added at the end never joins a helix.
class qdTPSection : public qdMovesAccessor<qdTPSectionFit, qdTPPolyLineFit>
{
public:
    using Attribute = std::variant<bool, std::int32_t, std::uint32_t, double>;
    using Attributes = std::map<std::int32_t, Attribute>;

    virtual void AcceptVisitor(qdTPSectionVisitor& visitor) const = 0;

    Attributes attributes; ///< the files name them by numbers only

protected:
    explicit qdTPSection(const Attributes& attributes) : attributes(attributes) {}

    void PrepareInsertion() override;
};

/// Cuts.
class qdTPContour : public qdTPSection
{
public:
    explicit qdTPContour(const Attributes& attributes = {}) : qdTPSection(attributes) {}

    void AcceptVisitor(qdTPSectionVisitor& visitor) const override { visitor.Visit(*this); }
};

/// Leads from one contour to the next.
class qdTPLink : public qdTPSection
{
public:
    explicit qdTPLink(const Attributes& attributes = {}) : qdTPSection(attributes) {}

    void AcceptVisitor(qdTPSectionVisitor& visitor) const override { visitor.Visit(*this); }

    std::int32_t kind = 2;
};
} // namespace cadcam
