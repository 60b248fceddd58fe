/*
 * Supplies the built-in colour stops of each draw mode that has a scheme, as pairs of a value and
 * the colour that belongs to it. Long regular lists are computed on request from a repeating cycle
 * or a colour table, while the others are constants or short literals. GetSchemeMode first maps a
 * mode without a scheme to the one it borrows, and GetDefaultStops then returns a fresh vector
 * that the caller may change freely. DrawModes.cpp holds equal tables of its own, so a colour
 * changed here doesn't change there.
 */
#include "qdVerifierCore/src/rendering/DefaultColorSchemes.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Mode = VerifierUtil::WorkpieceDrawModes;
using Stops = std::vector<qdvColorScheme::Stop>;

// Closes the four scales that go on past their last number. Lists of whole numbers and the removed
// volume end without it.
constexpr float kTop = qdvColorScheme::kOpenEnd;

constexpr qdvColorData Rgb(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
{
    return {red, green, blue, 255};
}

constexpr qdvColorData kCycle[] = {Rgb(247, 202, 98), Rgb(98, 247, 127), Rgb(98, 143, 247), Rgb(247, 98, 218),
    Rgb(179, 247, 98), Rgb(98, 247, 240), Rgb(165, 98, 247), Rgb(247, 98, 105)};

Stops MakeToolStops()
{
    Stops stops;
    // Eight colours serve 48 tools, so tools 0, 8 and 16 look the same.
    for (int i = 0; i < 48; ++i)
        stops.push_back({static_cast<float>(i), kCycle[i % 8]});
    return stops;
}

/// The cycle leaves three colours out after 24.
Stops MakeOperationStops()
{
    Stops stops;
    // Operation 24 takes entry 23 % 8 = 7, but operation 25 takes entry 27 % 8 = 3, so entries 0
    // to 2 are left out once. Operation 37 ends at 39 % 8 = 7.
    for (int i = 1; i <= 37; ++i)
        stops.push_back({static_cast<float>(i), kCycle[(i <= 24 ? i - 1 : i + 2) % 8]});
    return stops;
}

/// Chunk 1 has the first colour, and so on.
Stops MakeChunkStops()
{
    constexpr qdvColorData kColors[] = {Rgb(255, 0, 128), Rgb(255, 128, 0), Rgb(0, 255, 128), Rgb(0, 128, 26),
        Rgb(128, 0, 255), Rgb(128, 255, 0), Rgb(128, 0, 0), Rgb(128, 128, 0), Rgb(255, 128, 255), Rgb(128, 0, 128),
        Rgb(0, 255, 0), Rgb(0, 128, 128), Rgb(0, 0, 128), Rgb(128, 255, 255), Rgb(255, 255, 0), Rgb(128, 255, 128),
        Rgb(128, 128, 255), Rgb(0, 128, 128), Rgb(255, 255, 128), Rgb(255, 0, 0)};
    Stops stops;
    // The size before the push gives the number, so the 20 colours get the values 1 to 20 in table
    // order. Entries 12 and 18 are equal.
    for (const qdvColorData& color : kColors)
        stops.push_back({static_cast<float>(stops.size() + 1), color});
    return stops;
}

// Limits double on both sides of 0, from 1 up to 8, and a single green covers the middle.
const Stops kDeviation{{-8, Rgb(128, 0, 0)}, {-4, Rgb(255, 0, 0)}, {-2, Rgb(255, 128, 0)}, {-1, Rgb(255, 255, 0)},
    {1, Rgb(0, 128, 0)}, {2, Rgb(0, 255, 255)}, {4, Rgb(0, 128, 255)}, {8, Rgb(0, 0, 255)}, {kTop, Rgb(0, 0, 128)}};

const Stops kSegmentLength{{0, Rgb(255, 26, 26)}, {0.1f, Rgb(255, 51, 26)}, {0.2f, Rgb(255, 102, 26)},
    {0.3f, Rgb(255, 153, 26)}, {0.4f, Rgb(255, 204, 26)}, {0.5f, Rgb(255, 255, 26)}, {0.6f, Rgb(204, 204, 51)},
    {0.7f, Rgb(153, 153, 102)}, {0.8f, Rgb(102, 102, 153)}, {0.9f, Rgb(51, 51, 204)}, {1, Rgb(26, 26, 255)},
    {kTop, Rgb(0, 26, 255)}};

const Stops kHeightChange{{-1, Rgb(153, 26, 26)}, {-0.8f, Rgb(153, 51, 51)}, {-0.6f, Rgb(153, 77, 77)},
    {-0.4f, Rgb(153, 102, 102)}, {-0.2f, Rgb(153, 128, 128)}, {0, Rgb(153, 153, 153)}, {0.2f, Rgb(128, 128, 153)},
    {0.4f, Rgb(102, 102, 153)}, {0.6f, Rgb(77, 77, 153)}, {0.8f, Rgb(51, 51, 153)}, {1, Rgb(26, 26, 153)},
    {kTop, Rgb(0, 26, 153)}};

const Stops kOrientationChange{{0, Rgb(0, 128, 255)}, {0.1f, Rgb(26, 128, 229)}, {0.2f, Rgb(51, 128, 204)},
    {0.3f, Rgb(77, 128, 178)}, {0.4f, Rgb(102, 128, 153)}, {0.5f, Rgb(128, 128, 128)}, {0.6f, Rgb(153, 128, 102)},
    {0.7f, Rgb(178, 128, 77)}, {0.8f, Rgb(204, 128, 51)}, {0.9f, Rgb(229, 128, 26)}, {1, Rgb(255, 128, 26)},
    {kTop, Rgb(255, 0, 0)}};

const Stops kMoveFlagColors{{0, Rgb(247, 202, 98)}, {1, Rgb(247, 143, 98)}, {2, Rgb(179, 98, 247)},
    {3, Rgb(98, 143, 247)}, {4, Rgb(179, 247, 98)}, {5, Rgb(230, 247, 247)}};

const Stops kRemovedVolume{{0, Rgb(0, 255, 0)}, {25, Rgb(128, 255, 0)}, {50, Rgb(255, 255, 0)}, {75, Rgb(255, 191, 0)},
    {100, Rgb(255, 128, 0)}};
} // namespace

