import sys,re
sys.argv=[sys.argv[0],sys.argv[1],sys.argv[1]]+sys.argv[2:]
exec(open('/tmp/b/calls.py').read())
