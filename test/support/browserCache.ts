import type { Plugin } from 'vite';

/**
 * Lets the browser keep the modules that it has loaded, of which every test file needs hundreds anew. Nothing changes
 * during a run; while the sources are watched, they are asked for each time.
 */
export const browserCache: Plugin = {
  name: 'browser-cache',
  enforce: 'pre',
  configureServer({ config, middlewares }) {
    if (config.server.watch !== null) return;
    middlewares.use((_request, response, next) => {
      const setHeader = response.setHeader.bind(response);
      response.setHeader = (name, value) =>
        setHeader(name, name === 'Cache-Control' && value === 'no-cache' ? 'max-age=3600' : value);
      next();
    });
  },
};
