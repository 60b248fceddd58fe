/*
 * Compares volumes, areas and bounding boxes of simple shapes with values worked out by hand, in
 * float and in double. Most checks go through ExpectBox, which takes a shape by its base class.
 * Further tests cover leaning and turned shapes, the errors for missing directions, and the
 * visitor's choice of overload for each kind.
 */
#include "meshes/shapes/qdBox.h"
#include "meshes/shapes/qdClosedTorus.h"
#include "meshes/shapes/qdCone.h"
#include "meshes/shapes/qdCylinder.h"
#include "meshes/shapes/qdSphere.h"
#include "tests/meshes/MeshTesting.h"

#include <memory>
#include <numbers>

namespace cadcam
{
namespace
{
using std::numbers::pi;

template <class T>
void ExpectBox(const qd3dShape<T>& shape, const qdTPoint3d<T>& minimum, const qdTPoint3d<T>& maximum, T tolerance)
{
    // Asks for the box once and compares its six bounds, so a failure names the axis that is off.
    const qd3dBoundingBox<T> box = shape.GetBoundingBox();
    for (int axis = 0; axis < 3; ++axis)
    {
        EXPECT_NEAR(box.GetMinimum()[axis], minimum[axis], tolerance) << "axis " << axis;
        EXPECT_NEAR(box.GetMaximum()[axis], maximum[axis], tolerance) << "axis " << axis;
    }
}

template <class T>
class Shapes : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Shapes, Precisions);

TYPED_TEST(Shapes, HaveTheirVolumesAreasAndBoxes)
{
    using T = TypeParam;
    using Point = qdTPoint3d<T>;
    // The cone has radius 3 and height 4, so its slant is 5 and its side 15 pi; a cap at the tip
    // adds nothing. The truncated cone has slant 5 too: 25 pi for the side, pi and 16 pi for the
    // caps, 42 pi together. The open cylinder keeps its volume of 40 pi but loses 8 pi of caps. A
    // quarter turn about z swaps the box's 2 and 4.
    const struct
    {
        const char* name;
        std::unique_ptr<qd3dShape<T>> shape;
        double volume;
        double area;
        Point minimum;
        Point maximum;
    } cases[] = {
        {"cylinder", std::make_unique<qdCylinder<T>>(Point{0, 0, 0}, Point{0, 0, 10}, AllFaces, T(2)), 40 * pi, 48 * pi,
            {-2, -2, 0}, {2, 2, 10}},
        {"side of a cylinder", std::make_unique<qdCylinder<T>>(Point{0, 0, 0}, Point{0, 0, 10}, LateralFace, T(2)),
            40 * pi, 40 * pi, {-2, -2, 0}, {2, 2, 10}},
        {"cone", std::make_unique<qdCone<T>>(Point{1, 0, 0}, T(3), Point{5, 0, 0}, LateralFace | TopCap), 12 * pi,
            15 * pi, {1, -3, -3}, {5, 3, 3}},
        {"truncated cone", std::make_unique<qdTruncatedCone<T>>(Point{0, 4, 0}, T(1), Point{0, 0, 0}, T(4), AllFaces),
            28 * pi, 42 * pi, {-4, 0, -4}, {4, 4, 4}},
        {"sphere", std::make_unique<qdSphere<T>>(Point{1, 2, 3}, T(3)), 36 * pi, 36 * pi, {-2, -1, 0}, {4, 5, 6}},
        {"box", std::make_unique<qdBox<T>>(Point{0, 0, 0}, Point{2, 4, 6}, Point{0, 0, 7}, T(90)), 48, 88, {-2, -1, -3},
            {2, 1, 3}},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        // Volume and area may be off by a millionth of themselves, the box by a fixed length.
        EXPECT_NEAR(c.shape->GetVolume(), c.volume, c.volume * 1e-6);
        EXPECT_NEAR(c.shape->GetSurfaceArea(), c.area, c.area * 1e-6);
        ExpectBox(*c.shape, c.minimum, c.maximum, T(1e-6));
    }
}

TYPED_TEST(Shapes, LeaningDiscsTouchTheirBox)
{
    using T = TypeParam;
    const qdTPoint3d<T> top{3, 0, 4};
    // Upright on (3, 0, 4), a disc of radius 5 reaches 4 to the side and 3 up.
    ExpectBox<T>(qdCylinder<T>({0, 0, 0}, top, AllFaces, 5), {-4, -5, -3}, {7, 5, 7}, T(1e-5));
    // The tip at (3, 0, 4) is a single point here. It raises the top from 3 to 4 but stays within
    // the disc's reach of 4 along x.
    ExpectBox<T>(qdCone<T>({0, 0, 0}, 5, top, AllFaces), {-4, -5, -3}, {4, 5, 4}, T(1e-5));
}

TYPED_TEST(Shapes, AHalfTurnMovesTheCornersOfABox)
{
    using T = TypeParam;
    // About the diagonal of x and y it swaps the two.
    const qdBox<T> box({0, 0, 0}, {2, 4, 6}, {1, 1, 0}, 180);
    ExpectBox<T>(box, {-2, -1, -3}, {2, 1, 3}, T(1e-5));
    // True picks the upper side: the corner starts at (1, -2, 3), and the half turn swaps x and y
    // and negates z, which gives (-2, 1, -3).
    EXPECT_LT(Length(box.GetCorner(true, false, true) - qdTPoint3d<T>{-2, 1, -3}), 1e-5);
    // An axis without length is an error even when the angle is zero.
    EXPECT_EQ(GetError(
                  [] {
                      qdBox<T>({0, 0, 0}, {2, 4, 6}, {0, 0, 0}, 0).GetBoundingBox();
                  }),
        "Can't normalize null vector.");
}

TYPED_TEST(Shapes, ClosedTorusIsBoundedByACylinder)
{
    using T = TypeParam;
    const qdClosedTorus<T> torus;
    // The default torus reaches 125 around the z axis and stands on z = 0 rather than around it,
    // so its height of 50 lies wholly above.
    ExpectBox<T>(torus, {-125, -125, 0}, {125, 125, 50}, T(1e-4));
    EXPECT_EQ(GetError([&] { torus.GetVolume(); }), "This function is not implemented yet.");
}

TYPED_TEST(Shapes, NeedALineBetweenTheirCenters)
{
    using T = TypeParam;
    constexpr const char* kError = "center1 and center2 should be not equal";
    EXPECT_EQ(GetError([] { qdCylinder<T>({1, 2, 3}, {1, 2, 3}, AllFaces, 1); }), kError);
    EXPECT_EQ(GetError([] { qdClosedTorus<T>({1, 2, 3}, {1, 2, 3}, 1); }), kError);
    // Only equal centers are refused; a millionth apart still gives a direction, also in float.
    EXPECT_NO_THROW(qdCylinder<T>({0, 0, 0}, {0, 0, T(1e-6)}, AllFaces, 1));
}

// Writes down which overload each shape reaches, so the order of calls can be read from one
// string.
class KindNamer : public qd3dShapeVisitor<double>
{
public:
    void Visit(const qdBox<double>&) override { names += "box "; }
    void Visit(const qdCylinder<double>&) override { names += "cylinder "; }
    void Visit(const qdClosedTorus<double>&) override { names += "torus "; }
    void Visit(const qdTruncatedCone<double>&) override { names += "cone "; }
    void Visit(const qdSphere<double>&) override { names += "sphere "; }

    std::string names;
};

TEST(qd3dShapeVisitor, MeetsEveryKind)
{
    KindNamer namer;
    qdBox<double>().AcceptVisitor(namer);
    qdCylinder<double>().AcceptVisitor(namer);
    qdClosedTorus<double>().AcceptVisitor(namer);
    // A cone arrives at the overload for truncated cones and therefore adds "cone".
    qdCone<double>().AcceptVisitor(namer);
    qdSphere<double>().AcceptVisitor(namer);
    EXPECT_EQ(namer.names, "box cylinder torus cone sphere ");
}
} // namespace
} // namespace cadcam
