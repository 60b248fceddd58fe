import sys,glob,os,shutil
for j in "TUVWX":
  for m in "fb":
    s=f"/work/desk/judge{j}{m}"; d=f"/tmp/fine/judge{j}{m}"
    shutil.copytree(s,d,dirs_exist_ok=True)
    p=d+"/frame.inc"; t=open(p).read()
    a=t.replace("W = 1264, H = 948;","W = 2528, H = 1896;")
    a=a.replace("glEnable(GL_MULTISAMPLE);","glEnable(GL_MULTISAMPLE), glLineWidth(2);")
    a=a.replace("stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);","""std::vector<unsigned char> small(3 * W / 2 * H / 2);
        for (int y = 0; y < H / 2; ++y) for (int x = 0; x < 3 * (W / 2); ++x) { const int c = x % 3, i = x / 3;
            int sum = 2; for (int k : {0, 1}) for (int l : {0, 1}) sum += pixels[3 * (W * (2 * y + k) + 2 * i + l) + c];
            small[3 * (W / 2) * y + x] = sum / 4; }
        stbi_write_png(file.c_str(), W / 2, H / 2, 3, small.data(), 3 * (W / 2));""")
    assert a.count("small(3")==1 and "2528" in a and "glLineWidth(2)" in a,(j,m)
    open(p,"w").write(a)
