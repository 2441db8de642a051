import { posix } from 'node:path';
import { bare } from './bare.ts';

/** The modules that a script can load, with all that lies below them. */
export const WHITELISTED_MODULES = [
  '@aws-sdk/client-s3',
  '@aws-sdk/lib-storage',
  '@aws-sdk/s3-request-presigner',
  'console',
  'util',
  'stream',
  'buffer',
  'crypto',
  'fs',
] as const;

/** The `require` of a script. It only knows modules that were loaded before, so no trick makes it load another. */
export function createSandboxRequire(modules: Readonly<Record<string, unknown>>): (name: string) => unknown {
  const loaded = bare({ ...modules });
  return bare((name: string) => {
    const normalized = posix.normalize(name);
    if (normalized in loaded) return loaded[normalized];
    if (normalized.includes('..'))
      throw new Error(`Module '${name}' contains path traversal and is not allowed`);
    const isListed =
      !normalized.startsWith('fs/') &&
      WHITELISTED_MODULES.some((listed) => normalized.startsWith(`${listed}/`));
    throw new Error(
      isListed ? `Cannot find module '${name}'` : `Module '${name}' is not whitelisted for execution`,
    );
  });
}
