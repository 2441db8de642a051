#!/bin/sh
# Runs the helper in the Node.js that the project brings along.
here=$(dirname "$(readlink -f "$0")")
exec "$here/../../node_modules/.bin/node" "$here/explorerHelper.ts" "$@"
