#pragma once

#include <cstdint>

namespace VerifierUtil
{
/// What interface operations return; failures are exceptions.
enum QDV_ERRORCODE : std::int32_t
{
    QDV_SUCCESS = 0
};

/// How the stock is kept.
enum WorkpieceRepresentations : std::int32_t
{
    QDV_FM_FIELD = 1,     ///< height field: one nail per grid cell along Z, for three axes
    QDV_FM_EXTFIELD = 2,  ///< extended field with nails along Z only
    QDV_FM_DEXELBLOCK = 3 ///< extended field with nails along Z, X and Y, for five axes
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
    TURNING_SPINDLE_AUTO_SELECT ///< on as long as the stock is rotationally symmetric or was turned last
};

using StockSpindleAxis = TurningRotaryAxis;
using StockSpindleMode = TurningSpindleMode;

/// A region to simulate again at finer precision.
struct RefineBox
{
    float minimum[3];
    float maximum[3];
    std::int32_t factor; ///< 1 and -1 leave the box as it is
    std::int32_t tag;    ///< comes back with the refined box
};
} // namespace VerifierUtil
