import type { BuildTab } from './window/index.ts';

// `import.meta.glob` has no type arguments here; tools.ts says why.
const files: Record<string, Record<string, BuildTab>> = import.meta.glob('./**/*.buildTab.ts', {
  eager: true,
});

/** The tabs that Build has: what the features' files named `*.buildTab.ts` export. */
export const buildTabs: readonly BuildTab[] = Object.values(files).flatMap((file) => Object.values(file));
