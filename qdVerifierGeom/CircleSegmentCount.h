#pragma once

namespace Verifier::math
{
/// How many chords make a circle that strays from them by no more than the deviation. Chords are kept within the two
/// lengths, which wins over the deviation; at least 2.
int CircleSegmentCount(float radius, float deviation, float minSegmentLength, float maxSegmentLength);
} // namespace Verifier::math
