#pragma once

#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <vector>

using VerifierUtil::qdvRenderLine;
using VerifierUtil::qdvRenderTriangle;

/// Keeps what an engine draws. If the test fails, it saves a picture of it.
class Renderer : public VerifierUtil::qdvAbstractRenderer
{
public:
    ~Renderer() override;

    void DeleteGroup(std::uint32_t group) override;
    void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override;
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override;

    /// The length of the lines in the region, as far as they run in the direction.
    template <class IsInside>
    float MeasureLines(const MillingHost::Point& direction, const IsInside& isInside) const
    {
        float length = 0;
        for (const auto& [group, all] : lines)
            for (const qdvRenderLine& line : all)
                if (isInside((line.start + line.end) / 2))
                    length += std::abs(Dot(line.end - line.start, direction));
        return length;
    }

    /// The area of what lies level at a height, between two values of X.
    float MeasureFloor(float height, float left, float right) const;

    std::size_t CountBadEdges() const;

    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> triangles;
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};

/// The length of a line, as far as it runs between two values of X.
float MeasureBetween(const qdvRenderLine& line, float left, float right);

MillingHost::Tool MakeBallMill(double diameter);

/// A turning tool with this outline in its XZ plane.
MillingHost::Tool MakeInsert(std::span<const cadcam::qdTPoint2d<double>> corners);

/// An insert for threads of 60 degrees, whose tip is so wide.
MillingHost::Tool MakeThreadInsert(double depth, double tip);

/// Turns a bevel of 45 degrees at the end of a bar around the Z axis.
void TurnBevel(MillingHost& host, float rim, float top);

/// Checks that the picture shows all that the stock's nails meet, however narrow it is: finer nails show the same.
/// Where surfaces meet between nails, some corners of triangles may lie farther from the mesh.
void ExpectToShowTheStock(const MillingHost& host, const Renderer& renderer, double mostAstray = 0.01);

void MillCircle(MillingHost& host, float x, float y, float z, float radius);

/// Tests of this suite run with each kind of stock.
class RenderedSurfaces : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
};
