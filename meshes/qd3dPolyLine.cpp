/*
 * Compiles the chain of points once for float and double.
 */
#include "meshes/qd3dPolyLine.h"

namespace cadcam
{
template class qd3dPolyLine<float>;
template class qd3dPolyLine<double>;
} // namespace cadcam
