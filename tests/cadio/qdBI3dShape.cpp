/*
 * Builds binary records of shapes, reads each with qdBI3dShape and compares the result as text.
 * MakeRecord writes the bytes, Describe reads them, and Description visits the shape and prints
 * its numbers, so class and values are checked at once. Each test runs for float and double, whose
 * records differ in size.
 */
#include "cadio/qdBI3dShape.h"

#include "meshes/shapes/qdBox.h"
#include "meshes/shapes/qdClosedTorus.h"
#include "meshes/shapes/qdCone.h"
#include "meshes/shapes/qdCylinder.h"
#include "meshes/shapes/qdSphere.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <sstream>
#include <variant>

namespace cadcam
{
namespace
{
/// Names a shape with all its numbers.
template <class T>
class Description : public qd3dShapeVisitor<T>
{
public:
    void Visit(const qdBox<T>& s) override
    {
        Put("box", s.GetCenter(), s.GetSize(), s.GetRotationAxis(), s.GetRotationAngle());
    }
    void Visit(const qdSphere<T>& s) override { Put("sphere", s.GetCenter(), s.GetRadius()); }
    void Visit(const qdCylinder<T>& s) override { PutRevolved("cylinder", s); }
    void Visit(const qdTruncatedCone<T>& s) override { PutRevolved("cone", s); }
    void Visit(const qdClosedTorus<T>& s) override { Put("torus", s.GetCenter1(), s.GetCenter2(), s.GetRadius()); }

    std::string GetText() const { return m_text.str(); }

private:
    // Prints each center followed by its radius, which is not always the order of the record. Kind
    // 4 holds both centers first, so 1 2 3 4 5 6 7 8 becomes 1 2 3 7 4 5 6 8.
    void PutRevolved(const char* name, const qdCenterlineShape<T>& s)
    {
        Put(name, s.GetBottomCenter(), s.GetBottomRadius(), s.GetTopCenter(), s.GetTopRadius(), s.GetFaces());
    }
    template <class... Values>
    void Put(const Values&... values)
    {
        ((*this << values), ...);
    }
    template <class Value>
    void operator<<(const Value& value)
    {
        m_text << value << ' ';
    }
    // Being no template, this overload is preferred for points, which the general one could not
    // print.
    void operator<<(const qdTPoint3d<T>& p) { m_text << p.x << ' ' << p.y << ' ' << p.z << ' '; }

    std::ostringstream m_text;
};

// The record is a parameter and so outlives the stream attached to its memory. The position check
// shows that the reader used the record to its last byte.
template <class T>
std::string Describe(std::string record)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(record.data(), record.size());
    Description<T> description;
    qdBI3dShape<T>(stream).Read()->AcceptVisitor(description);
    EXPECT_EQ(stream.GetPosition(), record.size());
    return description.GetText();
}

/// Floating-point numbers as wide as `T`, integers with 4 bytes.
template <class T>
std::string MakeRecord(std::initializer_list<std::variant<int, double>> values)
{
    std::string record;
    const auto append = [&](auto number) { record.append(reinterpret_cast<const char*>(&number), sizeof number); };
    // The type of the literal decides the width: 5 is written as a 4-byte integer, 5. as a T. A
    // sphere thus takes 20 bytes with float and 36 with double.
    for (const auto& value : values)
        if (const int* const number = std::get_if<int>(&value))
            append(*number);
        else
            append(static_cast<T>(std::get<double>(value)));
    return record;
}

template <class T>
class ShapeRecords : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ShapeRecords, Precisions);

TYPED_TEST(ShapeRecords, HoldEveryKind)
{
    using T = TypeParam;
    // A cylinder has one radius for both ends, and a cone of kind 3 has none for its top, which
    // reads as 0. The negative radius of the sphere is passed on unchanged.
    const struct
    {
        std::string record;
        const char* description;
    } cases[] = {
        {MakeRecord<T>({0, 1., 2., 3., 4., 5., 6., 0., 0., 0., 90.}), "box 1 2 3 4 5 6 0 0 0 90 "},
        {MakeRecord<T>({1, 1., 2., 3., -4.}), "sphere 1 2 3 -4 "},
        {MakeRecord<T>({2, 1., 2., 3., 4., 5., 6., 7., 5}), "cylinder 1 2 3 7 4 5 6 7 5 "},
        {MakeRecord<T>({3, 0., 0., 0., 5., 0., 0., 10., 7}), "cone 0 0 0 5 0 0 10 0 7 "},
        {MakeRecord<T>({4, 1., 2., 3., 4., 5., 6., 7., 8., 2}), "cone 1 2 3 7 4 5 6 8 2 "},
        {MakeRecord<T>({5, 1., 2., 3., 4., 5., 6., 7.}), "torus 1 2 3 4 5 6 7 "},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(Describe<T>(c.record), c.description);
        // One missing byte is enough to make the last number incomplete.
        EXPECT_EQ(MessageOf([&] { Describe<T>(c.record.substr(0, c.record.size() - 1)); }),
            L"Unexpected end of binary log stream!");
    }
}

TYPED_TEST(ShapeRecords, AreRefusedWhenDamaged)
{
    using T = TypeParam;
    for (const int kind : {-1, 6})
        EXPECT_EQ(MessageOf([&] { Describe<T>(MakeRecord<T>({kind})); }), L"Unknown geometric type");
    // The record is complete and its kind is known, but both centers are (1, 2, 3), so the refusal
    // concerns the values.
    EXPECT_EQ(MessageOf(
                  [] {
                      Describe<T>(MakeRecord<T>({5, 1., 2., 3., 1., 2., 3., 7.}));
                  }),
        L"center1 and center2 should be not equal");
}
} // namespace
} // namespace cadcam
