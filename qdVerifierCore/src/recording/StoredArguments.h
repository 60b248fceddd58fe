#pragma once

#include "foundation/AtEnd.h"
#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredContour.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"
#include "qdVerifierCore/src/persistence/StoredRefineBox.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/moves/qdMove.h"

#include <boost/serialization/map.hpp>

#include <memory>

/// How the arguments of calls look in an archive, as far as no saved state has them.
namespace Verifier
{
/// Stands for an argument through which a call gives something back. The log has no place for it, as a rule.
template <class T>
struct ResultOf
{
    T& value;
};

/// Throws for a move of the host's own kind.
void SaveMove(qdVerifierBOArchive& archive, const VerifierUtil::qdMove& move);
std::unique_ptr<const VerifierUtil::qdMove> LoadMove(qdVerifierBIArchive& archive);

/// Throws where lines lie in each other so deep that loading them could take all the stack.
inline auto EnterLine()
{
    constexpr int kDeepest = 1000;
    static thread_local int depth = 0;
    CheckStored(depth < kDeepest);
    ++depth;
    return misc::AtEnd([] { --depth; });
}
} // namespace Verifier

BOOST_CLASS_VERSION(VerifierUtil::qdMotion, 1)
BOOST_CLASS_VERSION(VerifierUtil::qdPolyLine3dTreeNode, 1)
BOOST_SERIALIZATION_SPLIT_FREE(VerifierUtil::qdMotionMap)

namespace boost::serialization
{
template <class Archive>
void serialize(Archive& archive, cadcam::qd3dPolyLine<float>& polyLine, unsigned int)
{
    Verifier::StoredCurve base;
    Verifier::SerializeAll(archive, base, polyLine.GetPoints());
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdPolyLine3dTreeNode& node, unsigned int)
{
    const auto line = Verifier::EnterLine();
    Verifier::SerializeAll(archive, node.polyLine, node.children);
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdMotion& motion, unsigned int version)
{
    Verifier::SerializeAll(archive, motion.frames, Verifier::When(version >= 1, motion.rapid));
}

template <class Archive>
void save(Archive& archive, const VerifierUtil::qdMotionMap& motions, unsigned int)
{
    archive << motions.GetAll();
}

template <class Archive>
void load(Archive& archive, VerifierUtil::qdMotionMap& motions, unsigned int)
{
    std::map<std::int32_t, VerifierUtil::qdMotion> loaded;
    archive >> loaded;
    for (auto& [id, motion] : loaded)
        motions.Set(id, std::move(motion));
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdMotions& motions, unsigned int)
{
    Verifier::SerializeAll(archive, motions.toolMotions, motions.meshMotions);
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdSimulateMotionOptions& options, unsigned int)
{
    archive& options.stopOnCollision;
}
} // namespace boost::serialization
