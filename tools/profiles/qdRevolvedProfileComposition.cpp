#include "tools/profiles/qdRevolvedProfileComposition.h"

#include "foundation/qdNotBuiltYet.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"

namespace cadcam::qdRevolvedProfileComposition
{
using qdRevolvedProfileNormalization::Normalize;

bool AddProfile(qd2dContour<double>& composite, const qd2dContour<double>& profile, double tolerance)
{
    if (composite.IsEmpty())
        composite = qd2dContour<double>(profile); // assigned alone it would share the elements that change now
    else if (!profile.IsEmpty())
        QD_NOT_BUILT_YET("joining the profiles of tool parts");
    return Normalize(composite, tolerance);
}

bool AddToCompositeProfile(qd2dContour<double>& composite, qd2dContour<double>& profile, double)
{
    if (profile.IsEmpty())
        return true;
    if (!composite.IsEmpty())
        QD_NOT_BUILT_YET("joining the profiles of tool parts");
    composite.AddGeometries(profile);
    return true;
}
} // namespace cadcam::qdRevolvedProfileComposition
