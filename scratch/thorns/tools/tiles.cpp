// tiles OUT.png MOST OLD NEW [MORE...]: clusters of pixels that differ between OLD and NEW, 44 pixels around their middle eight times enlarged, from all folders
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>
// SKIP leaves out that many of the strongest spots, so that a further run can show the next ones.
int main(int n,char**w){struct Spot{int sum,x,y;std::string name;};std::vector<Spot> spots;const int S=44,Z=7;int most=atoi(w[2]);int first=getenv("SKIP")?atoi(getenv("SKIP")):0;
 // Directories come in no fixed order. Sorting the names, with the stable sort later, keeps the
 // sheet the same from run to run.
 std::vector<std::string> names;for(auto&f:std::filesystem::directory_iterator(w[4]))if(f.path().extension()==".png")names.push_back(f.path().filename());std::sort(names.begin(),names.end());
 // A picture that either folder lacks, or whose widths differ, is passed over.
 for(auto&name:names){int x,y,u,v,c;auto*a=stbi_load((std::string(w[3])+"/"+name).c_str(),&x,&y,&c,3);auto*b=stbi_load((std::string(w[4])+"/"+name).c_str(),&u,&v,&c,3);if(!a||!b||x!=u){free(a);free(b);continue;}
  // d sums the differences of the three channels. Sums under 25 become 0, so faint noise adds
  // nothing to a spot.
  std::vector<int> d(x*y);for(int i=0;i<x*y;++i)for(int k=0;k<3;++k)d[i]+=std::abs(a[3*i+k]-b[3*i+k]);for(auto&e:d)if(e<25)e=0;
  // Takes the strongest pixel left, adds up the 33 x 33 square around it and clears it, so that
  // the next round finds another place. It stops after 12 spots, or when no pixel reaches 60.
  for(int r=0;r<12;++r){auto it=std::max_element(d.begin(),d.end());if(*it<60)break;int px=(it-d.begin())%x,py=(it-d.begin())/x,s=0;for(int j=std::max(0,py-16);j<std::min(y,py+17);++j)for(int i=std::max(0,px-16);i<std::min(x,px+17);++i)s+=d[j*x+i],d[j*x+i]=0;spots.push_back({s,px,py,name});}free(a);free(b);}
 std::stable_sort(spots.begin(),spots.end(),[](auto&a,auto&b){return a.sum>b.sum;});printf("%zu spots\n",spots.size());spots.erase(spots.begin(),spots.begin()+std::min<int>(first,spots.size()));if((int)spots.size()>most)spots.resize(most);
 // A spot takes one tile of 308 pixels per folder, side by side. Two folders give 6 spots in a
 // row, and W = 6 * (2 * 310 + 10) = 3780. rows rounds up for a last row that isn't full.
 int F=n-3,cols=std::max(1,12/F),rows=(spots.size()+cols-1)/cols,W=cols*(F*(S*Z+2)+10),H=rows*(S*Z+10);std::vector<unsigned char>o(3ull*W*H,255);
 // Near a border the clamp repeats the outermost pixels, so the spot stays in the middle of its
 // tile. A folder without the picture leaves its tile white. 3ull keeps the index from overflowing
 // int on large sheets.
 for(int q=0;q<(int)spots.size();++q){auto&s=spots[q];printf("%d %s %d,%d %d\n",q,s.name.c_str(),s.x,s.y,s.sum);for(int f=0;f<F;++f){int x,y,c;auto*a=stbi_load((std::string(w[3+f])+"/"+s.name).c_str(),&x,&y,&c,3);if(!a)continue;for(int j=0;j<S*Z;++j)for(int i=0;i<S*Z;++i){int X=std::clamp(s.x-S/2+i/Z,0,x-1),Y=std::clamp(s.y-S/2+j/Z,0,y-1);for(int e=0;e<3;++e)o[3ull*((q/cols*(S*Z+10)+j)*W+q%cols*(F*(S*Z+2)+10)+f*(S*Z+2)+i)+e]=a[3*(Y*x+X)+e];}free(a);}}
 stbi_write_png(w[1],W,H,3,o.data(),3*W);}
