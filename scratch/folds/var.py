p='/work/main/qdVerifierCore/src/rendering/OpenGLOutput.cpp'
s=open(p).read()
def r(a,b):
    global s
    assert a in s, a
    s=s.replace(a,b)
r('constexpr float kAway = -0.15f;','static const float kAway = V("AWAY", -0.15f), kNear = V("NEAR", 1), kFade = V("FADE", 0), kExt = V("ENDS", 0);')
r('class AttributeGuard\n','float V(const char* n, float d) { const char* v = getenv(n); return v ? atof(v) : d; }\nclass AttributeGuard\n')
r('toEye * pixel +','toEye * (pixel * kNear) +')
r('''    glPolygonOffset(static_cast<float>(qdDebugSettings::GetPolygonOffsetFactor() + layer),
        static_cast<float>(qdDebugSettings::GetPolygonOffsetUnits() + layer));''','''    static const float kFactor = V("FACTOR", 1), kUnits = V("UNITS", 1), kClamp = V("CLAMP", 0);
    GLint vp[4]; glGetIntegerv(GL_VIEWPORT, vp);
    glPolygonOffsetClamp(kFactor, kUnits, kClamp / vp[2] * 1264);''')
open('/tmp/folds/var.cpp','w').write(s)
r('''            if (isSolid && (stroke.isHollow ? less : more) <= kAway)
''','''            if (const char* dump = getenv("DUMP"))
            {
                double px, py, pr, w[2][3];
                sscanf(dump, "%lf,%lf,%lf", &px, &py, &pr);
                for (int e = 0; e < 2; ++e)
                    gluProject(stroke.edge[e].x, stroke.edge[e].y, stroke.edge[e].z, view.model.data(), view.projection.data(), view.viewport.data(), &w[e][0], &w[e][1], &w[e][2]), w[e][1] = view.viewport[3] - w[e][1];
                if (std::hypot(w[0][0] - px, w[0][1] - py) < pr && view.viewport[2] == 1264)
                    fprintf(stderr, "(%.2f %.2f) - (%.2f %.2f) z %.6f sharp %.3f hollow %d faces %.3f %.3f strength %.2f %.2f\\n", w[0][0], w[0][1], w[1][0], w[1][1], w[0][2], stroke.sharpness, stroke.isHollow, Dot(stroke.faces[0], way), Dot(stroke.faces[1], way), stroke.strength[0], stroke.strength[1]);
            }
            if (isSolid && (stroke.isHollow ? less : more) <= kAway)
''')
open('/tmp/folds/var.cpp','w').write(s)
r('toEye * (pixel * kNear) +','toEye * (pixel * (kNear + V2 * std::clamp((kLimb - more) / kLimb, 0.f, 1.f))) +')
r('along * (end ? 1.0f : -1.0f);','along * ((end ? 1.0f : -1.0f) * (kExt ? std::min(1.0f, Length(stroke.edge[1] - stroke.edge[0]) / (half * Length(toEye))) : 1.0f));')
r('kExt = V("ENDS", 0)','kExt = V("ENDS", 0), V2 = V("LIMBNEAR", 0), kLimb = V("LIMB", 0.2f)')
r('                if (lineWidth == 0) // twice','''                if (kFade) shown.alpha = static_cast<std::uint8_t>(shown.alpha * std::clamp(((stroke.isHollow ? less : more) - kAway) / kFade, 0.f, 1.f));
                if (lineWidth == 0) // twice''')
open('/tmp/folds/var.cpp','w').write(s)
r('                if (kFade)','''                static const bool ids = getenv("IDS");
                if (ids) shown.red = stroke.colors[0].red, shown.green = stroke.colors[0].green, shown.blue = stroke.colors[0].blue;
                if (kFade)''')
open('/tmp/folds/var.cpp','w').write(s)
r('toEye * (pixel * (kNear + V2 * std::clamp((kLimb - more) / kLimb, 0.f, 1.f)))','toEye * (pixel * (kK > 0 ? std::clamp(kK / std::abs(stroke.isHollow && kH ? less : more), kNear, kMax) : kNear + V2 * std::clamp((kLimb - more) / kLimb, 0.f, 1.f)))')
r('kExt = V("ENDS", 0)','kExt = V("ENDS", 0), kK = V("K", 0), kMax = V("NMAX", 20), kH = V("HOLLOW", 0)')
open('/tmp/folds/var.cpp','w').write(s)
r('''    glDepthFunc(GL_LEQUAL);
    if (!IsBlending())''','''    glDepthFunc(GL_LEQUAL);
    static const bool nomask = getenv("NOMASK"); if (nomask) glDepthMask(GL_FALSE);
    if (!IsBlending())''')
open('/tmp/folds/var.cpp','w').write(s)
r('std::clamp(kK / std::abs(stroke.isHollow && kH ? less : more), kNear, kMax)','std::clamp(kK / std::abs(more), kNear, more < 0 ? kMaxA : kMax)')
r('kK = V("K", 0)','kK = V("K", 0), kMaxA = V("NMAXA", 1)')
open('/tmp/folds/var.cpp','w').write(s)
r('kK / std::abs(more)','kK / std::abs(kH ? less : more)')
open('/tmp/folds/var.cpp','w').write(s)
r('kK / std::abs(kH ? less : more)','kK / std::max(std::abs(less), std::abs(more))')
open('/tmp/folds/var.cpp','w').write(s)
