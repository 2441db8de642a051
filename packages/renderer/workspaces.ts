import type { Workspace } from './window/index.ts';

// `import.meta.glob` has no type arguments here; tools.ts says why.
const files: Record<string, Record<string, Workspace | readonly Workspace[]>> = import.meta.glob(
  './**/*.workspace.ts',
  { eager: true },
);

/** What can fill the window: what the features' files named `*.workspace.ts` export. */
export const workspaces: readonly Workspace[] = Object.values(files).flatMap((file) =>
  Object.values(file).flat(),
);
