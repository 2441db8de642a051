import type { Workspace } from '../../window/index.ts';
import { unbuiltWorkspace } from './unbuiltWorkspace.tsx';

/** What is still to be built. An entry moves into its feature's own `*.workspace.ts`, where it gets its component. */
export const awaitedWorkspaces: readonly Workspace[] = [
  { mode: 'docs', component: unbuiltWorkspace('The documentation') },
  { mode: 'legal', component: unbuiltWorkspace('Legal') },
];
