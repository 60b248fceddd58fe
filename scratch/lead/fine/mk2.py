import shutil,re,glob
for j in "TUVWX":
  for m in "fb":
    s=f"/work/desk/judge{j}{m}"; d=f"/tmp/fine/judge{j}{m}"
    p=d+"/frame.inc"; t=open(s+"/frame.inc").read()
    i=t.index("    void Draw(qdKinetraVerifier& engine, const View& v, const std::string& file)"); 
    k=t.index("        stbi_flip_vertically_on_write(1);",i)
    body=t[i:k]
    head="""    void Draw(qdKinetraVerifier& engine, const View& v, const std::string& file)
    {
        std::vector<int> sums(3 * W * H, 2);
        std::vector<unsigned char> pixels(3 * W * H);
        for (int i = 0; i < 4; ++i) // a quarter of a pixel aside: sixteen samples for each
        {
            Draw(engine, v, (i % 2 - 0.5) / 2, (i / 2 - 0.5) / 2, pixels);
            for (std::size_t k = 0; k < sums.size(); ++k) sums[k] += pixels[k];
        }
        for (std::size_t k = 0; k < sums.size(); ++k) pixels[k] = sums[k] / 4;
"""
    rest=t[k:]
    end=rest.index("    }\n")+6
    body=body.replace("const std::string& file)","double dx, double dy, std::vector<unsigned char>& pixels)")
    body=body.replace("glOrtho(","glTranslated(2 * dx / W, 2 * dy / H, 0), glOrtho(")
    assert "glTranslated(2" in body
    body=body.replace("        std::vector<unsigned char> pixels(3 * W * H);\n","")
    a=t[:i]+head+rest[:end]+body+"    }\n"+rest[end:]
    open(p,"w").write(a)
