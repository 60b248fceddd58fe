p='/work/cells/qdVerifierCore/src/rendering/PictureMaker.cpp'
s=open(p).read()
s=s.replace("""            m_fresh.push_back({&shape, i, m_picture.pieces.size() - 1});
""","""            m_fresh.push_back({&shape, i, m_picture.pieces.size() - 1});
        else
        {
            if (std::ranges::none_of(m_changes, [&](const auto& c) { return c.Grown({20, 20, 100}).Overlaps(piece.box); })) continue;
            StockPicture::Piece copy = piece;
            const PaintedSurface again = shape.Paint(i, copy, nullptr);
            if (!(again.triangles == *piece.triangles))
            {
                fprintf(stderr, "piece %d box %g..%g %g..%g: %zu %zu div %llx %llx;", i, piece.box.min.x, piece.box.max.x, piece.box.min.y, piece.box.max.y, again.triangles.size(), piece.triangles->size(), (long long)piece.division, (long long)copy.division);
                for (auto& c : m_changes) fprintf(stderr, " change %g..%g %g..%g", c.min.x, c.max.x, c.min.y, c.max.y);
                for (std::size_t k = 0; k < again.triangles.size() && k < piece.triangles->size(); ++k)
                    if (!(again.triangles[k] == (*piece.triangles)[k]))
                    {
                        for (int v = 0; v < 3; ++v)
                        { const auto& a = again.triangles[k][v]; const auto& b = (*piece.triangles)[k][v]; fprintf(stderr, "\\n   %g %g %g n %g %g %g k %u : %g %g %g n %g %g %g k %u", a.position.x, a.position.y, a.position.z, a.normal.x, a.normal.y, a.normal.z, a.kind, b.position.x, b.position.y, b.position.z, b.normal.x, b.normal.y, b.normal.z, b.kind); }
                        break;
                    }
                fprintf(stderr, "\\n");
            }
        }
""")
open(p,'w').write(s)
