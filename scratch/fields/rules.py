import sys
T='/work/fields/qdVerifierCore/src/triangulation/'
def rep(f,pairs):
    s=open(T+f).read()
    for a,b in pairs:
        assert s.count(a)==1,(f,a[:60],s.count(a))
        s=s.replace(a,b)
    open(T+f,'w').write(s)
def e7():
    rep('FieldCell.cpp',[("""    if (m_center)
        FindCenters();
""","""    for (int i = 0; m_center && i < 4; ++i)
        m_centers[i] = FindCenter(i);
"""),("""/// Of two parts that are lower than both of those between them, the higher one reaches up to the next: else four walls
/// would meet in one line.
void FieldCell::FindCenters()
{
    for (int i = 0; i < 4; ++i)
        m_centers[i] = FindCenter(i);
    for (int i = 0; i < 2; ++i)
    {
        auto& a = m_centers[i].z;
        auto& b = m_centers[i + 2].z;
        const float least = std::min(m_centers[i + 1].z, m_centers[(i + 3) % 4].z);
        if (std::max(a, b) < least)
            (a < b ? b : a) = least;
    }
}

""","")])
    rep('FieldCell.h',[("    void FindCenters();\n","")])
def e9():
    rep('FieldCell.cpp',[("""/// A part with another surface between two corners. Where there is no nail in one of them, that lies along a wall.
""","""/// A part with another surface between two corners.
"""),("""    if (m_center && std::ranges::none_of(corners.subspan(second), isTop) && std::ranges::none_of(around, isTop))
    {
        FieldCorner corner = corners.front(); // of the wall, so the other surface has one, too
        corner.position +=
            around.back().position - around[1].position + corners[second].position - corners.back().position;
        const float base = m_borders.GetBase(corner.nail).z;
        corner.position.z = base + m_borders.Limit(corner.position.z - base);
        around.push_back(corner);
        between.insert(between.begin(), corner);
    }
""","")])
def e19():
    rep('SweptSection.cpp',[("""    const auto look = [&](const SweptPlaces::Places& places, float first, float last)
    {
        for (std::size_t i = 0; i < places.size(); ++i)
        {
            const Spot spot{std::lerp(first, last, GetShare(i)), places[i]};
            const float turn = getTurn(from, spot) + getTurn(spot, to);
            if ((spot.share - from.share) * (spot.share - to.share) < 0 && turn < leastTurn)
            {
                leastTurn = turn;
                bend = spot;
            }
        }
    };
    look(m_places, 0, 1);
    if (bend.share != from.share)
    {
        const float first = std::max(bend.share - GetShare(1), 0.0f);
        const float last = std::min(bend.share + GetShare(1), 1.0f);
        look(Look(first, last), first, last);
    }
""","""    for (std::size_t i = 0; i < m_places.size(); ++i)
    {
        const Spot spot{GetShare(i), m_places[i]};
        const float turn = getTurn(from, spot) + getTurn(spot, to);
        if ((spot.share - from.share) * (spot.share - to.share) < 0 && turn < leastTurn)
        {
            leastTurn = turn;
            bend = spot;
        }
    }
""")])
def e15():
    rep('FieldBorders.cpp',[("""    const auto isInPlane = [&](GridPoint next)
    {
        return IsInField(next) && GetKnownNormal(next) == GetKnownNormal(end.nail) &&
               Measure(end, GetKnownEnd(next)) <= m_exact;
    };
    if (!IsLevel(end.nail) && (isInPlane(end.nail + way) || isInPlane(end.nail - way)))
        return known;
""","")])
def e5():
    rep('FieldCell.cpp',[("""        const bool isGroove =
            more > 0 && std::min({a, b, c, d}) > 0 && (isFirstHigh || std::min(b, d) > std::max(a, c));
""",""),("if (isGroove || canJoinFirst || canJoinSecond)","if (canJoinFirst || canJoinSecond)"),
    ("isGroove || canJoinFirst == canJoinSecond","canJoinFirst == canJoinSecond"),
    ("""/// Two lines belong to one border, which may have a corner. Of four, two may belong to a border on each side of
/// something thin that runs along the diagonal, as a groove does whatever its nails look like. Between the ends of a
/// leaning line a flank goes on to the corner between two others. All others meet.
""","""/// Two lines belong to one border, which may have a corner. Of four, two may belong to a border on each side of
/// something thin that runs along the diagonal. Between the ends of a leaning line a flank goes on to the corner between
/// two others. All others meet.
""")])
def e21():
    rep('SweptSection.cpp',[("""        const bool isWall = wall.isWall && 2 * getFall(highest) > m_places[i].height - m_places[k + 1].height;
        return Breaks{first, wall, last, isWall};
""","""        return Breaks{first, wall, last, wall.isWall};
""")])
for n in sys.argv[1:]: globals()['e'+n]()
