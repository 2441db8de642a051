import type { Tool } from './window/index.ts';

// Written without type arguments: by "import.meta.glob(" the unit tests know that they must not keep the outcome.
const files: Record<string, Record<string, Tool | readonly Tool[]>> = import.meta.glob('./**/*.tool.ts', {
  eager: true,
});

/** Everything that can be done with objects and buckets: what the features' files named `*.tool.ts` export. */
export const tools: readonly Tool[] = Object.values(files).flatMap((file) => Object.values(file).flat());
