#pragma once

#include "foundation/Visitor.h"
#include "foundation/qdAutoPointer.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace VerifierUtil
{
class qdvInitStockCube;
class qdvInitStockOffsettedMesh;

/// One operation for every kind of stock that a host can define.
using qdvInitStockGeometryVisitor = misc::Visitor<const qdvInitStockRevolved, const qdvInitStockOffsettedMesh,
    const qdvInitStockMesh, const qdvInitStockCylinder, const qdvInitStockCube, const qdvInitStockGeometry>;

/// What a stock is made from. By itself it is only a box of space, without material.
class qdvInitStockGeometry
{
public:
    using Box = cadcam::qd3dBoundingBox<float>;

    qdvInitStockGeometry() = default;
    explicit qdvInitStockGeometry(const Box& box) : m_box(box) {}
    virtual ~qdvInitStockGeometry() = default;

    virtual void Accept(qdvInitStockGeometryVisitor& visitor) const { visitor.Visit(*this); }
    virtual misc::qdAutoPointer<qdvInitStockGeometry> Clone() const
    {
        return misc::MakeAutoPointer<qdvInitStockGeometry>(m_box);
    }

    const Box& GetBoundingBox() const { return m_box; }

protected:
    void SetBoundingBox(const Box& box) { m_box = box; }

private:
    Box m_box;
};

/// Makes a class a kind of its own to visitors and copies.
template <class Kind>
class qdvInitStockKind : public qdvInitStockGeometry
{
public:
    using qdvInitStockGeometry::qdvInitStockGeometry;

    void Accept(qdvInitStockGeometryVisitor& visitor) const override { visitor.Visit(static_cast<const Kind&>(*this)); }
    misc::qdAutoPointer<qdvInitStockGeometry> Clone() const override
    {
        return misc::MakeAutoPointer<Kind>(static_cast<const Kind&>(*this));
    }
};
} // namespace VerifierUtil