const std::vector<Mode>& GetModesWithScheme()
{
    // Built at the first call and kept until the program ends, so callers may hold on to the
    // reference. A mode added here also needs a case in GetDefaultStops, or it gets the tool
    // colours.
    static const std::vector<Mode> kModes{kToolColors, VerifierUtil::WDM_DEVIATION, VerifierUtil::WDM_OPERATION,
        VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH, VerifierUtil::WDM_HEIGHT_CHANGE,
        VerifierUtil::WDM_ORIENTATION_CHANGE, VerifierUtil::WDM_CHUNKS, kToleranceClasses, kNewMoves,
        VerifierUtil::WDM_DEVIATION_OFFSETED, kMoveFlags, kToolSides, VerifierUtil::WDM_REMOVED_VOLUME};
    return kModes;
}

Mode GetSchemeMode(Mode mode)
{
    // A mode outside the list, such as kTargetColors, ends up with the tool scheme.
    return std::ranges::count(GetModesWithScheme(), mode) > 0 ? mode : kToolColors;
}

Stops GetDefaultStops(Mode mode)
{
    // Compares plain numbers, as some of the cases are casts of numbers that have no enumerator.
    switch (static_cast<std::int32_t>(mode))
    {
    case VerifierUtil::WDM_DEVIATION:
    case VerifierUtil::WDM_DEVIATION_OFFSETED:
        return kDeviation;
    case VerifierUtil::WDM_OPERATION:
        return MakeOperationStops();
    case VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH:
        return kSegmentLength;
    case VerifierUtil::WDM_HEIGHT_CHANGE:
        return kHeightChange;
    case VerifierUtil::WDM_ORIENTATION_CHANGE:
        return kOrientationChange;
    case VerifierUtil::WDM_CHUNKS:
        return MakeChunkStops();
    case kToleranceClasses:
        return {{-1, Rgb(128, 0, 0)}, {0, Rgb(51, 51, 51)}, {1, Rgb(0, 0, 128)}};
    case kNewMoves:
        return {{1, Rgb(0, 255, 0)}};
    case kMoveFlags:
        return kMoveFlagColors;
    case kToolSides:
        return {{-1, Rgb(212, 255, 0)}, {1, Rgb(255, 212, 0)}};
    case VerifierUtil::WDM_REMOVED_VOLUME:
        return kRemovedVolume;
    // Serves kToolColors as well as modes without a scheme, so the result is never empty.
    default:
        return MakeToolStops();
    }
}
} // namespace Verifier
