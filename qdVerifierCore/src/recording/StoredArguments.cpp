#include "qdVerifierCore/src/recording/StoredArguments.h"

#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"

#include <boost/serialization/export.hpp>

namespace Verifier
{
void SaveMove(qdVerifierBOArchive& archive, const VerifierUtil::qdMove& move)
{
    const VerifierUtil::qdMove* const pointer = &move;
    archive << pointer;
}

std::unique_ptr<const VerifierUtil::qdMove> LoadMove(qdVerifierBIArchive& archive)
{
    auto move = archive.LoadUnique<VerifierUtil::qdMove>();
    if (!move)
        ThrowUnknownFormat();
    return move;
}
} // namespace Verifier

namespace boost::serialization
{
using namespace VerifierUtil;

/// Asked for by the library, which would store moves without a kind.
template <class Archive>
void serialize(Archive&, qdMove&, unsigned int)
{
}

template <class Archive>
void serialize(Archive& archive, qdLinearMove& move, unsigned int)
{
    Verifier::SerializeKind<qdMove>(archive, move, move.GetStartFrame(), move.GetEndFrame());
}

template <class Archive>
void serialize(Archive& archive, qdCircularMove& move, unsigned int)
{
    Verifier::SerializeKind<qdMove>(
        archive, move, move.GetStartFrame(), move.GetEndFrame(), move.GetCenter(), move.GetNormal());
}

template <class Archive>
void serialize(Archive& archive, qdCircularSweepMove& move, unsigned int)
{
    Verifier::SerializeKind<qdMove>(archive, move, move.GetStartFrame(), move.GetAngle(), move.GetCenter(),
        move.GetNormal(), move.GetHeight(), move.GetRadiusChange());
}

template <class Archive>
void serialize(Archive& archive, qdThreadMove& move, unsigned int)
{
    Verifier::SerializeKind<qdMove>(archive, move, move.GetStartFrame(), move.GetEndFrame(),
        move.GetStartSpindleAngle(), move.GetEndSpindleAngle());
}

template <class Archive>
void load_construct_data(Archive&, qdLinearMove* move, unsigned int)
{
    new (move) qdLinearMove({}, {});
}

template <class Archive>
void load_construct_data(Archive&, qdCircularMove* move, unsigned int)
{
    new (move) qdCircularMove({}, {}, {}, {});
}

template <class Archive>
void load_construct_data(Archive&, qdCircularSweepMove* move, unsigned int)
{
    new (move) qdCircularSweepMove({}, 0, {}, {}, 0, 0);
}

template <class Archive>
void load_construct_data(Archive&, qdThreadMove* move, unsigned int)
{
    new (move) qdThreadMove({}, {}, 0, 0);
}
} // namespace boost::serialization

BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdLinearMove, "VerifierUtil::qdLinearMove")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdCircularMove, "VerifierUtil::qdCircularMove")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdCircularSweepMove, "VerifierUtil::qdCircularSweepMove")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdThreadMove, "VerifierUtil::qdThreadMove")
