#pragma once

#include <cstdint>

namespace VerifierUtil
{
/// What interface operations return; failures are exceptions.
enum QDV_ERRORCODE : std::int32_t
{
    QDV_SUCCESS = 0
};

/// How the stock is kept: as nails, the lines of a grid, each of which knows where the material begins and ends on it.
enum WorkpieceRepresentations : std::int32_t
{
    QDV_FM_FIELD = 1,     ///< height field, for three axes: upright nails that only know how high it reaches
    QDV_FM_EXTFIELD = 2,  ///< upright nails with any number of gaps, for three axes with undercuts
    QDV_FM_DEXELBLOCK = 3 ///< such nails along X, Y and Z, for five axes and turning
};

enum TurningRotaryAxis : std::int32_t
{
    X_AXIS,
    Y_AXIS,
    Z_AXIS
};

enum TurningSpindleMode : std::int32_t
{
    TURNING_SPINDLE_OFF,
    TURNING_SPINDLE_ON,
    TURNING_SPINDLE_AUTO_SELECT ///< turning tools turn the stock, others find it standing
};

using StockSpindleAxis = TurningRotaryAxis;
using StockSpindleMode = TurningSpindleMode;

/// A region to simulate again at finer precision.
struct RefineBox
{
    float minimum[3];
    float maximum[3];
    std::int32_t factor; ///< 2 to 32 times finer; 0 as its tools need, -4 the same, but at most 4 times; 1, -1 never
    std::int32_t tag;    ///< boxes with lower ones come first
};
} // namespace VerifierUtil
