import type { Plugin } from 'vite';

/** Leaves out the source maps of packages: they are most of what the browser would load, and no test needs them. */
export const packagesWithoutMaps: Plugin = {
  name: 'packages-without-maps',
  enforce: 'post',
  transform: {
    filter: { id: /node_modules/ },
    handler: (code) => ({ code, map: { mappings: '' } }),
  },
};
