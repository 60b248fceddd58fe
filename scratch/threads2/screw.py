p='qdVerifierCore/src/triangulation/SharpNails.cpp'
s=open(p).read()
def r(a,b):
    global s
    assert s.count(a)==1,(s.count(a),a)
    s=s.replace(a,b)
r("""        m_isRound = std::abs(Dot(end.normal, m_aside)) <= kRound && LookAround(kNext, kNext) &&
""","""        m_isRound = LookAround(kNext, kNext) &&
""")
r("""        m_ends.resize(1);
        for (const qdvListSurface& board""","""        m_ends.resize(1);
        std::optional<double> rise;
        std::vector<End> found;
        std::vector<double> turns;
        for (const qdvListSurface& board""")
r("""                        const Vector outwards = GetOutwards(place);
                        const auto turnBack = [&](const Vector& vector)
                        { return m_along * Dot(vector, m_along) + m_outwards * Dot(vector, outwards); };
                        if (Length(turnBack(place) - own.place) > reach * m_spacing)
                            continue;
                        const Vector normal(util::FromNewZ(board.GetDirection(), data.normal));
                        if (!(std::abs(Dot(normal, Cross(m_along, outwards))) <= kRound))
                            return false;
                        m_ends.push_back({turnBack(place), turnBack(normal), &data});
""","""                        const Vector outwards = GetOutwards(place);
                        const auto turnBack = [&](const Vector& vector)
                        {
                            return m_along * Dot(vector, m_along) + m_outwards * Dot(vector, outwards) +
                                   m_aside * Dot(vector, Cross(m_along, outwards));
                        };
                        if (Length(turnBack(place) - own.place) > reach * m_spacing)
                            continue;
                        const Vector normal = turnBack(Vector(util::FromNewZ(board.GetDirection(), data.normal)));
                        const double around = Dot(normal, m_aside);
                        const double itsRadius = Dot(place, outwards);
                        const double itsRise = -itsRadius * around / Dot(normal, m_along);
                        if (!rise && std::abs(around) > kRound && std::abs(Dot(normal, m_along)) > 0.3)
                            rise = itsRise;
                        if (!(std::abs(around) <= kRound) && !(rise && std::abs(around + *rise * Dot(normal, m_along) / itsRadius) <= kRound))
                            return false;
                        found.push_back({turnBack(place), normal, &data});
                        turns.push_back(std::atan2(Dot(outwards, m_aside), Dot(outwards, m_outwards)));
""")
r("""        return true;
    }

    bool IsOn(const End& end, const End& other) const
    {
        constexpr double kNear = 0.02; // in nail distances
""","""        for (std::size_t i = 0; i < found.size(); ++i)
        {
            const bool isTurned = std::abs(Dot(found[i].normal, m_along)) > 0.1 && std::abs(Dot(found[i].normal, m_aside)) <= kRound;
            if (rise && !isTurned)
                found[i].place = found[i].place - m_along * (*rise * turns[i]);
            m_ends.push_back(found[i]);
        }
        return true;
    }

    bool IsOn(const End& end, const End& other) const
    {
        constexpr double kNear = 0.02; // in nail distances
""")
open(p,'w').write(s)
