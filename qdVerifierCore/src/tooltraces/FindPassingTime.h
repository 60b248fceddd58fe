#pragma once

#include <functional>

namespace Verifier
{
/// When a tool passes something, as a share of its way: then it is nearest. The distance is looked at so often along
/// the way that no passage lies between two times.
float FindPassingTime(int count, const std::function<double(float time)>& getDistance);
} // namespace Verifier
