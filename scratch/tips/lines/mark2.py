import subprocess
root='/work/tips/'
p='qdVerifierCore/src/rendering/PictureEdges.cpp'
new=open(root+p).read()
old=subprocess.check_output(['git','-C',root,'show','main:'+p],text=True)
sig='''PictureEdges::Choice PictureEdges::Choose(
    Strokes strokes, std::size_t first, std::size_t count, const geom::TAlignedBox3<float>& sight) const
{
'''
assert sig in new and sig in old
tail='} // namespace Verifier'
body=old[old.index(sig)+len(sig):old.rindex(tail)]
head='''static PictureEdges::Choice %s(const PictureEdges& self,
    PictureEdges::Strokes strokes, std::size_t first, std::size_t count, const geom::TAlignedBox3<float>& sight)
{
    using Choice = PictureEdges::Choice;
    const auto GetLeastSharpness = [&] { return self.GetLeastSharpness(); };
'''
nb=new[new.index(sig)+len(sig):new.rindex(tail)]
w=sig+'''    const char* const mark = std::getenv("MARK");
    if (!mark || *mark == '0')
        return ChooseNew(*this, std::move(strokes), first, count, sight);
    Choice old = ChooseOld(*this, strokes, first, count, sight);
    Choice now = ChooseNew(*this, std::move(strokes), first, count, sight);
    const auto less = [](const Stroke& a, const Stroke& b) { return IsBefore(a.edge[0] + a.edge[1], b.edge[0] + b.edge[1]); };
    std::ranges::sort(old.strokes, less), std::ranges::sort(now.strokes, less);
    Strokes onlyOld, onlyNow;
    std::ranges::set_difference(old.strokes, now.strokes, std::back_inserter(onlyOld), less);
    std::ranges::set_difference(now.strokes, old.strokes, std::back_inserter(onlyNow), less);
    std::erase_if(now.strokes, [&](const Stroke& s) { return std::ranges::binary_search(onlyNow, s, less); });
    for (Stroke& s : onlyOld) s.strength = {11, 11}, now.strokes.push_back(s);
    for (Stroke& s : onlyNow) s.strength = {20, 20}, now.strokes.push_back(s);
    now.isSure &= old.isSure;
    return now;
}
'''
open(root+p,'w').write(new[:new.index(sig)]+head%'ChooseOld'+body+head%'ChooseNew'+nb+w+tail+'\n')
