#pragma once

#include "foundation/qdstring.h"

#include <array>
#include <cstdint>

namespace VerifierUtil
{
/// What the colours of the stock tell.
enum WorkpieceDrawModes : std::int32_t
{
    WDM_SOLID = 0, ///< one colour for all
    WDM_DEVIATION = 1,
    WDM_TOOL = 2,                     ///< a colour for each tool
    WDM_OPERATION = 3,                ///< by the numbers of `SetOperation`
    WDM_TOOL_PATH_SEGMENT_LENGTH = 4, ///< how long the moves were
    WDM_HEIGHT_CHANGE = 5,            ///< their slope in degrees
    WDM_ORIENTATION_CHANGE = 6,       ///< how far the tool's axis turned, in degrees per length
    WDM_CHUNKS = 7,
    WDM_TEXTURE = 8,
    WDM_WDM_TEXTURE_PLUS_COLLISIONS = 9,
    WDM_DEVIATION_OFFSETED = 13,
    WDM_REMOVED_VOLUME = 16 ///< needs `EnableVolumeTracking` before the moves
};

/// What a pick in the view does.
enum class SelectionMode : std::uint32_t
{
    PickOnly,         ///< only answers
    MeasurementPoint, ///< pins a label to the stock, and takes it away in the same place
    MeasurementDistance,
    ZoomBoxCorner,
    KeepChunk,   ///< deletes all other pieces
    RemoveChunk, ///< deletes this piece
    ZoomIn,
    PartPoint
};

/// Components from 0 to 1. An alpha of 1 is opaque, but in labels invisible.
struct Color
{
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 0;
};

struct qdvCollisionColorMode
{
    bool m_collisionColoring = true;
    bool m_projectedCollisionColor = false; ///< onto the stock around the colliding elements
    bool m_markCollidingElementsOnly = false;

    bool operator==(const qdvCollisionColorMode&) const = default;
};

struct RenderOptions
{
    /// Bits of `requestedAttributes`: what a host's renderer wants with every vertex.
    enum Attributes : std::uint32_t
    {
        RequestDeviationAttributes = 1,
        RequestOperationIdAttributes = 2,
        RequestCollisionAttributes = 4,
        RequestChunkIdAttributes = 8,
        RequestToolIdAttributes = 16,
        RequestModeIdAttributes = 32 ///< the moves' ids without their fraction
    };

    /// That by which the stock is coloured, or 0 for the draw mode. Takes no part in comparisons, so that it comes into
    /// force together with another change.
    std::uint32_t colorAttribute = 0;
    bool ShowEdges = true;
    bool ShowColorEdges = true;   ///< where colours meet; only together with `ShowEdges`
    bool ReduceTVertices = false; ///< no effect
    std::uint32_t requestedAttributes = 0;

    /// Whether one of the attributes has to be known.
    bool Needs(std::uint32_t attributes) const { return ((requestedAttributes | colorAttribute) & attributes) != 0; }

    friend bool operator==(const RenderOptions& a, const RenderOptions& b)
    {
        return a.ShowEdges == b.ShowEdges && a.ShowColorEdges == b.ShowColorEdges &&
               a.ReduceTVertices == b.ReduceTVertices && a.requestedAttributes == b.requestedAttributes;
    }
};

struct qdCutMaterialTextureHandlerParameters
{
    float cutTileWidth = 1;  ///< how much of the stock one image covers
    float cutTileHeight = 1; ///< images keep their shape, so this isn't used
    float uncutTileWidth = 1;
    float uncutTileHeight = 1;
    misc::qdstring cutImage; ///< files: BMP, JPEG, PNG or TGA
    misc::qdstring uncutImage;
};

/// Lengths are in pixels.
struct qdLabelAppearance
{
    bool shadow = true;
    bool blending = true;
    float leaderLength = 30;
    float markerSize = 6;
    float shadowWidth = 8;
    float margin = 8;
};

/// The texts of labels, as formats whose arguments are the numbers to show: formats for more or fewer are refused. A
/// semicolon begins another line.
struct qdLabelTextMask
{
    enum Text : std::size_t
    {
        GougeTitle,
        ExcessTitle,
        PointTitle,
        Position, ///< three numbers
        Deviation,
        AbsoluteDeviation,
        RelativeDeviation,
        Unused,
        PartNumber,
        MoveNumber,
        ToolNumber,
        OperationNumber,
        ToolCollision, ///< no number
        Distance,
        Count
    };

    std::array<misc::qdstring, Count> texts{
        L"Gouge in Target",
        L"Excess Material",
        L"Surface point",
        L"Position%|15t|: %0.2f/%0.2f/%0.2f",
        L"Deviation %|15t|: %0.4f",
        L"Deviation abs.%|15t|: %0.4f",
        L"Deviation rel.%|15t|: %0.4f",
        L"",
        L"Part number%|15t|: %d",
        L"Move number%|15t|: %d",
        L"Tool number%|15t|: %d",
        L"Operation number%|15t|: %d",
        L"Tool collision",
        L"Distance  : %0.4f",
    };
};
} // namespace VerifierUtil

/// The colours of one draw mode: each stop colours the values up to its own, the last one also those above. An index
/// without a stop throws `std::out_of_range`.
class qdKinetraVerifierColorScheme
{
public:
    virtual ~qdKinetraVerifierColorScheme() = default;

    virtual void GetItemData(std::int32_t index, float& value, float& red, float& green, float& blue) = 0;

    /// Returns the index that the stop has afterwards.
    virtual std::uint32_t SetItemData(std::int32_t index, float value, float red, float green, float blue) = 0;
    virtual void ScaleValues(float factor) = 0;
    virtual void ShiftValues(float offset) = 0;
    virtual std::uint32_t Add(float value, float red, float green, float blue) = 0;
    virtual void Remove(std::int32_t index) = 0;
    virtual std::int32_t GetItemCount() = 0;
    virtual void Clear() = 0;
};
