import { readFile } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';

export interface Answer {
  status: number;
  headers: Record<string, string>;
  body: Buffer;
}

/** Answers what a page asks of its own address. */
export type Content = (url: URL) => Promise<Answer>;

export const notFound: Answer = { status: 404, headers: {}, body: Buffer.alloc(0) };

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
};

/** What a page may do at all. `scripts` and `connections` name further sources, for development. */
export function contentSecurityPolicy(further: { scripts?: string; connections?: string } = {}): string {
  return [
    "default-src 'none'",
    `script-src 'self' ${further.scripts ?? ''}`,
    // The interface's libraries put style elements into the page; a style can reach nothing outside it.
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "media-src 'self' blob:",
    "font-src 'self' data:",
    `connect-src 'self' ${further.connections ?? ''}`,
    "worker-src 'self'",
    "form-action 'none'",
    "base-uri 'none'",
    // Without the right to open windows, links and scripts that try open none.
    'sandbox allow-scripts allow-same-origin allow-forms allow-modals',
  ].join('; ');
}

/** Serves the files of a folder. */
export function serveFolder(folder: string): Content {
  const policy = contentSecurityPolicy();
  return async ({ pathname }) => {
    const path = normalize(join(folder, decodeURIComponent(pathname === '/' ? '/index.html' : pathname)));
    if (!path.startsWith(folder + sep)) return notFound;
    const body = await readFile(path);
    return {
      status: 200,
      headers: {
        'content-type': types[extname(path)] ?? 'application/octet-stream',
        'content-security-policy': policy,
        'x-content-type-options': 'nosniff',
        'cache-control': 'no-store',
      },
      body,
    };
  };
}

/** Serves what a development server on this computer answers. */
export function serveFrom(server: string): Content {
  const policy = contentSecurityPolicy({
    scripts: "'unsafe-inline'",
    connections: server.replace(/^http/, 'ws'),
  });
  return async ({ pathname, search }) => {
    const response = await fetch(new URL(pathname + search, server), { headers: { accept: '*/*' } });
    return {
      status: response.status,
      headers: {
        'content-type': response.headers.get('content-type') ?? 'application/octet-stream',
        'content-security-policy': policy,
      },
      body: Buffer.from(await response.arrayBuffer()),
    };
  };
}
