exec(open('/tmp/broom1d/sw.py').read().split("open(R+'Off.h'")[0])
R='/work/broom1sw/qdVerifierCore/src/nails/'
sub('FollowWall.cpp',
 ('return GetWidth(run) >= kStraight * width ?','return !Off(60) && GetWidth(run) >= kStraight * width ?'),
 ('if (whole.Divides(GetGaps(m_reach), Shape::Arc))','if (!Off(61) && whole.Divides(GetGaps(m_reach), Shape::Arc))'),
 ('if (reach[side] < m_reach[side])','if (!Off(62) && reach[side] < m_reach[side])'),
 ('|| corner.IsCorner())','|| (!Off(63) && corner.IsCorner()))'),
 ('if (corner.bend * Cross','if (!Off(64) && corner.bend * Cross'),
 ('if (isPassed())\n                    addGap','if (!Off(65) && isPassed())\n                    addGap'),
 ('for (const Shape shape : {Shape::Arc, Shape::Line})\n','for (const Shape shape : {Shape::Arc, Shape::Line}) if (Off(66) && shape == Shape::Line) ; else if (Off(67) && shape == Shape::Arc) ; else\n'),
)
R='/work/broom1sw/qdVerifierCore/src/workpiece/'
sub('FindSurfaceData.cpp',
 ('if (const GridPoint corner{foot.x, filled.y}; foot.x','if (const GridPoint corner{foot.x, filled.y}; !Off(68) && foot.x'),
 ('|| LookAlongNailsAround(steepest))','|| (!Off(69) && LookAlongNailsAround(steepest)))'),
)
