#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

namespace Verifier
{
/// Shapes that show in the host's picture what some code is doing, for whoever looks for a fault. They stay until they
/// are cleared.
///
/// Several threads may add and draw. Whoever adds asks his setting first, so that nothing is spent when it is off.
class qdvDebugDrawGroup
{
public:
    using Box = cadcam::qd3dBoundingBox<float>;
    using Color = VerifierUtil::Color;
    using Place = cadcam::qdTPoint3d<float>;

    static constexpr Color kRed{1, 0, 0, 1};
    static constexpr Color kGreen{0, 1, 0, 1};
    static constexpr Color kBlue{0, 0, 1, 1};
    static constexpr Color kYellow{1, 1, 0, 1};
    static constexpr Color kOrange{1, 0.5f, 0, 1};

    struct Point
    {
        Place place;
        float size; ///< in pixels
        Color color;
    };

    struct Line
    {
        Place from;
        Place to;
        float width; ///< in pixels
        Color color;
    };

    struct Triangle
    {
        std::array<Place, 3> corners; ///< counter-clockwise as one looks at it
        Color color;
    };

    struct Text
    {
        Place place; ///< of the left end
        std::wstring text;
        Color color;
    };

    struct Shapes
    {
        std::vector<Point> points;
        std::vector<Line> lines;
        std::vector<Triangle> triangles;
        std::vector<Text> texts;
    };

    /// The group of that name, which all engines of the process share. It is made when it is asked for the first time.
    static qdvDebugDrawGroup& Get(const std::string& name);

    /// Calls the function for the shapes of every named group.
    static void VisitAll(const std::function<void(const Shapes&)>& visit);
    static void ClearAll();

    void AddPoint(const Place& place, float size, const Color& color);
    void AddLine(const Place& from, const Place& to, const Color& color, float width = 1);
    void AddTriangle(const std::array<Place, 3>& corners, const Color& color);
    void AddText(const Place& place, std::wstring text, const Color& color);

    /// The edges of a box that stands in a frame. An empty one has none.
    void AddBox(const Box& box, const Color& color, float width = 1, const MATH::Frame<float>& frame = {});

    void AddFaces(const Box& box, const Color& color);

    void Clear();
    void Visit(const std::function<void(const Shapes&)>& visit) const;

private:
    mutable std::mutex m_mutex;
    Shapes m_shapes;
};
} // namespace Verifier
