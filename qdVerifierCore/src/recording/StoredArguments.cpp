/*
 * Stores moves in an archive by a pointer to their base class and gets them back as the kind they
 * were. The library finds the kind by its exported name, builds an empty object with
 * load_construct_data and then fills it with serialize. Saving and loading share these serialize
 * functions, so both follow the same order of fields.
 */
#include "qdVerifierCore/src/recording/StoredArguments.h"

#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"

#include <boost/serialization/export.hpp>

namespace Verifier
{
void SaveMove(qdVerifierBOArchive& archive, const VerifierUtil::qdMove& move)
{
    // The library looks up the real kind only behind a pointer. Stored as an object, the move
    // would go through the serialize of qdMove, which writes nothing.
    const VerifierUtil::qdMove* const pointer = &move;
    archive << pointer;
}

std::unique_ptr<const VerifierUtil::qdMove> LoadMove(qdVerifierBIArchive& archive)
{
    auto move = archive.LoadUnique<VerifierUtil::qdMove>();
    // An archive can hold a null pointer as well; it is refused here, so callers may use the move
    // without a check.
    CheckStored(move != nullptr);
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
    // The order of these values is their order in the archive, here and for the other kinds.
    // Changing it makes existing logs unreadable.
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

/// The library loads into an object that is there already.
#define QD_EMPTY(Move, ...)                                                                                            \
    template <class Archive>                                                                                           \
    void load_construct_data(Archive&, Move* move, unsigned int)                                                       \
    {                                                                                                                  \
        new (move) Move(__VA_ARGS__);                                                                                  \
    }
// The arguments only satisfy the constructors, because serialize overwrites them right afterwards.
// Without these functions the library would ask for default constructors.
QD_EMPTY(qdLinearMove, {}, {})
QD_EMPTY(qdCircularMove, {}, {}, {}, {})
QD_EMPTY(qdCircularSweepMove, {}, 0, {}, {}, 0, 0)
QD_EMPTY(qdThreadMove, {}, {}, 0, 0)
#undef QD_EMPTY
} // namespace boost::serialization

// These names are written into the archives, so they must stay as they are even if a class is
// renamed. A kind that isn't exported can't be stored by its base pointer.
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdLinearMove, "VerifierUtil::qdLinearMove")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdCircularMove, "VerifierUtil::qdCircularMove")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdCircularSweepMove, "VerifierUtil::qdCircularSweepMove")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdThreadMove, "VerifierUtil::qdThreadMove")
