# mix.py ASAN_TREE WORKTREE FOLDER TARGET...: links programs of WORKTREE's release build (or libqdVerifier.so.1.0.0) in
# FOLDER, with every object that ASAN_TREE's build has so far in place of the release one.
import collections, os, re, subprocess, sys
asan, release = (os.path.realpath(tree) + build for tree, build in zip(sys.argv[1:3], ['/build/asan', '/build/release']))
os.makedirs(sys.argv[3], exist_ok=True)
os.chdir(sys.argv[3])
if os.path.lexists('CMakeFiles'): os.remove('CMakeFiles')
os.symlink(release + '/CMakeFiles', 'CMakeFiles')
found = collections.Counter()
def pick(o):
    folder = asan if os.path.exists(f'{asan}/{o}') else release
    found[folder] += 1
    return f'{folder}/{o}'
for m in re.finditer(r'^build (lib\w+\.a): \S+ (.*)$', open(release + '/build.ninja').read(), re.M):
    if os.path.exists(m[1]): os.remove(m[1])
    subprocess.check_call(['ar', 'rcsT', m[1]] + [pick(o) for o in m[2].split('|')[0].split() if o.endswith('.o')])
print(found[asan], 'of', found.total(), 'objects are sanitized')
for target in sys.argv[4:]:
    command = subprocess.check_output(['ninja', '-C', release, '-t', 'commands', target], text=True).strip().split('\n')[-1]
    command = command.replace('&& :', '').replace(': &&', '').replace('-fuse-ld=lld', '-fuse-ld=lld -fsanitize=address,undefined')
    if target.startswith('libqdVerifier'):
        command = re.sub(r'CMakeFiles/\S+\.o', lambda m: pick(m[0]), command)
    done = subprocess.run(command, shell=True, capture_output=True, text=True)
    print(target, done.returncode, done.stderr[-1500:])
