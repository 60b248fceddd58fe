#pragma once

#include "foundation/qdstring.h"
#include "foundation/streams/qdBIBasicTypes.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <optional>
#include <tuple>
#include <type_traits>
#include <vector>

namespace cadcam
{
class qdMoveAdaptiveRoughReport;
struct qdMoveFlagSetValue;
struct qdMoveFourFlagsValue;
struct qdMoveLatePairValue;
struct qdMovePairValue;
template <class T>
class qd3dLine;

/// Reads the values that all records are made of, be it of curves, meshes, tools or toolpaths. Damaged counts end with
/// the stream.
class qdBICadcamTypes : public misc::qdBIBasicTypes
{
public:
    static constexpr std::uint32_t kFirstVersion = 3;
    static constexpr std::uint32_t kLastVersion = 2055;

    template <class T>
    using Matrix = std::vector<std::vector<T>>;

    struct KnotVectors
    {
        std::vector<double> u;
        std::vector<double> v;
    };

    /// Version and format are those of the whole stream. Throws `qdcadcamError::UnknownVersion` for a stream older
    /// than the first known version, and for one from the future.
    qdBICadcamTypes(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format,
        std::uint32_t firstVersion = kFirstVersion);

    /// Whether the stream holds what came with that version.
    bool Has(std::uint32_t firstVersion) const { return m_version >= firstVersion; }

    /// The same for what a branch with versions of its own got later.
    bool HasOutsideBranch(std::uint32_t firstVersion) const { return Has(firstVersion) && !IsBranch(); }
    bool IsBranch() const { return m_version == 921; }

    /// `T` is anything that one of the operations below takes.
    template <class T>
    T Read()
    {
        T value{};
        Read(value);
        return value;
    }

    /// Several values, one after the other.
    template <class First, class Second, class... Others>
    std::tuple<First, Second, Others...> Read()
    {
        return {Read<First>(), Read<Second>(), Read<Others>()...}; // braces read their values in order
    }
    template <class First, class Second, class... Others>
    void Read(First& first, Second& second, Others&... others)
    {
        Read(first);
        Read(second);
        (Read(others), ...);
    }

    /// What came with that version. Older streams leave the values as they are.
    template <class... Values>
    void ReadSince(std::uint32_t firstVersion, Values&... values)
    {
        if (Has(firstVersion))
            (Read(values), ...);
    }

    using misc::qdBIBasicTypes::Read;
    void Read(misc::qdstring& text);
    void Read(qd3dLine<float>& line);
    void Read(KnotVectors& knots); ///< throws `qdcadcamError::NoKnots` when there are none for u or v
    void Read(qdMovePairValue& value);
    void Read(qdMoveLatePairValue& value);
    void Read(qdMoveFourFlagsValue& value);
    void Read(qdMoveFlagSetValue& value);
    void Read(qdMoveAdaptiveRoughReport& report);

    template <class T>
    void Read(qdTPoint2d<T>& point)
    {
        Read(point.x, point.y);
    }
    template <class T>
    void Read(qdTPoint3d<T>& point)
    {
        Read(point.x, point.y, point.z);
    }

    template <class T>
    requires std::is_enum_v<T>
    void Read(T& value) { value = static_cast<T>(Read<std::int32_t>()); }

    template <class T, std::size_t Size>
    void Read(std::array<T, Size>& values)
    {
        for (T& value : values)
            Read(value);
    }

    template <class T>
    void Read(std::vector<T>& values)
    {
        values = ReadMany<T>(ReadSize());
    }

    /// That many values. Grows with what arrives.
    template <class T>
    std::vector<T> ReadMany(std::size_t count)
    {
        std::vector<T> values;
        for (; count > 0; --count)
            values.push_back(Read<T>());
        return values;
    }

    /// What may be missing comes after a flag.
    template <class T>
    void Read(std::optional<T>& value)
    {
        value = Read<bool>() ? std::optional(Read<T>()) : std::nullopt;
    }

    /// Row after row. Throws `qdcadcamError::EmptyMatrix` when there are no rows or no columns.
    template <class T>
    Matrix<T> ReadMatrix()
    {
        const std::size_t rows = ReadSize();
        const std::size_t columns = ReadSize();
        CheckMatrixSize(rows, columns);
        Matrix<T> matrix;
        while (matrix.size() < rows)
            matrix.push_back(ReadMany<T>(columns));
        return matrix;
    }

private:
    static void CheckMatrixSize(std::size_t rows, std::size_t columns);

    std::uint32_t m_version;
};
} // namespace cadcam
