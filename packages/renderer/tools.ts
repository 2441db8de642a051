import type { Tool } from './window/index.ts';

const files = import.meta.glob<Record<string, Tool>>('./**/*.tool.ts', { eager: true });

/** Everything that can be done with objects and buckets: what the features' files named `*.tool.ts` export. */
export const tools: readonly Tool[] = Object.values(files).flatMap((file) => Object.values(file));
