/*
 * Provides the default-constructed tools that the tests run through when a rule must hold for
 * every kind. MakeRevolvedTools names the kinds and MakeTools builds one of each, held by pointers
 * to their common base, so a test can loop over them and name a failing kind by typeid. A new kind
 * joins those tests when its header and its name are added here.
 */
#pragma once

#include "tools/drills/qdBoreBar.h"
#include "tools/drills/qdCSink.h"
#include "tools/drills/qdCntrBore.h"
#include "tools/drills/qdCtrDrill.h"
#include "tools/drills/qdDrill.h"
#include "tools/drills/qdReamer.h"
#include "tools/drills/qdSpotDrill.h"
#include "tools/drills/qdTap.h"
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"
#include "tools/mills/barrel/qdBarrelLensMill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/barrel/qdBarrelTangentMill.h"
#include "tools/mills/barrel/qdBarrelTaperMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdConvexTipMill.h"
#include "tools/mills/qdDoveMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdFaceMill.h"
#include "tools/mills/qdLolMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdSlotMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdTaperMill.h"

#include <vector>

using RevolvedTools = std::vector<misc::qdAutoPointer<cadcam::qdTypedRevolvedTool>>;

// Expands to one element per kind, in the order of the template arguments. Each kind needs a
// default constructor and must derive from qdTypedRevolvedTool.
template <class... Kinds>
RevolvedTools MakeTools()
{
    return {misc::MakeAutoPointer<Kinds>()...};
}

/// A default tool of each typed revolved kind.
inline RevolvedTools MakeRevolvedTools()
{
    using namespace cadcam;
    // Taps are listed by hand of thread.
    return MakeTools<qdBarrelAdvancedMill, qdBarrelLensMill, qdBarrelMill, qdBarrelTangentMill, qdBarrelTaperMill,
        qdBoreBar, qdBullMill, qdCSink, qdChamferMill, qdCntrBore, qdConvexTipMill, qdCtrDrill, qdDoveMill, qdDrill,
        qdEndMill, qdFaceMill, qdLolMill, qdRadMill, qdReamer, qdSlotMill, qdSpherMill, qdSpotDrill, qdTapLH, qdTapRH,
        qdTaperMill>();
}
